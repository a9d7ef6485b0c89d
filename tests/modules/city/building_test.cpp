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

constexpr auto kCity = Modules::MainSceneModule;

struct Barracks : BasicModule {  // stands in for the barracks' screen
  void onOpenModule(const ExtraMsg& extra) override { panel = extra.panelName; }
  std::string panel;
};

class BuildingTest : public ModuleTest {
 protected:
  BuildingTest()
      : ModuleTest([](ModuleRegistry& modules) {
          modules.add<MainSceneModule>(kCity);
          modules.add<Barracks>(Modules::BarrackModule);
        }) {}
  void show(BuildingPos pos) { module().show<BuildingUpPanel>(pos); }
  void startUpgrade(BuildingPos pos) {
    Json info{{"buildingType", pos.buildingType}, {"index", pos.index}, {"rs", 0}};
    receive(280001, Json{{"buildingShortInfos", Json::array({info})}}.dump());
    passTime(0.1);
  }
  BasicModule& module() { return *state_.getModule(kCity.name); }
  Node* widget(const char* name) { return module().getWidget("BuildingUpPanel", name); }
  std::string text(const char* name) { return static_cast<Button*>(widget(name))->text(); }
  void setFreeTime(BuildingPos pos, int beyond) {  // the time left of the upgrade is `beyond` more than the free time
    int left = proxy<RoleProxy>().getFreeTime() + beyond;
    receive(280004,
            Json{{"rs", 0}, {"buildingType", pos.buildingType}, {"index", pos.index}, {"levelTime", left}}.dump());
  }
};

// The new player's guide presses widgets by these names; marks tell it which of its steps to skip.
TEST_F(BuildingTest, showsTheGuideItsWidgets) {
  open({kCity.name});
  for (const char* building : {"buildingPanel1_1", "buildingPanel9_2", "buildingPos19"})
    EXPECT_TRUE(module().getWidget("MainScenePanel", building)) << building;
  auto& scene = module().getPanel<MainScenePanel>();
  EXPECT_EQ(scene.getOneOfAllLand(12), 19);
  EXPECT_EQ(scene.getOneOfAllLand(3), 3);  // no farmland is free
  EXPECT_EQ(scene.getOneOfAllLand2(), 19);

  BuildingPos residence{1, 1};
  show(residence);
  EXPECT_TRUE(widget("upBtn") && widget("quickBtn") && widget("closeBtn"));
  EXPECT_TRUE(widget("nextWidget"));

  startUpgrade(residence);
  EXPECT_FALSE(widget("nextWidget"));
  Taps::press(*widget("quickBtn"));
  EXPECT_TRUE(widget("accUpBtn") && widget("accQuickBtn") && widget("accFreeBtn"));
  EXPECT_FALSE(widget("nextWidget"));

  setFreeTime(residence, 0);
  EXPECT_TRUE(widget("nextWidget"));
  module().getPanel<UIAcceleration>().hideAtOnce();

  module().getPanel<BuildingUpPanel>().hide();
  module().show<BuildingCreatePanel>(19);
  passTime(0.1);
  EXPECT_TRUE(module().getWidget("BuildingCreatePanel", "createBtn1"));
}

TEST_F(BuildingTest, aProductionIconLeadsToTheQueue) {
  open({kCity.name});
  Node& building = module().getMainPanel()->getPanelRoot().find("map/buildingPanel9_2");
  auto opened = [&](const char* widget) {
    Taps::press(building.find(widget));
    auto* barracks = static_cast<Barracks*>(state_.getModule(Modules::BarrackModule.name));
    return barracks ? barracks->panel : "none";
  };
  EXPECT_EQ(opened("image"), "");
  state_.closeModule({Modules::BarrackModule});
  passTime(1);
  EXPECT_EQ(opened("productPanel/under"), "RecruitingPanel");
}

TEST_F(BuildingTest, aRingGoesOnWhereASpeedUpHasLedAndEndsWithTheTime) {
  open({kCity.name});
  BuildingPos residence{1, 1};
  Node& building = module().getMainPanel()->getPanelRoot().find("map/buildingPanel1_1");
  Node& ring = building.find("barPanel");
  Node& name = building.find("namePanel");
  Dial& dial = ring.find("timeBar");
  EXPECT_TRUE(name.isVisible());
  startUpgrade(residence);
  EXPECT_TRUE(ring.isVisible());
  EXPECT_FALSE(name.isVisible());
  int whole = proxy<BuildingProxy>().getBuildingUpLevelTime(1, 16);
  setFreeTime(residence, whole / 4 - proxy<RoleProxy>().getFreeTime());
  EXPECT_NEAR(dial.percent(), 75, 1);
  setFreeTime(residence, 2 - proxy<RoleProxy>().getFreeTime());
  passTime(3.1);  // the server hasn't said yet that the upgrade is over
  EXPECT_FALSE(ring.isVisible() || name.isVisible());
}

TEST_F(BuildingTest, aMarkSaysThatTheArenaWaits) {
  open({kCity.name});
  Node& arena = module().getMainPanel()->getPanelRoot().find("map/buildingPanel16_13");
  Node& mark = arena.find("tip");
  Node& name = arena.find("namePanel");
  EXPECT_TRUE(name.isVisible() && !mark.isVisible());
  Json login = world_.player.snapshot();
  login["info"] = {{{"type", 3}, {"members", {{{"post", 1}, {"typeid", 101}, {"num", 50}}}}}};
  login["areaInfo"] = {{"challengetimes", 5}, {"money", 10}};
  receive(LOGIN_SNAPSHOT, login.dump());
  passTime(1.1);
  EXPECT_TRUE(mark.isVisible() && !name.isVisible());
}

TEST_F(BuildingTest, theEndOfAnUpgradeIsFree) {
  open({kCity.name});
  BuildingPos residence{1, 1};
  show(residence);
  startUpgrade(residence);
  setFreeTime(residence, 1);
  EXPECT_EQ(text("quickBtn"), "加速");
  setFreeTime(residence, 0);
  EXPECT_EQ(text("quickBtn"), "免费完成");
}

// A building that has risen unseen still has its light, which would shine over the building to which a task leads.
TEST_F(BuildingTest, aWayToABuildingShowsNoOtherOne) {
  open({kCity.name});
  show({9, 2});
  module().getPanel<BuildingUpPanel>().hide();
  receive(280016, R"({"buildingShortInfos": [{"buildingType": 9, "index": 2, "level": 30}]})");
  ModuleJumpManager::jump("MainSceneModule1", "BuildingUpPanel");
  Node& picture = module().getPanel<BuildingUpPanel>().getPanelRoot().find("building/topPanel");
  EXPECT_FALSE(
      std::ranges::any_of(picture.children(), [](const auto& one) { return dynamic_cast<Effect*>(one.get()); }));
}

TEST_F(BuildingTest, aLegionHelpsOnceWithEachUpgrade) {
  open({kCity.name});
  receive(ATTRIBUTES_CHANGED, Json{{"diffs", {{{"typeid", PlayerPowerDefine::POWER_LegionId}, {"value", 7}}}}}.dump());
  BuildingPos residence{1, 1};
  show(residence);
  startUpgrade(residence);
  EXPECT_EQ(text("quickBtn"), "同盟帮助");
  receive(280017, R"({"rs": 0, "buildingType": 1, "index": 1})");
  EXPECT_EQ(text("quickBtn"), "加速");
}

// Whatever the server says of a building, its panel shows what it can.
TEST_F(BuildingTest, absurdBuildingsAreShown) {
  open({kCity.name});
  for (auto [type, level, time] : {std::tuple(1, -5, 0), {1, 2'000'000'000, 0}, {3, 3, -1}, {3, 3, 2'000'000'000}}) {
    BuildingPos pos{type, type == 1 ? 1 : 8};
    show(pos);
    Json info{{"buildingType", type}, {"index", pos.index}, {"level", level}, {"levelTime", time}};
    receive(280016, Json{{"buildingShortInfos", Json::array({info})}}.dump());
    passTime(1.1);
    EXPECT_TRUE(widget("closeBtn"));
  }
}

TEST_F(BuildingTest, aRingStaysWhereItIsThroughManyUpgrades) {
  open({kCity.name});
  BuildingPos residence{1, 1};
  Node& ring = module().getMainPanel()->getPanelRoot().find("map/buildingPanel1_1/barPanel");
  Vec2 home = ring.position();
  for (int i = 0; i < 5; ++i) {
    startUpgrade(residence);
    passTime(0.3);  // the ring has risen a little by then
    receive(280003, R"({"rs": 0, "buildingType": 1, "index": 1})");
  }
  startUpgrade(residence);
  EXPECT_NEAR(ring.y(), home.y, 2);
}

TEST_F(BuildingTest, aPlaceThatANewLevelOpensAsksToBeBuilt) {
  open({kCity.name});
  Node& hammer = module().getMainPanel()->getPanelRoot().find("map/buildingPanel9_3/closeImg");
  EXPECT_FALSE(hammer.isVisible());
  receive(280016, R"({"buildingShortInfos": [{"buildingType": 1, "index": 1, "level": 22}]})");
  EXPECT_TRUE(hammer.isVisible());
}

}  // namespace
