// The panels of the city's buildings.
#include "component/screen/tap.h"
#include "component/widget/city/ui_acceleration.h"
#include "game/module_jump_manager.h"
#include "game/modules/city.h"
#include "game/proxy/player/role_proxy.h"
#include "modules/city/main_scene/building_panels.h"
#include "modules/city/main_scene/main_scene_module.h"
#include "modules/city/main_scene/main_scene_panel.h"
#include "modules/module_test.h"
#include "platform/scene/effect.h"

namespace {

using enum BuildingProxy::Command;

constexpr BuildingPos kResidence{BuildingTypeConfig::COMMAND, 1};
constexpr BuildingPos kBarracks{BuildingTypeConfig::BARRACK, 2};

struct Barracks : BasicModule {  // stands in for the barracks' screen
  void onOpenModule(const ExtraMsg& extra) override { panel = extra.panelName; }
  std::string panel;
};

class BuildingTest : public ModuleTest {
 protected:
  BuildingTest()
      : ModuleTest([](ModuleRegistry& modules) {
          modules.add<MainSceneModule>(Modules::MainSceneModule);
          modules.add<Barracks>(Modules::BarrackModule);
        }) {}
  void openCity() { open({Modules::MainSceneModule}); }

  BasicModule& city() { return screen(Modules::MainSceneModule); }
  Node& onMap(const std::string& path) { return city().getMainPanel()->getPanelRoot().find("map/" + path); }

  void openBuilding(BuildingPos pos) { city().show<BuildingUpPanel>(pos); }
  // A widget of the building's panel, by the name that the new player's guide knows. Null while there is none.
  Node* guideWidget(const char* name) { return city().getWidget("BuildingUpPanel", name); }
  std::string speedUpText() { return textOf(*guideWidget("quickBtn")); }

  // What the server tells.
  void startUpgrade(BuildingPos pos) {
    const Json info{{"buildingType", pos.buildingType}, {"index", pos.index}, {"rs", 0}};
    receive(UPGRADE, Json{{"buildingShortInfos", Json::array({info})}});
    passTime(0.1);
  }
  static void setTimeLeft(BuildingPos pos, int seconds) {
    const Json info{{"rs", 0}, {"buildingType", pos.buildingType}, {"index", pos.index}, {"levelTime", seconds}};
    receive(SPEED_UP_UPGRADE, info);
  }
  static int freeTime() { return proxy<RoleProxy>().getFreeTime(); }  // the last seconds, which cost nothing to skip
};

TEST_F(BuildingTest, theGuideFindsTheWidgetsOfItsSteps) {
  openCity();
  for (const char* building : {"buildingPanel1_1", "buildingPanel9_2", "buildingPos19"})
    EXPECT_TRUE(city().getWidget("MainScenePanel", building)) << building;

  constexpr int emptySlot = 19, builtSlot = 12, farmland = 3;
  auto& scene = city().getPanel<MainScenePanel>();
  EXPECT_EQ(scene.getOneOfAllLand(builtSlot), emptySlot);
  EXPECT_EQ(scene.getOneOfAllLand(farmland), farmland) << "no farmland is free";
  EXPECT_EQ(scene.getOneOfAllLand2(), emptySlot);

  constexpr auto skipsItemStep = "nextWidget";  // while there is such a widget, the guide skips a step
  openBuilding(kResidence);
  EXPECT_TRUE(guideWidget("upBtn") && guideWidget("quickBtn") && guideWidget("closeBtn"));
  EXPECT_TRUE(guideWidget(skipsItemStep));

  startUpgrade(kResidence);
  EXPECT_FALSE(guideWidget(skipsItemStep));
  Taps::press(*guideWidget("quickBtn"));
  EXPECT_TRUE(guideWidget("accUpBtn") && guideWidget("accQuickBtn") && guideWidget("accFreeBtn"));
  EXPECT_FALSE(guideWidget(skipsItemStep));

  setTimeLeft(kResidence, freeTime());
  EXPECT_TRUE(guideWidget(skipsItemStep));
  city().getPanel<UIAcceleration>().hideAtOnce();

  city().getPanel<BuildingUpPanel>().hide();
  city().show<BuildingCreatePanel>(emptySlot);
  passTime(0.1);
  EXPECT_TRUE(city().getWidget("BuildingCreatePanel", "createBtn1"));
}

TEST_F(BuildingTest, aProductionIconLeadsToTheQueue) {
  openCity();
  Node& building = onMap("buildingPanel9_2");
  auto panelOpenedBy = [&](const char* widget) {
    Taps::press(building.find(widget));
    auto* barracks = static_cast<Barracks*>(state_.getModule(Modules::BarrackModule.name));
    return barracks ? barracks->panel : "none";
  };
  EXPECT_EQ(panelOpenedBy("image"), "");

  state_.closeModule(Modules::BarrackModule);
  passTime(1);
  EXPECT_EQ(panelOpenedBy("productPanel/under"), "RecruitingPanel");
}

TEST_F(BuildingTest, aRingShowsTheTimeLeftAfterASpeedUpAndEndsWithTheTime) {
  openCity();
  Node& ring = onMap("buildingPanel1_1/barPanel");
  Node& name = onMap("buildingPanel1_1/namePanel");
  EXPECT_TRUE(name.isVisible());

  startUpgrade(kResidence);
  EXPECT_TRUE(ring.isVisible());
  EXPECT_FALSE(name.isVisible());

  constexpr int level = 16;  // of the player's residence
  const int wholeTime = proxy<BuildingProxy>().getBuildingUpLevelTime(BuildingTypeConfig::COMMAND, level);
  setTimeLeft(kResidence, wholeTime / 4);
  EXPECT_NEAR(ring.find<Dial>("timeBar").percent(), 75, 1);

  setTimeLeft(kResidence, 2);
  passTime(3.1);  // the server hasn't said yet that the upgrade is over
  EXPECT_FALSE(ring.isVisible() || name.isVisible());
}

TEST_F(BuildingTest, aMarkSaysThatTheArenaWaits) {
  openCity();
  Node& mark = onMap("buildingPanel16_13/tip");
  Node& name = onMap("buildingPanel16_13/namePanel");
  EXPECT_TRUE(name.isVisible() && !mark.isVisible());

  Json withTeamAndFights = world_.player.snapshot();
  withTeamAndFights["info"] = {{{"type", 3}, {"members", {{{"post", 1}, {"typeid", 101}, {"num", 50}}}}}};
  withTeamAndFights["areaInfo"] = {{"challengetimes", 5}, {"money", 10}};
  receive(LOGIN_SNAPSHOT, withTeamAndFights);
  passTime(1.1);
  EXPECT_TRUE(mark.isVisible() && !name.isVisible());
}

TEST_F(BuildingTest, theEndOfAnUpgradeIsFree) {
  openCity();
  openBuilding(kResidence);
  startUpgrade(kResidence);

  setTimeLeft(kResidence, freeTime() + 1);
  EXPECT_EQ(speedUpText(), "加速");
  setTimeLeft(kResidence, freeTime());
  EXPECT_EQ(speedUpText(), "免费完成");
}

// The light of a finished upgrade waits until its building is looked at. It mustn't shine over another one.
TEST_F(BuildingTest, aWayToABuildingShowsNoOtherOne) {
  openCity();
  openBuilding(kBarracks);
  city().getPanel<BuildingUpPanel>().hide();
  receive(UPGRADES_CHANGED, R"({"buildingShortInfos": [{"buildingType": 9, "index": 2, "level": 30}]})");

  ModuleJumpManager::jump("MainSceneModule1", "BuildingUpPanel");  // to the residence

  Node& picture = city().getPanel<BuildingUpPanel>().getPanelRoot().find("building/topPanel");
  auto isEffect = [](const std::shared_ptr<Node>& node) { return dynamic_cast<Effect*>(node.get()) != nullptr; };
  EXPECT_FALSE(std::ranges::any_of(picture.children(), isEffect));
}

TEST_F(BuildingTest, aLegionHelpsOnceWithEachUpgrade) {
  openCity();
  changeAttributes({{PlayerPowerDefine::POWER_LegionId, 7}});
  openBuilding(kResidence);
  startUpgrade(kResidence);
  EXPECT_EQ(speedUpText(), "同盟帮助");

  receive(ASK_LEGION_FOR_HELP, R"({"rs": 0, "buildingType": 1, "index": 1})");
  EXPECT_EQ(speedUpText(), "加速");

  receive(CANCEL_UPGRADE, R"({"rs": 0, "buildingType": 1, "index": 1})");
  startUpgrade(kResidence);
  EXPECT_EQ(speedUpText(), "同盟帮助");
}

// Whatever the server says of a building, its panel shows what it can.
TEST_F(BuildingTest, absurdBuildingsAreShown) {
  constexpr BuildingPos ironMine{3, 8};
  const struct {
    BuildingPos pos;
    int level, levelTime;
  } cases[] = {{kResidence, -5, 0}, {kResidence, 2'000'000'000, 0}, {ironMine, 3, -1}, {ironMine, 3, 2'000'000'000}};
  openCity();
  for (const auto& [pos, level, levelTime] : cases) {
    openBuilding(pos);
    const Json info{
        {"buildingType", pos.buildingType}, {"index", pos.index}, {"level", level}, {"levelTime", levelTime}};
    receive(UPGRADES_CHANGED, Json{{"buildingShortInfos", Json::array({info})}});
    passTime(1.1);
    EXPECT_TRUE(guideWidget("closeBtn"));
  }
}

TEST_F(BuildingTest, aRingStaysWhereItIsThroughManyUpgrades) {
  openCity();
  Node& ring = onMap("buildingPanel1_1/barPanel");
  const Vec2 home = ring.position();
  for (int i = 0; i < 5; ++i) {
    startUpgrade(kResidence);
    passTime(0.3);  // the ring has risen a little by then
    receive(CANCEL_UPGRADE, R"({"rs": 0, "buildingType": 1, "index": 1})");
  }

  startUpgrade(kResidence);
  EXPECT_NEAR(ring.y(), home.y, 2);
}

TEST_F(BuildingTest, aPlaceThatANewLevelOpensAsksToBeBuilt) {
  openCity();
  Node& hammer = onMap("buildingPanel9_3/closeImg");
  EXPECT_FALSE(hammer.isVisible());

  receive(UPGRADES_CHANGED, R"({"buildingShortInfos": [{"buildingType": 1, "index": 1, "level": 22}]})");
  EXPECT_TRUE(hammer.isVisible());
}

}  // namespace
