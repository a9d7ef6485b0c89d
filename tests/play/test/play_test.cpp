// What a scenario tells when a step doesn't hold, shown on a small screen of the test's own.
#include "play/play.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "component/screen/screen_of.h"
#include "component/state_test.h"
#include "framework/timer_manager.h"
#include "platform/scene/action.h"
#include "platform/scene/button.h"

namespace {

constexpr ModuleName<> ShopModule{"ShopModule"};

class ShopPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TestShopPanel";
  explicit ShopPanel(const PanelPlace& place) : BasicPanel(place) { setTitle("商店"); }

 private:
  struct Row {
    Node& root;
    Text& name = root.find("nameTxt");
    Button& buy = root.find("buyBtn");
  };

  void onShowHandler() override { fillRows(list_, std::vector<std::string>{"木材", "铁矿"}, &ShopPanel::drawRow); }
  void drawRow(Row& row, const std::string& name, int) {
    row.name.setText(name);
    onTap(row.buy, &ShopPanel::buy, name);
  }
  void buy(const std::string& name) { GameUi::current().showSysMessage("已购买" + name); }

  ListView& list_ = find("list");
};

using ShopScreen = ScreenOf<ModuleShowType::LEFT, ShopPanel>;

class PlayTest : public StateTest {
 protected:
  PlayTest() : StateTest(GameStates::Scene, {160, 240}) {  // small pictures are saved sooner
    setenv("PLAY_SHOTS", testing::TempDir().c_str(), 1);
  }
  void registerModules(ModuleRegistry& modules) override { modules.add<ShopScreen>(ShopModule); }
  static std::string play(const std::string& lines) { return Play().runSteps(lines); }
};

TEST_F(PlayTest, aScenarioWhoseStepsHoldSaysNothing) {
  EXPECT_EQ(play(R"(
# a comment
open ShopModule
expect shown TestShopPanel
expect text TestShopPanel list[0]/nameTxt 木材
tap TestShopPanel list[1]/buyBtn
expect message 已购买铁矿
press TestShopPanel list[0]/buyBtn
expect message ~木材
tap TestShopPanel closeBtn
expect hidden TestShopPanel
)"),
            "");
}

TEST_F(PlayTest, aFailureTellsItsStepAndWhatWasFound) {
  const struct {
    const char* steps;
    const char* failure;  // a regular expression on a part of what is said
  } cases[] = {
      {"\nexpect text TestShopPanel list[0]/nameTxt 商店",
       "steps:2: expect text TestShopPanel list\\[0\\]/nameTxt 商店\n  expected: 商店\n  found:    木材\n  picture: "
       "+steps-2.png"},
      {"expect shown BagPanel", "expected: BagPanel shown\n  found: +TestShopPanel"},
      {"expect hidden TestShopPanel", "it is shown"},
      {"expect hidden TestShopPanle", "no panel has this name"},
      {"tap TestShopPanel list/x", "expected: x in list\n"},
      {"tap TestShopPanel list[7]/buyBtn", "2 rows"},
      {"expect message 收藏成功", "expected: 收藏成功\n  found: +nothing"},
      {"expect sent 280001 {\"type\": 1}", "expected: 280001 .*\n  found: +nothing"},
      {"server answer 280001 {\"typo\": 1}", "\n  .*typo"},
      {"expcet shown BagPanel", "expected: one of: frame, start"},
      {"wait long", "expected: seconds\n  found: +long"},
      {"wait 1 2", "expected: the end of the line\n  found: +2"},
  };
  openModule(ShopModule);
  for (const auto& [steps, failure] : cases) EXPECT_THAT(play(steps), testing::ContainsRegex(failure));
}

TEST_F(PlayTest, aTapWaitsUntilNothingCoversItsWidget) {
  openModule(ShopModule);
  play("wait 1");
  setMask(true);
  EXPECT_THAT(play("tap TestShopPanel closeBtn"), testing::HasSubstr("a tap there goes to"));

  Node& timer = getModule(ShopModule.name)->getRoot();
  timer.run(act::after(1, handler(this, [this] { setMask(false); })));
  EXPECT_EQ(play("tap TestShopPanel closeBtn\nexpect hidden TestShopPanel"), "");
}

TEST_F(PlayTest, aFaultFailsTheStepThatMeetsIt) {
  TimerManager::addOnce(1000, handler(this, [] { reportFault("no layout BagPanel"); }));
  EXPECT_THAT(play("wait 0.5\nwait 1"),
              testing::StartsWith("steps:2: wait 1\n  expected: no fault\n  found:    no layout"));
}

}  // namespace
