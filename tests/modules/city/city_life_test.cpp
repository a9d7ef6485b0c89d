// What moves in the home city, and what must not lie over it.
#include "component/screen/tap.h"
#include "component/widget/tip_popup.h"
#include "game/modules/city.h"
#include "game/recording_phone.h"
#include "modules/city/main_scene/main_scene_module.h"
#include "modules/city/main_scene/main_scene_panel.h"
#include "modules/city/toolbar/toolbar_module.h"
#include "modules/module_test.h"
#include "platform/scene/effect.h"

namespace {

class CityLifeTest : public ModuleTest {
 protected:
  CityLifeTest()
      : ModuleTest([](ModuleRegistry& modules) {
          modules.add<MainSceneModule>(Modules::MainSceneModule);
          modules.add<ToolbarModule>(Modules::ToolbarModule);
        }) {}
  void open() { ModuleTest::open({Modules::ToolbarModule.name, Modules::MainSceneModule.name}); }
  Node& city() { return state_.getModule(Modules::MainSceneModule.name)->getPanel("MainScenePanel")->getPanelRoot(); }
  template <class F>
  static void forEach(Node& node, const F& call) {
    call(node);
    for (auto& child : node.children()) forEach(*child, call);
  }
  bool isPlaying(std::string_view effect) {
    bool found = false;
    forEach(city(), [&](Node& node) {
      auto* played = dynamic_cast<Effect*>(&node);
      found |= played && played->effectName() == effect && played->isVisible();
    });
    return found;
  }
};

TEST_F(CityLifeTest, rainAndSunFollowEachOtherWhetherSeenOrNot) {
  open();
  EXPECT_FALSE(isPlaying("rgb-zc-yu"));
  passTime(22);
  EXPECT_TRUE(isPlaying("rgb-zc-yu"));
  BasicModule& module = *state_.getModule(Modules::MainSceneModule.name);
  module.setHidden(Hidden::COVERED, true);
  Clock::step(130);
  module.setHidden(Hidden::COVERED, false);
  EXPECT_TRUE(isPlaying("rgb-zc-guang"));
  EXPECT_FALSE(isPlaying("rgb-zc-yu"));
}

TEST_F(CityLifeTest, nothingPlaysBehindAnotherScreen) {
  open();
  BasicModule& module = *state_.getModule(Modules::MainSceneModule.name);
  module.setHidden(Hidden::COVERED, true);
  module.refresh();  // a new login draws the city anew
  passTime(22);
  EXPECT_FALSE(isPlaying("rgb-zc-yu"));
}

TEST_F(CityLifeTest, weakPhonesHaveTheirCityWithoutWeather) {
  RecordingPhone phone{Phone::ANDROID};
  open();
  passTime(25);
  EXPECT_FALSE(isPlaying("rgb-zc-yu") || isPlaying("rgb-zc-yun"));
}

TEST_F(CityLifeTest, theOnlyFieldBesideTheMintYieldsAgainAndAgain) {
  open();
  Node& ground = city().add<Node>();
  CityAmbience ambience(ground, city());
  Node& yield = *ground.children().front();
  const std::vector<CityAmbience::Field> built{{1, BuildingTypeConfig::MINT, {}}, {9, 3, {}}};
  for (int time = 0; time < 3; ++time) {
    ambience.updateHarvest(built);
    EXPECT_TRUE(yield.isVisible()) << time;
    passTime(5);
    EXPECT_FALSE(yield.isVisible());
  }
}

TEST_F(CityLifeTest, showsTheSoldiersThatThePlayerHas) {
  open();
  auto counts = [this] {
    std::vector<std::string> all;
    forEach(city(), [&](Node& node) {
      if (node.name() == "numTxt" && node.parent()->name() == "textBg" && node.parent()->parent()->isVisible())
        all.push_back(static_cast<Text&>(node).text());
    });
    std::ranges::sort(all);
    return all;
  };
  EXPECT_EQ(counts(), (std::vector<std::string>{"1200", "1500", "1800", "2600", "900"}));
  receive(THINGS_DELIVERED, R"({"soldierList": [{"typeid": 101, "num": 0}, {"typeid": 102, "num": 7}]})");
  passTime(0.1);
  EXPECT_EQ(counts(), (std::vector<std::string>{"1200", "1500", "1800", "7"}));
  receive(LOGIN_SNAPSHOT, world_.player.snapshot().dump());  // the link was renewed
  EXPECT_EQ(counts(), (std::vector<std::string>{"1200", "1500", "1800", "2600", "900"}));
  receive(THINGS_DELIVERED, R"({"soldierList": [{"typeid": 101, "num": 0}]})");

  forEach(city(), [](Node& node) {
    if (node.name() == "numTxt" && static_cast<Text&>(node).text() == "1800")
      Taps::press(node.parent()->parent()->find("image"));
  });
  EXPECT_TRUE(TipPopup::isOpen("UISoldierInfo"));
}

// At rest on the smallest screen: whoever wants to enter a building needn't move the city first.
TEST_F(CityLifeTest, noSideButtonCoversABuilding) {
  open();
  auto& panel = state_.getModule(Modules::MainSceneModule.name)->getPanel<MainScenePanel>();
  Node& hud = state_.getModule(Modules::ToolbarModule.name)->getPanel("ToolbarPanel")->getPanelRoot();
  std::vector<std::pair<std::string, Rect>> buttons;
  for (const char* group :
       {"up/funcPanel3", "down/funcPanel2", "down/funcPanel1/ldBtnBg", "down/mainPanel/queueBtnBg"}) {
    forEach(hud.find(group), [&](Node& node) {
      bool seen = true;
      for (Node* on = &node; on; on = on->parent()) seen &= on->isVisible();
      if (seen && Taps::isWired(node)) buttons.emplace_back(node.parent()->name(), node.worldBox());
    });
  }
  EXPECT_GT(buttons.size(), 8u);
  int buildings = 0;
  for (Row row : BuildingConfig::inCity()) {
    std::string name = fmt::format("buildingPanel{}_{}", row.num("type"), row.num("ID"));
    Node* building = panel.exposed(name);
    if (!building) continue;
    ++buildings;
    Rect box = building->worldBox();
    float aside = box.width * 0.1f;  // the pictures leave their edges free
    Rect inner{box.x + aside, box.y + aside, box.width - 2 * aside, box.height - 2 * aside};
    for (const auto& [button, over] : buttons) EXPECT_FALSE(over.overlaps(inner)) << button << " covers " << name;
  }
  EXPECT_GT(buildings, 10);
}

}  // namespace
