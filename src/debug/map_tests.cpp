// Tile maps and large grounds under the finger.
#include "component/screen/texture_manager.h"
#include "debug/graph_map.h"
#include "debug/tests.h"
#include "framework/color_utils.h"
#include "game/game_ui.h"
#include "modules/city/main_scene/scene_map.h"
#include "modules/world/map/world_map.h"
#include "platform/scene/lines.h"
#include "platform/scene/touch_area.h"

namespace {

constexpr const char* kTileLayer = "layer";

ScrollView& addWindow(TestPanel& page, Size size) {
  auto& window = page.stage.add<ScrollView>();
  window.setDirection(ScrollView::Both);
  window.setSize(size);
  window.setPosition((page.room().width - size.width) / 2, (page.room().height - size.height) / 2);
  return window;
}

// Adds the map to the window, in which it can be dragged. Null, and a printed line, if the map can't be read.
TmxView* showMap(TestPanel& page, const char* name, ScrollView& window) {
  auto map = TmxMap::load(name);
  if (!map) {
    page.print("地图载入失败：{}", name);
    return nullptr;
  }
  window.setInnerSize(map->size());
  return &window.inner().add<TmxView>(std::move(*map));
}

void roads(TestPanel& page) {
  ScrollView& window = addWindow(page, page.room());
  TmxView* map = showMap(page, "map/war.tmx", window);
  if (!map) return;

  const GraphMap graph(map->map());
  auto& lines = map->add<Lines>();
  lines.setZ(-1);  // between the ground and the places

  constexpr float halfWidth = 3;
  size_t links = 0;
  for (auto& [key, node] : graph.vertexNodeMap()) {
    for (const VertexNode* other : node.relationNodes) {
      const bool isFirstEnd = &node < other;  // each road is drawn once, though both its ends have it
      if (isFirstEnd) lines.add(node.middle, other->middle, halfWidth, color(0x7a1e14));
      ++links;
    }
  }

  page.print("{} 个节点，{} 条连线", graph.vertexNodeMap().size(), links / 2);
  const std::string path = graph.exportMapXml();
  page.print("{}", path.empty() ? "map.xml 写入失败" : path);
}

void worldMap(TestPanel& page) { page.stage.add<WorldMap>().showTile({100, 100}); }

void cityGround(TestPanel& page) {
  constexpr int columns = 5, rows = 2;
  constexpr float largestScale = 1.5f;
  page.stage.add<SceneMap>("bg/scene/1_", columns, rows, largestScale);
}

// Buttons on the objects of a map, and tiles that change when they are tapped.
class TileProbe : public Owner {
 public:
  explicit TileProbe(TestPanel& page) : page_(page) {
    map_ = showMap(page, "map/map2.tmx", addWindow(page, page.room()));
    if (!map_) return;
    page.print("{} × {}", map_->width(), map_->height());
    if (auto* objects = map_->map().objects("Objects")) {
      addButtons(*objects);
    } else {
      page.print("地图没有对象");
    }
    map_->onTouch(handler(this, &TileProbe::onFinger));
  }

 private:
  struct Change {  // what a tap makes of a tile
    TilePlace place;
    int gid;
    Color color;
  };

  // The map lists its buttons first. After them comes the area to be tinted, or an object without a type.
  void addButtons(const std::vector<TmxObject>& objects) {
    for (const TmxObject& object : objects) {
      const bool isKnown = object.type.starts_with("type_");
      if (object.type.empty()) return;
      if (!isKnown && object.name == "color") return tintArea(object.area);
      const char* picture = object.type == "type_wood" ? "images/map/res3.png" : "images/map/res1.png";
      auto& button = map_->addChild(TextureManager::createImageView(picture));
      button.setPosition(object.area.x, object.area.y);
      Taps::wire(button, handler(this, [] { GameUi::current().showSysMessage("=== onSpriteBtnTouch ended"); }));
    }
  }

  void tintArea(const Rect& area) {
    const Size tile = map_->map().tile;
    const TilePlace corner{int(area.x / tile.width), map_->map().rows - 1 - int(area.y / tile.height)};  // lower left
    for (int row = 0; row < int(area.height / tile.height); ++row) {
      for (int column = 0; column < int(area.width / tile.width); ++column) {
        Sprite* sprite = map_->tile(kTileLayer, {corner.column + column, corner.row - row});
        if (sprite) sprite->setTint(ColorUtils::wordBlueColor);
      }
    }
  }

  void onFinger(const TouchEvent& event) {
    if (event.kind == TouchEvent::Press) page_.print("第{}指", event.finger + 1);
    if (event.kind != TouchEvent::Release) return;

    const TilePlace place = map_->placeAt(map_->toLocal(event.at));
    int gid = map_->gid(kTileLayer, place);
    auto change = std::ranges::find(changes, place, &Change::place);
    const bool hasChange = change != std::end(changes);
    if (hasChange) gid = change->gid;
    map_->setGid(kTileLayer, place, gid);

    Sprite* tile = map_->tile(kTileLayer, place);
    if (tile && hasChange) tile->setTint(change->color);
    page_.print("{:03}_{:03} gid {}", place.column, place.row, gid);
  }

  static constexpr Change changes[] = {{{0, 0}, 1, ColorUtils::wordRedColor},  {{0, 1}, 2, ColorUtils::wordOrangeColor},
                                       {{0, 2}, 2, ColorUtils::wordBlueColor}, {{1, 1}, 1, ColorUtils::wordGreenColor},
                                       {{2, 2}, 2, ColorUtils::wordBlueColor}, {{3, 1}, 1, ColorUtils::wordGreenColor}};
  TestPanel& page_;
  TmxView* map_;
};

// A map with a picture above it that scrolls along.
void mine(TestPanel& page) {
  ScrollView& window = addWindow(page, {613, 570});
  window.setBackground(color(0x2f6a52), 255);
  TmxView* map = showMap(page, "mining/map.tmx", window);
  if (!map) return;

  auto& head = window.inner().addChild(TextureManager::createImageView("images/mining/headBg.png"));
  head.setName("headImg");
  head.setAnchor(0, 0);
  head.setPosition(0, map->height());
  window.setInnerSize({map->width(), map->height() + head.height()});
  window.jumpToTop();

  if (Sprite* changed = map->tile("backgroud", {1, 1}))
    TextureManager::updateImageView(*changed, "images/mining/t2401.png");
  map->onTouch(handler(&page, [&page](const TouchEvent& event) {
    if (event.kind == TouchEvent::Press) page.print("第{}指", event.finger + 1);
    if (event.kind == TouchEvent::Release) page.print("点击结束");
  }));
}

void clippedGround(TestPanel& page) {
  auto& window = page.stage.add<Panel>(Size{620, 900}, Color{238, 11, 187}, 222);
  window.setClipsChildren(true);
  window.setPosition(10, 10);

  constexpr std::pair<const char*, float> pictures[] = {
      {"map/3003.png", 0}, {"map/3004-1.png", 0}, {"map/3004-2.png", 290}};
  for (auto [name, x] : pictures) {
    auto& picture = window.addChild(TextureManager::createImageViewFile(name));
    picture.setAnchor(0, 0);
    picture.setPosition(x, 0);
  }
}

}  // namespace

std::vector<DeveloperTest> mapTests() {
  return {
      {"testMainScene", "单指拖动，双指缩放", cityGround},
      {"testWarMap", "路网地图，写出 map.xml", roads},
      {"testMap", "世界地图", worldMap},
      {"testTiledMap", "瓦片地图：对象、瓦片、点击", [](TestPanel& page) { page.keep<TileProbe>(page); }},
      {"testTouch", "带页头的大地图", mine},
      {"testScene", "裁剪的背景层", clippedGround},
  };
}
