// The world map with the stand-in server's world, but without a link.
#include "framework/color_utils.h"
#include "game/modules/world.h"
#include "game/proxy/world/seasons_proxy.h"
#include "game/text_words.h"
#include "modules/module_test.h"
#include "modules/world/map/map_def.h"
#include "modules/world/map/map_module.h"
#include "modules/world/map/map_panel.h"
#include "modules/world/map/mini_map_panel.h"
#include "platform/scene/text.h"
#include "platform/scene/touch.h"

namespace {

void addModules(ModuleRegistry& modules) { modules.add<MapModule>(Modules::MapModule); }

class MapTest : public ModuleTest {
 protected:
  MapTest() : ModuleTest(addModules) {}
  void openMap(int width = 640, int height = 960) {
    open({Modules::MapModule.name}, width, height);
    passTime(1);
    // Nobody listens to what the map sends: the box that says so would take the fingers.
    Node& boxes = state_.getGameLayer().getLayer(ModuleLayer::TOP_LAYER);
    while (Node* box = boxes.child("UIMessageBox")) box->removeFromParent();
  }
  WorldMap& map() {
    return static_cast<MapModule*>(state_.getModule(Modules::MapModule.name))->getPanel<MapPanel>().getMap();
  }
  void answer(int command, const Json& request) {
    for (auto& [said, message] : world_.handle(command, request)) receive(said, message.dump());
  }
  Node& grid() { return *map().getFloor().layer(WorldMapFloor::GROUND).children().back(); }
  void drag(Vec2 way) {
    Touch::began(0, {200, 500});
    for (int i = 1; i <= 20; ++i) {
      Touch::moved(0, Vec2{200, 500} + way * (float(i) / 20));
      passTime(0.02);
    }
    passTime(1.3);  // the finger rests, so that the map doesn't glide on
    EXPECT_TRUE(grid().isVisible());
    Touch::ended(0, Vec2{200, 500} + way);
    EXPECT_FALSE(grid().isVisible());
    passTime(0.1);
  }
  // Every tile whose middle is seen, as the model knows it, and ground below all of it.
  void expectComplete() {
    Rect seen = map().getSeen();
    WorldTile middle = map().getCurTilePos();
    int count = 0;
    for (int x = middle.x - 30; x <= middle.x + 30; ++x) {
      for (int y = middle.y - 30; y <= middle.y + 30; ++y) {
        if (!seen.contains(MapDef::worldTileToScreen(x, y))) continue;
        const TileNode* node = map().getTiles().find({x, y});
        ASSERT_TRUE(node) << x << "," << y << " from " << middle.x << "," << middle.y;
        EXPECT_EQ(node->info(), proxy<WorldProxy>().tile(x, y));
        EXPECT_EQ(node->body().position(), MapDef::worldTileToScreen(x, y));
        ++count;
      }
    }
    EXPECT_GT(count, 25);
    Rect ground{1e9f, 1e9f, 0, 0};
    Vec2 top{-1e9f, -1e9f};
    for (const auto& piece : map().getFloor().layer(WorldMapFloor::GROUND).children()) {
      if (!piece->texture() || !piece->isVisible()) continue;
      Rect box = piece->box();
      ground.x = std::min(ground.x, box.x);
      ground.y = std::min(ground.y, box.y);
      top = {std::max(top.x, box.right()), std::max(top.y, box.top())};
    }
    EXPECT_TRUE(ground.x <= seen.x && ground.y <= seen.y && top.x >= seen.right() && top.y >= seen.top());
  }
};

class MapFrameTest : public MapTest, public testing::WithParamInterface<Size> {};
INSTANTIATE_TEST_SUITE_P(Frames, MapFrameTest, testing::Values(Size{640, 960}, Size{1080, 2400}, Size{900, 1200}));

TEST_P(MapFrameTest, isNowhereBare) {
  openMap(int(GetParam().width), int(GetParam().height));
  WorldTile home = proxy<RoleProxy>().getWorldTilePos();
  EXPECT_EQ(map().getCurTilePos(), home);
  map().open();  // the map comes in from half its size
  expectComplete();
  answer(80000, {{"x", home.x}, {"y", home.y}});
  ASSERT_TRUE(map().getTiles().find(home)->info().buildingInfo);
  EXPECT_EQ(map().getTiles().find(home)->info().buildingInfo->name, "刘备");
  for (Vec2 way : {Vec2{300, 200}, Vec2{-350, -480}, Vec2{0, 450}, Vec2{90, -10}}) {
    drag(way);
    expectComplete();
  }
  map().showTile({700, 5});
  EXPECT_EQ(map().getCurTilePos(), (WorldTile{599, 5}));
  expectComplete();
}

TEST_F(MapTest, aTapIsForTheTileUnderTheFingerADragForNone) {
  openMap();
  std::vector<WorldTile> tapped;
  struct Listener : Owner {
  } listener;
  map().onTile = handler(&listener, [&](const WorldTileInfo& tile) { tapped.push_back({tile.x, tile.y}); });
  WorldTile home = map().getCurTilePos();
  auto tap = [&](Vec2 at) {
    Touch::began(0, at);
    passTime(0.05);
    Touch::ended(0, at);
    passTime(0.6);
  };
  tap({320, 480});
  tap({320 + MapDef::tileWidth / 2, 480 + MapDef::tileHeight / 2});
  drag({60, 0});
  EXPECT_EQ(tapped, (std::vector<WorldTile>{home, {home.x + 1, home.y}}));
  Touch::began(1, {30, 300});  // the thumb that holds the phone
  passTime(1);
  map().showTile(home);
  passTime(1);
  tap({320, 480});
  EXPECT_EQ(tapped.back(), home);
  Touch::began(0, {200, 500});
  Touch::moved(0, {500, 500});
  EXPECT_NE(map().getCurTilePos(), home);
  Touch::ended(0, {500, 500});
  Touch::ended(1, {30, 300});
  EXPECT_EQ(tapped.size(), 3);
}

// The ball of the thumb touches the screen as the thumb stretches.
TEST_F(MapTest, fliesUnderOneFingerWhileAnotherRests) {
  openMap();
  const Vec2 from{200, 600}, palm{30, 300}, way{100, 0};
  for (bool isFirst : {true, false}) {
    map().open();
    passTime(2);
    const float before = map().getCentre().x;
    if (isFirst) {
      Touch::began(1, palm);
      passTime(0.1);
    }
    Touch::began(0, from);
    if (!isFirst) Touch::began(1, palm);
    for (int i = 1; i <= 5; ++i) {
      passTime(0.02);
      Touch::moved(0, from + way * (float(i) / 5));
    }
    const float dragged = map().getCentre().x;
    EXPECT_NEAR(dragged, before - way.x, 1) << isFirst;
    Touch::ended(0, from + way);
    passTime(1);
    EXPECT_LT(map().getCentre().x, dragged - 10) << isFirst;
    Touch::ended(1, palm);
    passTime(0.1);
  }
}

TEST_F(MapTest, aThumbThatComesBeforeTheOtherIsLiftedDragsOn) {
  openMap();
  const Vec2 from{200, 600}, next{450, 600}, way{100, 0};
  Touch::began(0, from);
  passTime(0.1);
  Touch::began(1, next);
  passTime(0.02);
  Touch::ended(0, from + way);
  passTime(0.1);
  Touch::moved(1, next - way * 0.5f);
  const float before = map().getCentre().x;
  Touch::moved(1, next - way);
  passTime(0.1);
  EXPECT_NEAR(map().getCentre().x, before + way.x / 2, 1);
  Touch::ended(1, next - way);
  passTime(1);
  EXPECT_GT(map().getCentre().x, before + way.x / 2 + 10) << "it doesn't fly on";
}

TEST_F(MapTest, aThumbThatHoldsThePhonePicksNoPlaceInTheWorldsPicture) {
  openMap();
  auto& module = *state_.getModule(Modules::MapModule.name);
  module.show<MiniMapPanel>();
  passTime(1);
  Text& place = module.getPanel<MiniMapPanel>().getPanelRoot().find("posTxt");
  const Vec2 thumb{50, 300}, tapped{320, 330};
  Touch::began(1, thumb);
  passTime(1.2);
  Touch::began(0, tapped);
  passTime(0.1);
  Touch::ended(0, tapped);
  const std::string picked = place.text();
  EXPECT_NE(picked, "点选地点");
  passTime(0.5);
  Touch::ended(1, thumb);
  EXPECT_EQ(place.text(), picked);
}

TEST_F(MapTest, goesWithTwoFingersAsWithOne) {
  openMap();
  const Vec2 from[] = {{200, 400}, {400, 500}};
  for (float first : {100.f, -100.f}) {  // a drag, and a pinch
    map().open();
    passTime(2);
    const float before = map().getCentre().x;
    const Vec2 ways[] = {{first, 0}, {100, 0}};
    for (int finger : {0, 1}) Touch::began(finger, from[finger]);
    for (int i = 1; i <= 10; ++i, passTime(0.02))
      for (int finger : {0, 1}) Touch::moved(finger, from[finger] + ways[finger] * (float(i) / 10));
    const float led = map().getCentre().x;
    EXPECT_NEAR(led, before - (first + 100) / 2, 10) << first;
    for (int finger : {0, 1}) Touch::ended(finger, from[finger] + ways[finger]);
    passTime(1);
    EXPECT_EQ(map().getCentre().x, led) << first;
  }
}

TEST_F(MapTest, endsAtTheEdgeOfTheWorld) {
  openMap();
  map().showTile({0, 0});
  Vec2 before = map().getCentre();
  drag({0, 300});
  EXPECT_GE(map().getCurTilePos(), (WorldTile{0, 0}));
  EXPECT_LE(std::abs(before.y - map().getCentre().y), MapDef::tileHeight);
  expectComplete();
}

TEST_F(MapTest, theOwnCityLandsWhereItMoves) {
  openMap();
  WorldTile home = map().getCurTilePos(), to{home.x - 1, home.y};
  answer(80000, {{"x", home.x}, {"y", home.y}});
  world_.player.info["worldTileX"] = to.x;
  receive(20014, Json{{"worldTileX", to.x}, {"worldTileY", to.y}}.dump());
  answer(80000, {{"x", to.x}, {"y", to.y}});
  passTime(0.1);
  Node& city = map().getTiles().find(to)->body();
  Vec2 ground = MapDef::worldTileToScreen(to.x, to.y);
  EXPECT_GT(city.position().y, ground.y + 100) << "still in the air";
  passTime(1.5);
  EXPECT_EQ(map().getCurTilePos(), to);
  EXPECT_EQ(city.position(), ground);
  EXPECT_EQ(city.scaleY(), 1);
  EXPECT_FALSE(map().getTiles().find(home)->info().buildingInfo);
}

TEST_F(MapTest, citiesOfANewLegionTakeItsColour) {
  openMap();
  WorldTile home = map().getCurTilePos();
  auto mateColour = [&] {
    answer(80000, {{"x", home.x}, {"y", home.y}});
    for (const auto& label : map().getFloor().layer(WorldMapFloor::NAMES).children()) {
      Node* plate = label->child("name");
      auto* name = plate ? dynamic_cast<Text*>(plate->child("txt")) : nullptr;
      if (name && name->text().starts_with("关羽")) return name->color();
    }
    return Color{};
  };
  EXPECT_EQ(mateColour(), ColorUtils::MAP_NAME_COLOR_OTHER);
  receive(20201, R"({"name": "桃园义师"})");
  EXPECT_NE(mateColour(), ColorUtils::MAP_NAME_COLOR_OTHER);
}

TEST_F(MapTest, anArmyClashesWhenItArrivesNotWhenThePlayerComesBack) {
  openMap();
  auto clashes = [&] { return map().getFloor().layer(WorldMapFloor::MARCH_ACTORS).children().size(); };
  auto attack = [](int id, int seconds) {
    receive(80104,
            Json{{"rs", 0}, {"taskTeamInfo", {{"id", id}, {"type", 1}, {"x", 118}, {"y", 45}, {"totalTime", seconds}}}}
                .dump());
  };
  auto arrive = [](int id) { receive(80103, Json{{"rs", 0}, {"id", id}}.dump()); };
  attack(1, 3);
  passTime(3);
  arrive(1);
  EXPECT_EQ(clashes(), 1u);
  passTime(3);
  EXPECT_EQ(clashes(), 0u);
  attack(2, 3);
  state_.closeModule({Modules::MapModule});
  passTime(20);
  arrive(2);
  state_.openModule(Modules::MapModule);
  passTime(0.9);
  EXPECT_EQ(clashes(), 0u);
}

TEST_F(MapTest, onlyAnotherSeasonFadesIn) {
  openMap();
  auto pictures = [&] {
    size_t all = 0;
    for (const auto& body : map().getFloor().layer(WorldMapFloor::NODES).children())
      if (const Node* image = body->child("image")) all += image->children().size();
    return all;
  };
  auto tell = [](int season) { receive(480002, Json{{"season", season}, {"remainTimeOfCurSeason", 1000}}.dump()); };
  tell(SeasonInfo::SPRING);
  passTime(3);
  size_t before = pictures();
  tell(SeasonInfo::SPRING);
  EXPECT_EQ(pictures(), before);
  tell(SeasonInfo::WINTER);
  EXPECT_GT(pictures(), before);
  passTime(3);
  EXPECT_EQ(pictures(), before);
}

TEST_F(MapTest, teamsOnTheRoadComeAndGo) {
  openMap();
  constexpr size_t most = 50;
  auto line = [](int id, const char* player, int already) {
    return Json{{"teamId", id}, {"playerId", player}, {"startX", 118},          {"startY", 44},
                {"endX", 123},  {"endY", 46},         {"alreadyTime", already}, {"totalTime", 100}};
  };
  const Json& own = world_.player.info["playerId"];
  std::string me = own.is_string() ? own.get<std::string>() : own.dump();
  Json all = Json::array({line(1, me.c_str(), 0), line(2, "77", 98), line(3, "77", 100)});
  receive(80100, Json{{"rs", 0}, {"teamInfoList", all}}.dump());
  passTime(0.1);
  EXPECT_EQ(map().getMarches().count(), 2u) << "one has arrived";
  passTime(3);
  EXPECT_EQ(map().getMarches().count(), 1u);
  for (int id = 100; id < 180; ++id) receive(80101, Json{{"type", 1}, {"teamInfo", line(id, "77", 0)}}.dump());
  EXPECT_EQ(map().getMarches().count(), most);
  receive(80101, Json{{"type", 2}, {"teamInfo", line(1, me.c_str(), 0)}}.dump());
  EXPECT_EQ(map().getMarches().count(), most - 1) << "the own team was kept among all the strangers";
  receive(80101, Json{{"type", 1}, {"teamInfo", line(179, "77", 100)}}.dump());
  EXPECT_EQ(map().getMarches().count(), most - 2) << "a team has arrived sooner than was told at first";
  receive(80100, R"({"rs": 0, "teamInfoList": []})");
  EXPECT_EQ(map().getMarches().count(), 0u);
}

// A point of the floor belongs to one tile, even one tile beyond the far corners; a border belongs to the lower one.
TEST(MapDefTest, findsTheTileBelowAPoint) {
  constexpr int last = WorldLayout::size - 1;
  for (WorldTile tile : {WorldTile{0, 0}, {0, 5}, {last, last}, {last, 0}, {0, last}, {-1, -1}, {last + 1, last + 1}})
    EXPECT_EQ(MapDef::screenToWorldTile(MapDef::worldTileToScreen(tile.x, tile.y)), tile) << tile.x << "," << tile.y;
  EXPECT_EQ(MapDef::screenToWorldTile(MapDef::mapOrigin), (WorldTile{-1, -1}));
  EXPECT_EQ(MapDef::worldTileToScreen(last, 0), (MapDef::mapRightPoint - Vec2{MapDef::tileWidth / 2, 0}));
  EXPECT_EQ(MapDef::worldTileToScreen(0, last), (MapDef::mapLeftPoint + Vec2{MapDef::tileWidth / 2, 0}));
}

TEST(MarchLineTest, walksWhereItGoes) {
  const std::tuple<float, std::string, bool> walks[] = {
      {0, "you", false},       {30, "you", false},     {45, "youshang", false}, {90, "shang", false},
      {155, "youshang", true}, {165, "you", true},     {-170, "you", true},     {-140, "youxia", true},
      {-90, "xia", false},     {-60, "youxia", false}, {-31, "youxia", false}};
  for (const auto& [angle, effect, mirrored] : walks) {
    MarchLine::Walk walk = MarchLine::walkAt(angle);
    EXPECT_EQ(walk.effect, "rgb-chubing-" + effect) << angle;
    EXPECT_EQ(walk.mirrored, mirrored) << angle;
  }
}

}  // namespace
