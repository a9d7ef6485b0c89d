#include "debug/graph_map.h"

#include <fmt/format.h>

#include <charconv>

#include "framework/look_up.h"
#include "platform/core/files.h"
#include "platform/core/log.h"

namespace {

constexpr int kNodeLayers = 5;

std::string keyOf(TilePlace place) { return fmt::format("{}-{}", place.column, place.row); }

}  // namespace

GraphMap::GraphMap(const TmxMap& map) : tile_(map.tile), height_(map.size().height), xml_("<map>\n") {
  auto addGroup = [&](const std::string& name, auto addObjects) {
    xml_ += fmt::format("<objectgroup name='{}'>\n", name);
    if (auto* objects = map.objects(name)) {
      addObjects(*objects);
    } else {
      logger::warn("地图没有对象层 {}", name);
    }
    xml_ += "</objectgroup>\n";
  };

  for (int layer = 0; layer < kNodeLayers; ++layer)
    addGroup(fmt::format("node{}", layer), [&](auto& objects) { addNodes(layer, objects); });
  addGroup("edge", [&](auto& objects) { addEdges(objects); });
  xml_ += "</map>";
}

TilePlace GraphMap::nodeTilePos(Vec2 corner) const { return placeOf(corner + Vec2{tile_.width / 2, tile_.height / 2}); }

void GraphMap::addNodes(int layer, const std::vector<TmxObject>& objects) {
  for (const TmxObject& object : objects) {
    if (!object.gid) continue;
    int id = 0;
    const char* end = object.type.data() + object.type.size();
    const auto read = std::from_chars(object.type.data(), end, id);
    const bool isNumber = read.ec == std::errc{} && read.ptr == end;
    if (!isNumber) {
      logger::warn("节点编号不是数字：{}", object.type);
      continue;
    }

    TilePlace place = nodeTilePos({object.area.x, object.area.y});
    Vec2 middle{(float(place.column) + 0.5f) * tile_.width, height_ - (float(place.row) + 0.5f) * tile_.height};
    nodes_.insert_or_assign(keyOf(place), VertexNode{layer, middle, {}});
    xml_ += fmt::format("\t<object x='{}' y='{}' id='{}'/>\n", place.column, place.row, id);
  }
}

void GraphMap::addEdges(const std::vector<TmxObject>& objects) {
  for (const TmxObject& object : objects) {
    if (object.line.size() < 2) continue;
    const TilePlace start = placeOf(object.line[0]);
    const TilePlace end = placeOf(object.line[1]);
    auto startNode = nodes_.find(keyOf(start));
    auto endNode = nodes_.find(keyOf(end));
    if (startNode == nodes_.end() || endNode == nodes_.end()) {
      logger::warn("连线 {} 到 {} 的一端没有节点", keyOf(start), keyOf(end));
      continue;
    }

    startNode->second.relationNodes.push_back(&endNode->second);
    endNode->second.relationNodes.push_back(&startNode->second);
    xml_ += fmt::format("\t<object x1='{}' y1='{}' x2='{}' y2='{}'/>\n", start.column, start.row, end.column, end.row);
  }
}

const VertexNode* GraphMap::getVertexNodeByPos(TilePlace place) const { return lookUp(nodes_, keyOf(place)); }

std::vector<std::vector<const VertexNode*>> GraphMap::getPaths(const VertexNode& start,
                                                               const VertexNode& target) const {
  std::vector<std::vector<const VertexNode*>> paths;
  std::vector<const VertexNode*> path;
  auto visit = [&](const VertexNode& node, auto& visitNext) -> void {  // visitNext: visit itself
    path.push_back(&node);
    if (&node == &target) {
      paths.push_back(path);
    } else {
      for (const VertexNode* next : node.relationNodes) {
        const bool isOnPath = std::ranges::find(path, next) != path.end();
        if (!isOnPath) visitNext(*next, visitNext);
      }
    }
    path.pop_back();
  };

  visit(start, visit);
  return paths;
}

std::string GraphMap::exportMapXml() const {
  std::string path = Files::writablePath() + "map.xml";
  return Files::writeFile(path, xml_) ? path : "";
}
