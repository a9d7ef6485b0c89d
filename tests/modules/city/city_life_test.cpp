// What moves in the home city, and what must not lie over it.
#include "component/screen/tap.h"
#include "component/widget/tip_popup.h"
#include "game/modules/city.h"
#include "game/recording_phone.h"
#include "modules/city/main_scene/main_scene_panel.h"
#include "modules/module_test.h"
#include "platform/scene/effect.h"

namespace {

constexpr auto kRain = "rgb-zc-yu", kSun = "rgb-zc-guang", kClouds = "rgb-zc-yun";

class CityLifeTest : public ModuleTest {
 protected:
  void openCity() { open({Modules::ToolbarModule, Modules::MainSceneModule}); }
  BasicModule& cityModule() { return screen(Modules::MainSceneModule); }
  Node& city() { return cityModule().getPanel("MainScenePanel")->getPanelRoot(); }

  bool isPlaying(std::string_view effect) {
    bool isFound = false;
    forEachNode(city(), [&](Node& node) {
      auto* played = dynamic_cast<Effect*>(&node);
      isFound |= played && played->effectName() == effect && played->isVisible() && !played->isPaused();
    });
    return isFound;
  }
};

TEST_F(CityLifeTest, rainAndSunFollowEachOtherWhetherSeenOrNot) {
  openCity();
  EXPECT_FALSE(isPlaying(kRain));
  passTime(22);
  EXPECT_TRUE(isPlaying(kRain));

  cityModule().setHidden(Hidden::COVERED, true);
  Clock::step(130);
  cityModule().setHidden(Hidden::COVERED, false);
  EXPECT_TRUE(isPlaying(kSun));
  EXPECT_FALSE(isPlaying(kRain));
}

TEST_F(CityLifeTest, noEffectPlaysBehindAnotherScreen) {
  openCity();
  cityModule().setHidden(Hidden::COVERED, true);
  cityModule().refresh();  // a new login draws the city anew
  passTime(22);
  EXPECT_FALSE(isPlaying(kRain) || isPlaying(kClouds));

  cityModule().setHidden(Hidden::COVERED, false);
  EXPECT_TRUE(isPlaying(kRain));
  cityModule().setHidden(Hidden::COVERED, true);
  EXPECT_FALSE(isPlaying(kRain));
}

TEST_F(CityLifeTest, weakPhonesHaveTheirCityWithoutWeather) {
  RecordingPhone phone{Phone::ANDROID};
  openCity();
  passTime(25);
  EXPECT_FALSE(isPlaying(kRain) || isPlaying(kClouds));
}

TEST_F(CityLifeTest, theOnlyFieldBesideTheMintYieldsAgainAndAgain) {
  openCity();
  Node& ground = city().add<Node>();
  CityAmbience ambience(ground, city());
  Node& yield = *ground.children().front();
  constexpr int ironMine = 3;
  const std::vector<CityAmbience::Field> built{{1, BuildingTypeConfig::MINT, {}}, {9, ironMine, {}}};
  for (int time = 0; time < 3; ++time) {
    ambience.updateHarvest(built);
    EXPECT_TRUE(yield.isVisible()) << time;
    passTime(5);
    EXPECT_FALSE(yield.isVisible());
  }
}

TEST_F(CityLifeTest, theSoldiersThatThePlayerHasStandInTheCity) {
  openCity();
  auto shownCounts = [this] {
    std::vector<std::string> counts;
    forEachNode(city(), [&](Node& node) {
      if (node.name() != "numTxt" || node.parent()->name() != "textBg") return;
      const Node& figure = *node.parent()->parent();
      if (figure.isVisible()) counts.push_back(node.as<Text>().text());
    });
    std::ranges::sort(counts);
    return counts;
  };

  EXPECT_EQ(shownCounts(), (std::vector<std::string>{"1200", "1500", "1800", "2600", "900"}));

  receive(THINGS_DELIVERED, R"({"soldierList": [{"typeid": 101, "num": 0}, {"typeid": 102, "num": 7}]})");
  passTime(0.1);
  EXPECT_EQ(shownCounts(), (std::vector<std::string>{"1200", "1500", "1800", "7"}));

  receive(LOGIN_SNAPSHOT, world_.player.snapshot());  // the link was renewed
  EXPECT_EQ(shownCounts(), (std::vector<std::string>{"1200", "1500", "1800", "2600", "900"}));

  receive(THINGS_DELIVERED, R"({"soldierList": [{"typeid": 101, "num": 0}]})");
  forEachNode(city(), [](Node& node) {
    if (node.name() == "numTxt" && node.as<Text>().text() == "1800")
      Taps::press(node.parent()->parent()->find("image"));
  });
  EXPECT_TRUE(TipPopup::isOpen("UISoldierInfo"));
}

// Even on the smallest screen, the player can enter each building without moving the city first.
TEST_F(CityLifeTest, noSideButtonCoversABuilding) {
  openCity();
  struct HudButton {
    std::string name;
    Rect box;
  };
  std::vector<HudButton> buttons;
  Node& hud = screen(Modules::ToolbarModule).getPanel("ToolbarPanel")->getPanelRoot();
  for (const char* group :
       {"up/funcPanel3", "down/funcPanel2", "down/funcPanel1/ldBtnBg", "down/mainPanel/queueBtnBg"}) {
    forEachNode(hud.find(group), [&](Node& node) {
      if (node.isShown() && Taps::isWired(node)) buttons.push_back({node.parent()->name(), node.worldBox()});
    });
  }
  EXPECT_GT(buttons.size(), 8u);

  auto& panel = cityModule().getPanel<MainScenePanel>();
  int buildings = 0;
  for (Row row : BuildingConfig::inCity()) {
    const std::string name = fmt::format("buildingPanel{}_{}", row.num("type"), row.num("ID"));
    const Node* building = panel.exposed(name);
    if (!building) continue;
    ++buildings;

    const Rect box = building->worldBox();
    const float edge = box.width * 0.1f;  // the pictures leave their edges free
    const Rect picture{box.x + edge, box.y + edge, box.width - 2 * edge, box.height - 2 * edge};
    for (const HudButton& button : buttons)
      EXPECT_FALSE(button.box.overlaps(picture)) << button.name << " covers " << name;
  }
  EXPECT_GT(buildings, 10);
}

}  // namespace
