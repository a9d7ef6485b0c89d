#include "debug/graph_map.h"

#include <fmt/format.h>

#include <charconv>

#include "framework/look_up.h"
#include "platform/core/files.h"
#include "platform/core/log.h"

namespace {

constexpr int kNodeLayers = 5;

std::string keyOf(TilePlace at) { return fmt::format("{}-{}", at.column, at.row); }

}  // namespace

GraphMap::GraphMap(const TmxMap& map) : tile_(map.tile), height_(map.size().height), xml_("<map>\n") {
  auto group = [&](const std::string& name, auto add) {
    xml_ += fmt::format("<objectgroup name='{}'>\n", name);
    if (auto* objects = map.objects(name)) {
      add(*objects);
    } else {
      logger::warn("地图没有对象层 {}", name);
    }
    xml_ += "</objectgroup>\n";
  };

  for (int type = 0; type < kNodeLayers; ++type)
    group(fmt::format("node{}", type), [&](auto& objects) { addNodes(type, objects); });
  group("edge", [&](auto& objects) { addEdges(objects); });
  xml_ += "</map>";
}

TilePlace GraphMap::nodeTilePos(Vec2 corner) const { return placeOf(corner + Vec2{tile_.width / 2, tile_.height / 2}); }

void GraphMap::addNodes(int type, const std::vector<TmxObject>& objects) {
  for (const TmxObject& object : objects) {
    if (!object.gid) continue;
    int id = 0;
    const char* end = object.type.data() + object.type.size();
    if (auto read = std::from_chars(object.type.data(), end, id); read.ec != std::errc{} || read.ptr != end) {
      logger::warn("节点编号不是数字：{}", object.type);
      continue;
    }

    TilePlace at = nodeTilePos({object.area.x, object.area.y});
    Vec2 middle{(float(at.column) + 0.5f) * tile_.width, height_ - (float(at.row) + 0.5f) * tile_.height};
    nodes_.insert_or_assign(keyOf(at), VertexNode{type, middle, {}});
    xml_ += fmt::format("\t<object x='{}' y='{}' id='{}'/>\n", at.column, at.row, id);
  }
}

void GraphMap::addEdges(const std::vector<TmxObject>& objects) {
  for (const TmxObject& object : objects) {
    if (object.line.size() < 2) continue;
    TilePlace ends[] = {placeOf(object.line[0]), placeOf(object.line[1])};
    auto from = nodes_.find(keyOf(ends[0]));
    auto to = nodes_.find(keyOf(ends[1]));
    if (from == nodes_.end() || to == nodes_.end()) {
      logger::warn("连线 {} 到 {} 的一端没有节点", keyOf(ends[0]), keyOf(ends[1]));
      continue;
    }

    from->second.relationNodes.push_back(&to->second);
    to->second.relationNodes.push_back(&from->second);
    xml_ += fmt::format("\t<object x1='{}' y1='{}' x2='{}' y2='{}'/>\n", ends[0].column, ends[0].row, ends[1].column,
                        ends[1].row);
  }
}

const VertexNode* GraphMap::getVertexNodeByPos(TilePlace at) const { return lookUp(nodes_, keyOf(at)); }

std::vector<std::vector<const VertexNode*>> GraphMap::getPaths(const VertexNode& start,
                                                               const VertexNode& target) const {
  std::vector<std::vector<const VertexNode*>> paths;
  std::vector<const VertexNode*> way;
  auto visit = [&](const VertexNode& node, auto& again) -> void {
    way.push_back(&node);
    if (&node == &target) {
      paths.push_back(way);
    } else {
      for (const VertexNode* next : node.relationNodes)
        if (std::ranges::find(way, next) == way.end()) again(*next, again);
    }
    way.pop_back();
  };

  visit(start, visit);
  return paths;
}

std::string GraphMap::exportMapXml() const {
  std::string path = Files::writablePath() + "map.xml";
  return Files::writeFile(path, xml_) ? path : "";
}
