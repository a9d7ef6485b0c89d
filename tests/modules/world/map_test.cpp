// The world map with the stand-in server's world, but without a link.
#include "framework/color_utils.h"
#include "game/modules/world.h"
#include "game/proxy/world/seasons_proxy.h"
#include "modules/module_test.h"
#include "modules/world/map/map_def.h"
#include "modules/world/map/map_panel.h"
#include "modules/world/map/mini_map_panel.h"
#include "platform/scene/text.h"
#include "platform/scene/touch.h"

namespace {

class MapTest : public ModuleTest {
 protected:
  void openMap(int width = 640, int height = 960) {
    open({Modules::MapModule}, width, height);
    passTime(1);
    // Without a link, a message box tells that the map's requests weren't sent. It would take the touches.
    Node& boxes = state_.getGameLayer().getLayer(ModuleLayer::TOP_LAYER);
    while (Node* box = boxes.child("UIMessageBox")) box->removeFromParent();
  }
  WorldMap& map() { return screen(Modules::MapModule).getPanel<MapPanel>().getMap(); }
  const auto& nodesOn(WorldMapFloor::Layer layer) { return map().getFloor().layer(layer).children(); }

  void receiveTilesAround(WorldTile tile) { letServerAnswer(WorldProxy::GET_TILES, {{"x", tile.x}, {"y", tile.y}}); }

  // Moves the map by a finger, and checks that its grid is shown just as long as the finger holds it.
  void drag(Vec2 way) {
    constexpr Vec2 start{200, 500};
    Node& grid = *nodesOn(WorldMapFloor::GROUND).back();
    Touch::began(0, start);
    for (int i = 1; i <= 20; ++i) {
      Touch::moved(0, start + way * (float(i) / 20));
      passTime(0.02);
    }
    passTime(1.3);  // the finger rests, so that the map doesn't glide on
    EXPECT_TRUE(grid.isVisible());

    Touch::ended(0, start + way);
    EXPECT_FALSE(grid.isVisible());
    passTime(0.1);
  }
  void expectCompleteView() {
    expectEveryTileInView();
    expectGroundBelowView();
  }

 private:
  // Each tile whose middle is seen is drawn as the model knows it.
  void expectEveryTileInView() {
    const Rect seen = map().getSeen();
    const WorldTile middle = map().getCurTilePos();
    int count = 0;
    for (int x = middle.x - 30; x <= middle.x + 30; ++x) {
      for (int y = middle.y - 30; y <= middle.y + 30; ++y) {
        if (!seen.contains(MapDef::worldTileToScreen(x, y))) continue;
        const TileNode* node = map().getTiles().find({x, y});
        ASSERT_TRUE(node) << x << "," << y << " from " << middle.x << "," << middle.y;
        EXPECT_EQ(node->info(), proxy<WorldProxy>().tile({x, y}));
        EXPECT_EQ(node->body().position(), MapDef::worldTileToScreen(x, y));
        ++count;
      }
    }
    EXPECT_GT(count, 25);
  }
  void expectGroundBelowView() {
    const Rect seen = map().getSeen();
    Vec2 lowerLeft{1e9f, 1e9f};
    Vec2 upperRight{-1e9f, -1e9f};
    for (const auto& piece : nodesOn(WorldMapFloor::GROUND)) {
      if (!piece->texture() || !piece->isVisible()) continue;
      const Rect box = piece->box();
      lowerLeft = {std::min(lowerLeft.x, box.x), std::min(lowerLeft.y, box.y)};
      upperRight = {std::max(upperRight.x, box.right()), std::max(upperRight.y, box.top())};
    }
    EXPECT_TRUE(lowerLeft.x <= seen.x && lowerLeft.y <= seen.y && upperRight.x >= seen.right() &&
                upperRight.y >= seen.top());
  }
};

class MapFrameTest : public MapTest, public testing::WithParamInterface<Size> {};
INSTANTIATE_TEST_SUITE_P(Frames, MapFrameTest, testing::Values(Size{640, 960}, Size{1080, 2400}, Size{900, 1200}));

TEST_P(MapFrameTest, theMapIsNowhereBare) {
  openMap(int(GetParam().width), int(GetParam().height));
  const WorldTile home = proxy<RoleProxy>().getWorldTilePos();
  EXPECT_EQ(map().getCurTilePos(), home);
  map().open();  // the map comes in from half its size
  expectCompleteView();

  receiveTilesAround(home);
  ASSERT_TRUE(map().getTiles().find(home)->info().buildingInfo);
  EXPECT_EQ(map().getTiles().find(home)->info().buildingInfo->name, "刘备");

  for (Vec2 way : {Vec2{300, 200}, Vec2{-350, -480}, Vec2{0, 450}, Vec2{90, -10}}) {
    drag(way);
    expectCompleteView();
  }

  map().showTile({700, 5});  // beyond the edge
  EXPECT_EQ(map().getCurTilePos(), (WorldTile{599, 5}));
  expectCompleteView();
}

TEST_F(MapTest, aTapMeansTheTileUnderTheFingerAndADragMeansNone) {
  openMap();
  std::vector<WorldTile> tapped;
  struct Listener : Owner {
  } listener;
  map().onTile = handler(&listener, [&](const WorldTileInfo& tile) { tapped.push_back({tile.x, tile.y}); });
  const WorldTile home = map().getCurTilePos();
  constexpr Vec2 middle{320, 480};
  auto tap = [](Vec2 at) {
    Touch::began(0, at);
    passTime(0.05);
    Touch::ended(0, at);
    passTime(0.6);
  };

  tap(middle);
  tap(middle + Vec2{MapDef::tileWidth / 2, MapDef::tileHeight / 2});
  drag({60, 0});
  EXPECT_EQ(tapped, (std::vector<WorldTile>{home, {home.x + 1, home.y}}));

  constexpr Vec2 thumb{30, 300};  // it holds the phone
  Touch::began(1, thumb);
  passTime(1);
  map().showTile(home);
  passTime(1);
  tap(middle);
  EXPECT_EQ(tapped.back(), home);

  Touch::began(0, {200, 500});
  Touch::moved(0, {500, 500});
  EXPECT_NE(map().getCurTilePos(), home);
  Touch::ended(0, {500, 500});
  Touch::ended(1, thumb);
  EXPECT_EQ(tapped.size(), 3);
}

// The ball of the thumb touches the screen as the thumb stretches.
TEST_F(MapTest, theMapGlidesOnAfterOneFingerWhileThePalmRests) {
  openMap();
  const Vec2 start{200, 600}, palm{30, 300}, way{100, 0};
  for (bool isPalmFirst : {true, false}) {
    map().open();
    passTime(2);
    const float before = map().getCentre().x;

    if (isPalmFirst) {
      Touch::began(1, palm);
      passTime(0.1);
    }
    Touch::began(0, start);
    if (!isPalmFirst) Touch::began(1, palm);
    for (int i = 1; i <= 5; ++i) {
      passTime(0.02);
      Touch::moved(0, start + way * (float(i) / 5));
    }
    const float dragged = map().getCentre().x;
    EXPECT_NEAR(dragged, before - way.x, 1) << isPalmFirst;

    Touch::ended(0, start + way);
    passTime(1);
    EXPECT_LT(map().getCentre().x, dragged - 10) << isPalmFirst;
    Touch::ended(1, palm);
    passTime(0.1);
  }
}

TEST_F(MapTest, aThumbThatComesBeforeTheOtherIsLiftedDragsOn) {
  openMap();
  const Vec2 firstStart{200, 600}, secondStart{450, 600}, way{100, 0};
  Touch::began(0, firstStart);
  passTime(0.1);
  Touch::began(1, secondStart);
  passTime(0.02);
  Touch::ended(0, firstStart + way);
  passTime(0.1);

  Touch::moved(1, secondStart - way * 0.5f);
  const float before = map().getCentre().x;
  Touch::moved(1, secondStart - way);
  passTime(0.1);
  EXPECT_NEAR(map().getCentre().x, before + way.x / 2, 1);

  Touch::ended(1, secondStart - way);
  passTime(1);
  EXPECT_GT(map().getCentre().x, before + way.x / 2 + 10) << "it doesn't glide on";
}

TEST_F(MapTest, aThumbThatHoldsThePhonePicksNoPlaceInTheWorldsPicture) {
  openMap();
  BasicModule& mapScreen = screen(Modules::MapModule);
  mapScreen.show<MiniMapPanel>();
  passTime(1);
  Text& place = mapScreen.getPanel<MiniMapPanel>().getPanelRoot().find("posTxt");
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

TEST_F(MapTest, theMapFollowsTheMiddleOfTwoFingersAndRestsWithThem) {
  openMap();
  const Vec2 starts[] = {{200, 400}, {400, 500}};
  for (float firstWay : {100.f, -100.f}) {  // a drag, and a pinch
    map().open();
    passTime(2);
    const float before = map().getCentre().x;

    const Vec2 ways[] = {{firstWay, 0}, {100, 0}};
    for (int finger : {0, 1}) Touch::began(finger, starts[finger]);
    for (int i = 1; i <= 10; ++i) {
      for (int finger : {0, 1}) Touch::moved(finger, starts[finger] + ways[finger] * (float(i) / 10));
      passTime(0.02);
    }
    const float dragged = map().getCentre().x;
    EXPECT_NEAR(dragged, before - (firstWay + 100) / 2, 10) << firstWay;

    for (int finger : {0, 1}) Touch::ended(finger, starts[finger] + ways[finger]);
    passTime(1);
    EXPECT_EQ(map().getCentre().x, dragged) << firstWay;
  }
}

TEST_F(MapTest, theMapEndsAtTheEdgeOfTheWorld) {
  openMap();
  map().showTile({0, 0});
  const Vec2 before = map().getCentre();
  drag({0, 300});
  EXPECT_GE(map().getCurTilePos(), (WorldTile{0, 0}));
  EXPECT_LE(std::abs(before.y - map().getCentre().y), MapDef::tileHeight);
  expectCompleteView();
}

TEST_F(MapTest, theOwnCityLandsWhereItMoves) {
  openMap();
  const WorldTile from = map().getCurTilePos();
  const WorldTile to{from.x - 1, from.y};
  receiveTilesAround(from);
  world_.player.info["worldTileX"] = to.x;
  receive(RoleProxy::CITY_MOVED, Json{{"worldTileX", to.x}, {"worldTileY", to.y}});
  receiveTilesAround(to);

  passTime(0.1);
  Node& city = map().getTiles().find(to)->body();
  const Vec2 ground = MapDef::worldTileToScreen(to.x, to.y);
  EXPECT_GT(city.position().y, ground.y + 100) << "still in the air";

  passTime(1.5);
  EXPECT_EQ(map().getCurTilePos(), to);
  EXPECT_EQ(city.position(), ground);
  EXPECT_EQ(city.scaleY(), 1);
  EXPECT_FALSE(map().getTiles().find(from)->info().buildingInfo);
}

TEST_F(MapTest, citiesOfALegionChangeTheirColourWhenThePlayerJoinsIt) {
  openMap();
  const WorldTile home = map().getCurTilePos();
  auto colourOfMatesName = [&] {
    receiveTilesAround(home);
    for (const auto& label : nodesOn(WorldMapFloor::NAMES)) {
      Node* plate = label->child("name");
      auto* name = plate ? dynamic_cast<Text*>(plate->child("txt")) : nullptr;
      if (name && name->text().starts_with("关羽")) return name->color();
    }
    return Color{};
  };

  EXPECT_EQ(colourOfMatesName(), ColorUtils::MAP_NAME_COLOR_OTHER);

  receive(RoleProxy::LEGION_NAME_CHANGED, R"({"name": "桃园义师"})");
  EXPECT_NE(colourOfMatesName(), ColorUtils::MAP_NAME_COLOR_OTHER);
}

TEST_F(MapTest, anArmyClashesWhenItArrivesNotWhenThePlayerComesBack) {
  openMap();
  auto countClashes = [this] { return nodesOn(WorldMapFloor::MARCH_ACTORS).size(); };
  auto sendArmy = [](int id, int seconds) {
    const Json army{{"id", id}, {"type", int(March::ATTACK)}, {"x", 118}, {"y", 45}, {"totalTime", seconds}};
    receive(MarchProxy::TEAM_CHANGED, Json{{"rs", 0}, {"taskTeamInfo", army}});
  };
  auto endMarch = [](int id) { receive(MarchProxy::TEAM_GONE, Json{{"rs", 0}, {"id", id}}); };

  sendArmy(1, 3);
  passTime(3);
  endMarch(1);
  EXPECT_EQ(countClashes(), 1u);
  passTime(3);
  EXPECT_EQ(countClashes(), 0u);

  sendArmy(2, 3);
  state_.closeModule(Modules::MapModule);
  passTime(20);
  endMarch(2);
  state_.openModule(Modules::MapModule);
  passTime(0.9);
  EXPECT_EQ(countClashes(), 0u);
}

TEST_F(MapTest, onlyAnotherSeasonFadesIn) {
  openMap();
  auto countPictures = [this] {
    size_t count = 0;
    for (const auto& body : nodesOn(WorldMapFloor::NODES))
      if (const Node* image = body->child("image")) count += image->children().size();
    return count;
  };
  auto receiveSeason = [](int season) {
    receive(SeasonsProxy::GET_SEASON, Json{{"season", season}, {"remainTimeOfCurSeason", 1000}});
  };

  receiveSeason(SeasonInfo::SPRING);
  passTime(3);
  const size_t before = countPictures();

  receiveSeason(SeasonInfo::SPRING);
  EXPECT_EQ(countPictures(), before);

  receiveSeason(SeasonInfo::WINTER);
  EXPECT_GT(countPictures(), before) << "the old pictures are still fading";
  passTime(3);
  EXPECT_EQ(countPictures(), before);
}

TEST_F(MapTest, teamsAreShownUntilTheyArriveAndAtMostFiftyAtOnce) {
  openMap();
  constexpr size_t most = 50;
  const Id self = proxy<RoleProxy>().getPlayerId();
  constexpr Id stranger{77};
  // Each march takes 100 seconds.
  auto march = [](int teamId, Id player, int secondsOnRoad) {
    return Json{{"teamId", teamId},
                {"playerId", std::to_string(player.value)},
                {"startX", 118},
                {"startY", 44},
                {"endX", 123},
                {"endY", 46},
                {"alreadyTime", secondsOnRoad},
                {"totalTime", 100}};
  };
  auto receiveChange = [](int type, const Json& team) {
    receive(RoadProxy::MARCH_CHANGED, Json{{"type", type}, {"teamInfo", team}});
  };
  constexpr int set = 1, removed = 2;

  const Json teams = Json::array({march(1, self, 0), march(2, stranger, 98), march(3, stranger, 100)});
  receive(RoadProxy::GET_MARCHES, Json{{"rs", 0}, {"teamInfoList", teams}});
  passTime(0.1);
  EXPECT_EQ(map().getMarches().count(), 2u) << "one has arrived";
  passTime(3);
  EXPECT_EQ(map().getMarches().count(), 1u);

  for (int id = 100; id < 180; ++id) receiveChange(set, march(id, stranger, 0));
  EXPECT_EQ(map().getMarches().count(), most);
  receiveChange(removed, march(1, self, 0));
  EXPECT_EQ(map().getMarches().count(), most - 1) << "the own team was kept among all the strangers";

  receiveChange(set, march(179, stranger, 100));
  EXPECT_EQ(map().getMarches().count(), most - 2) << "a team has arrived sooner than was told at first";

  receive(RoadProxy::GET_MARCHES, R"({"rs": 0, "teamInfoList": []})");
  EXPECT_EQ(map().getMarches().count(), 0u);
}

// This holds even one tile beyond the world's corners. A point on a border belongs to the lower tile.
TEST(MapDefTest, eachPointBelongsToOneTile) {
  constexpr int last = WorldLayout::size - 1;
  for (WorldTile tile : {WorldTile{0, 0}, {0, 5}, {last, last}, {last, 0}, {0, last}, {-1, -1}, {last + 1, last + 1}})
    EXPECT_EQ(MapDef::screenToWorldTile(MapDef::worldTileToScreen(tile.x, tile.y)), tile) << tile.x << "," << tile.y;

  EXPECT_EQ(MapDef::screenToWorldTile(MapDef::mapOrigin), (WorldTile{-1, -1}));
  EXPECT_EQ(MapDef::worldTileToScreen(last, 0), (MapDef::mapRightPoint - Vec2{MapDef::tileWidth / 2, 0}));
  EXPECT_EQ(MapDef::worldTileToScreen(0, last), (MapDef::mapLeftPoint + Vec2{MapDef::tileWidth / 2, 0}));
}

TEST(MarchLineTest, aTeamWalksInTheDirectionOfItsLine) {
  const struct {
    float angle;         // degrees: 0 leads to the right, 90 up
    std::string effect;  // its name ends with a direction: you (right), shang (up), xia (down)
    bool isMirrored;
  } walks[] = {{0, "you", false},       {30, "you", false},     {45, "youshang", false}, {90, "shang", false},
               {155, "youshang", true}, {165, "you", true},     {-170, "you", true},     {-140, "youxia", true},
               {-90, "xia", false},     {-60, "youxia", false}, {-31, "youxia", false}};
  for (const auto& [angle, effect, isMirrored] : walks) {
    const MarchLine::Walk walk = MarchLine::walkAt(angle);
    EXPECT_EQ(walk.effect, "rgb-chubing-" + effect) << angle;
    EXPECT_EQ(walk.mirrored, isMirrored) << angle;
  }
}

}  // namespace
