// Tile maps, the roads on them, and the table of formations.
#include <fmt/format.h>

#include "debug/formation_table.h"
#include "debug/graph_map.h"
#include "modules/city/main_scene/scene_map.h"
#include "platform/core/clock.h"
#include "platform/scene/layout.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch.h"
#include "support/scene_test.h"

namespace {

using testing::HasSubstr;

// A map of 2 x 45 tiles, each 32 pixels wide and high, with these layers.
std::string mapXml(const std::string& layers) {
  return "<?xml version='1.0'?>\n<!-- a > b --><map orientation='orthogonal' width='2' height='45' tilewidth='32' "
         "tileheight='32'>" +
         layers + "</map>\n";
}

TmxMap parsedMap(const std::string& xml) {
  std::string problem;
  const std::optional<TmxMap> map = TmxMap::parse(xml, problem);
  EXPECT_TRUE(map) << problem;
  return map.value_or(TmxMap{});
}

TEST(TmxMap, tilesAndObjectsAreReadFromTheLowerLeft) {
  const TmxMap map = parsedMap(R"(<map orientation="orthogonal" width="2" height="2" tilewidth="10" tileheight="20">
    <tileset firstgid="1"><image source="a.png" width="20" height="20"/></tileset>
    <layer name="csv"><data encoding="csv">1, 2,
      0,2147483649</data></layer>
    <layer name="xml"><data><tile gid="2"/><tile/><tile gid="0"/><tile gid="1"/></data></layer>
    <objectgroup name="o"><object name="A &amp; B" x="10" y="20" width="5" height="8">
        <properties><property name="type" value="7"/></properties></object>
      <object gid="2" type="x" x="10" y="40" width="10" height="20"/>
      <object x="5" y="30"><polyline points="0,0 5,-10"/></object></objectgroup></map>)");

  EXPECT_EQ(map.size(), (Size{20, 40}));
  EXPECT_EQ(map.layers[0].gids, (std::vector{1, 2, 0, 1}));  // the last one is mirrored in the file
  EXPECT_EQ(map.layers[1].gids, (std::vector{2, 0, 0, 1}));

  const std::vector<TmxObject>& objects = *map.objects("o");
  EXPECT_EQ(objects[0].name + objects[0].type, "A & B7");
  EXPECT_EQ(objects[0].area, (Rect{10, 12, 5, 8}));
  EXPECT_EQ(objects[1].area, (Rect{10, 0, 10, 20}));
  EXPECT_EQ(objects[2].line, (std::vector<Vec2>{{5, 10}, {10, 20}}));
  EXPECT_EQ(map.objects("none"), nullptr);
}

TEST(TmxMap, aDamagedMapIsRefusedWithAReason) {
  const struct {
    std::string xml, reason;
  } damaged[] = {
      {"", "no elements"},
      {"<map", "no"},
      {"<map>", "no end"},
      {"<map></layer></map>", "ends nothing"},
      {"<map a=1></map>", "no quotes"},
      {"<tileset/>", "no map"},
      {"<map orientation='isometric'/>", "isometric"},
      {"<map orientation='orthogonal' width='2'/>", "no height"},
      {"<map orientation='orthogonal' width='99999999' height='1' tilewidth='1' tileheight='1'/>", "width"},
      {mapXml("<layer name='a'/>"), "no tiles"},
      {mapXml("<layer name='a'><data encoding='csv'>1,2</data></layer>"), "2 tiles, not 90"},
      {mapXml("<layer name='a'><data encoding='base64'>AAAA</data></layer>"), "base64"},
      {mapXml("<layer name='a'><data encoding='csv'>1,x</data></layer>"), "no number"},
      {mapXml("<tileset firstgid='1' source='other.tsx'/>"), "file of its own"},
      {mapXml("<objectgroup name='a'><object x='nan' y='1'/></objectgroup>"), "no number"},
      {mapXml("<objectgroup name='a'><object x='1e30' y='1'/></objectgroup>"), "no number"},
      {mapXml("<objectgroup name='a'><object x='1' y='1' gid='99999999999'/></objectgroup>"), "no number"},
      {mapXml("<objectgroup name='a'><object x='1' y='1'><polyline points='1'/></object></objectgroup>"), "no number"},
      {std::string(200, '<') + "a", ""}};
  for (const auto& [xml, reason] : damaged) {
    std::string problem;
    EXPECT_FALSE(TmxMap::parse(xml, problem)) << xml;
    EXPECT_THAT(problem, HasSubstr(reason)) << xml;
  }
}

std::string nodeXml(int id, int x, int y) {
  return fmt::format("<object gid='1' type='{}' x='{}' y='{}' width='32' height='32'/>", id, x, y);
}
std::string edgeXml(int x, int y, const char* way) {
  return fmt::format("<object x='{}' y='{}'><polyline points='0,0 {}'/></object>", x, y, way);
}
std::string groupXml(const char* name, const std::string& objects) {
  return fmt::format("<objectgroup name='{}'>{}</objectgroup>", name, objects);
}

TEST(GraphMap, eachLineLinksTheNodesUnderItsEnds) {
  const std::string upperNodes = nodeXml(1, 0, 32) + nodeXml(2, 32, 32) + "<object x='1' y='1'/>";
  const std::string lowerNodes = nodeXml(3, 0, 1440) + nodeXml(4, 0, 1440) + nodeXml(5, 32, 1440);
  const std::string edges =
      edgeXml(5, 5, "32,0") + edgeXml(5, 5, "0,1430") + edgeXml(40, 5, "-32,1430") + edgeXml(5, 5, "0,700");
  const TmxMap map =
      parsedMap(mapXml(groupXml("node0", upperNodes) + groupXml("node1", lowerNodes) + groupXml("edge", edges)));
  const GraphMap graph(map);

  EXPECT_EQ(graph.xPos2Tile(31), 0);
  EXPECT_EQ(graph.xPos2Tile(32), 1);
  EXPECT_EQ(graph.yPos2Tile(1409), 0);
  EXPECT_EQ(graph.yPos2Tile(1408), 1);
  EXPECT_EQ(graph.nodeTilePos({0, 1408}), (TilePlace{0, 0}));
  EXPECT_EQ(graph.nodeTilePos({32, 0}), (TilePlace{1, 44}));

  EXPECT_EQ(graph.xml(),
            "<map>\n<objectgroup name='node0'>\n\t<object x='0' y='0' id='1'/>\n\t<object x='1' y='0' id='2'/>\n"
            "</objectgroup>\n<objectgroup name='node1'>\n\t<object x='0' y='44' id='3'/>\n"
            "\t<object x='0' y='44' id='4'/>\n\t<object x='1' y='44' id='5'/>\n</objectgroup>\n"
            "<objectgroup name='node2'>\n</objectgroup>\n<objectgroup name='node3'>\n</objectgroup>\n"
            "<objectgroup name='node4'>\n</objectgroup>\n<objectgroup name='edge'>\n"
            "\t<object x1='0' y1='0' x2='1' y2='0'/>\n\t<object x1='0' y1='0' x2='0' y2='44'/>\n"
            "\t<object x1='1' y1='0' x2='0' y2='44'/>\n</objectgroup>\n</map>");

  const VertexNode& upperLeft = *graph.getVertexNodeByPos({0, 0});
  const VertexNode& upperRight = *graph.getVertexNodeByPos({1, 0});
  const VertexNode& lowerLeft = *graph.getVertexNodeByPos({0, 44});
  const VertexNode& withoutRoads = *graph.getVertexNodeByPos({1, 44});
  EXPECT_EQ(graph.getVertexNodeByPos({1, 1}), nullptr);
  EXPECT_EQ(lowerLeft.type, 1);

  using Paths = std::vector<std::vector<const VertexNode*>>;
  EXPECT_EQ(graph.getPaths(upperLeft, lowerLeft),
            (Paths{{&upperLeft, &upperRight, &lowerLeft}, {&upperLeft, &lowerLeft}}));
  EXPECT_EQ(graph.getPaths(upperLeft, upperLeft), Paths{{&upperLeft}});
  EXPECT_EQ(graph.getPaths(upperLeft, withoutRoads), Paths{});
}

using Ground = SceneTest;

TEST_F(Ground, theGroundCoversTheScreenAtEveryScale) {
  constexpr float largestScale = 1.5f;
  Clock::stepByHand(1'772'589'600);
  auto& ground = scene_->add<SceneMap>("bg/scene/1_", 5, 2, largestScale);
  for (int frame = 0; frame < 2; ++frame) Director::undrawnFrame(0.05f);

  Touch::began(0, {300, 480});
  Touch::began(1, {340, 480});
  Touch::moved(1, {640, 480});
  EXPECT_EQ(ground.getScale(), largestScale);

  Touch::moved(1, {302, 480});
  EXPECT_EQ(ground.getScale(), 960 / ground.getMapSize().height);
  EXPECT_LE(ground.content().y(), 100);  // below lies the toolbar

  Touch::ended(1, {302, 480});
  for (float way : {4000.f, -4000.f}) {
    Touch::moved(0, {way, way});
    const Rect seen = ground.content().worldBox();
    EXPECT_LE(seen.x, 0.01f);
    EXPECT_GE(seen.right(), Screen::size().width - 0.01f);
    EXPECT_GE(seen.top(), Screen::size().height - 0.01f);
  }
  Touch::ended(0, {300, 480});
}

using FormationTable = SceneTest;

TEST_F(FormationTable, theTableIsWhatTheLayoutShowsIfThatIsComplete) {
  const auto layout = Layout::load("battle_2");
  Node& panels = layout->find("zhenfaPanel");
  std::string problem;
  EXPECT_EQ(formationTable(panels, problem), Files::read("excelConfig/ZhenfaConfig.json")) << problem;

  auto expectRefusal = [&](const char* reason, auto damage) {
    const auto copy = panels.clone();
    damage(*copy);
    EXPECT_EQ(formationTable(*copy, problem), "");
    EXPECT_THAT(problem, HasSubstr(reason));
  };

  expectRefusal("阵法 1 两边不一样", [](Node& copy) { copy.child("zhenfa1_L")->child("p7")->removeFromParent(); });
  expectRefusal("缺少阵法 13", [](Node& copy) {
    for (const char* side : {"zhenfa13_L", "zhenfa13_R"}) copy.child(side)->removeFromParent();
  });
  expectRefusal("p0", [](Node& copy) { copy.child("zhenfa1_L")->child("p7")->setName("p0"); });
  expectRefusal("重复", [](Node& copy) { copy.child("zhenfa2_L")->setName("zhenfa1_L"); });
  expectRefusal("没有阵法", [](Node& copy) { copy.removeChildren(); });
}

}  // namespace
