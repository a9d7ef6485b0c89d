// The screens of the advisers.
#include "component/screen/tap.h"
#include "component/widget/gear/ui_adviser_info.h"
#include "component/widget/trade/ui_pay_panel.h"
#include "game/modules/gear.h"
#include "modules/gear/consigliere/advance_panel.h"
#include "modules/gear/consigliere/advanced_panel.h"
#include "modules/gear/consigliere/choose_panel.h"
#include "modules/gear/consigliere/consigliere_foreign_panel.h"
#include "modules/gear/consigliere/consigliere_list_panel.h"
#include "modules/gear/consigliere/consigliere_module.h"
#include "modules/gear/consigliere/consigliere_recruits_panel.h"
#include "modules/gear/consigliere/consigliere_resolve_panel.h"
#include "modules/gear/consigliere/consigliere_reward_panel.h"
#include "modules/module_test.h"
#include "platform/core/audio_out.h"

namespace {

class AdviserScreensTest : public ModuleTest {
 protected:
  AdviserScreensTest()
      : ModuleTest([](ModuleRegistry& modules) { modules.add<ConsigliereModule>(Modules::ConsigliereModule); }) {}
  // Opens the house with one adviser for each record; their ids count from 1.
  void openWith(const std::vector<AdviserInfo>& advisers) {
    int64_t id = 0;
    for (const AdviserInfo& one : advisers) {
      world_.player.holdings.addRecord(GamePowerConfig::Counsellor,
                                       {{"id", ++id}, {"typeId", one.typeId}, {"lv", one.lv}, {"pos", one.pos}});
    }
    world_.player.add(PlayerPowerDefine::POWER_level, 60);
    open({Modules::ConsigliereModule.name});
  }
  ConsigliereModule& module() {
    return static_cast<ConsigliereModule&>(*state_.getModule(Modules::ConsigliereModule.name));
  }
  template <class P>
  P& panel() {
    return module().getPanel<P>();
  }
  template <class P>
  void tap(const char* path) {
    Taps::press(panel<P>().getPanelRoot().find(path));
    passTime(0.5);
  }
  static std::string text(Node& root, const char* path) {
    Node& widget = root.find(path);
    auto* button = dynamic_cast<Button*>(&widget);
    return button ? button->text() : static_cast<Text&>(widget).text();
  }
};

TEST_F(AdviserScreensTest, whoHasNobodyRecruitsFirst) {
  openWith({});
  EXPECT_TRUE(panel<ConsigliereRecruitsPanel>().isVisible());
  panel<ConsiglierePanel>().selectTab(ConsigliereForeignPanel::NAME);
  tap<ConsigliereForeignPanel>("grid/post1");  // without advisers the post leads back to recruiting
  EXPECT_TRUE(panel<ConsigliereRecruitsPanel>().isVisible());
}

TEST_F(AdviserScreensTest, whoIsCalledComesWhateverTabIsLookedAtMeanwhile) {
  struct : AudioOut {
    int playEffect(const std::string& path) override { return fanfares += path.find("yx_dianbing") != path.npos; }
    int fanfares = 0;
  } audio;
  openWith({{.typeId = 429}});
  AudioOut::setCurrent(&audio);
  auto call = [this] {
    panel<ConsiglierePanel>().selectTab(ConsigliereRecruitsPanel::NAME);
    panel<ConsigliereRecruitsPanel>().onRecruitingResp({.type = Recruit::GOLD, .getids = {517}});
    panel<ConsiglierePanel>().selectTab(ConsigliereForeignPanel::NAME);
  };
  call();
  passTime(4);
  EXPECT_TRUE(panel<ConsigliereRewardPanel>().isVisible());
  panel<ConsigliereRewardPanel>().hideAtOnce();
  call();
  panel<ConsiglierePanel>().selectTab(ConsigliereRecruitsPanel::NAME);
  passTime(4);
  EXPECT_TRUE(panel<ConsigliereRewardPanel>().isVisible());
  EXPECT_EQ(audio.fanfares, 2);
  AudioOut::setCurrent(nullptr);
}

TEST_F(AdviserScreensTest, aPanelThatWasAskedForLiesOverATab) {
  openWith({{.typeId = 429}});
  auto openAt = [&](std::string_view panel) {
    state_.closeModule({Modules::ConsigliereModule});
    state_.openModule({Modules::ConsigliereModule, {std::string(panel)}});
    passTime(1);
  };
  openAt(AdvancePanel::NAME);
  EXPECT_TRUE(panel<AdvancePanel>().isVisible() && panel<ConsigliereForeignPanel>().isVisible());
  openAt(ConsigliereRecruitsPanel::NAME);
  EXPECT_FALSE(panel<AdvancePanel>().isVisible() || panel<ConsigliereForeignPanel>().isVisible());
  EXPECT_TRUE(panel<ConsigliereRecruitsPanel>().isVisible());
}

TEST_F(AdviserScreensTest, aPostOffersWhoCanTakeIt) {
  openWith({{.typeId = 429}, {.typeId = 517}, {.typeId = 205, .pos = 9}});
  Node& grid = panel<ConsigliereForeignPanel>().getPanelRoot().find("grid");
  EXPECT_TRUE(panel<ConsigliereForeignPanel>().isVisible());
  tap<ConsigliereForeignPanel>("grid/post9");
  ListView& list = grid.find("pane/list");
  ASSERT_EQ(list.count(), 1);
  EXPECT_EQ(text(*list.item(0), "valueTxt"), "+25%");
  EXPECT_TRUE(grid.find("post9/relieveBtn")->isVisible());
  EXPECT_EQ(text(grid, "post9/infoTxt"), "攻城减伤 +6%");
  receive(THINGS_DELIVERED, R"({"adviserInfos": [{"id": 3, "typeId": 205}]})");
  EXPECT_FALSE(grid.find("post9/relieveBtn")->isVisible());
  EXPECT_EQ(list.count(), 2);
}

TEST_F(AdviserScreensTest, sixAreMergedAtOnce) {
  std::vector<AdviserInfo> all(7, {.typeId = 201});
  all.push_back({.typeId = 301});
  openWith(all);
  panel<ConsiglierePanel>().selectTab(ConsigliereListPanel::NAME);
  tap<ConsigliereListPanel>("bottom/advanceBtn");
  Node& merge = panel<AdvancePanel>().getPanelRoot();
  Node& ready = merge.find("circle/ready");
  EXPECT_FALSE(ready.isVisible());  // the player has no advisers of the lowest quality
  tap<AdvancePanel>("quality2");
  EXPECT_TRUE(ready.isVisible());
  tap<AdvancePanel>("circle/slot3");
  EXPECT_FALSE(ready.isVisible());

  tap<AdvancePanel>("circle/slot3");  // a tap on an empty place asks for an adviser
  ASSERT_TRUE(panel<ChoosePanel>().isVisible());
  ListView& list = panel<ChoosePanel>().getPanelRoot().find("list");
  auto ticked = [&] {
    int count = 0;
    for (int i = 0; i < 7; ++i) {
      CheckBox& box = list.item(i / 3)->find("cell" + std::to_string(i % 3 + 1) + "/box");
      count += box.isSelected();
    }
    return count;
  };
  EXPECT_EQ(ticked(), 5);
  for (int i = 0; i < 7; ++i) {
    Node& cell = list.item(i / 3)->find("cell" + std::to_string(i % 3 + 1));
    CheckBox& box = cell.find("box");
    if (!box.isSelected()) Taps::press(cell);
    passTime(0.2);
  }
  EXPECT_EQ(ticked(), 6);  // the seventh is refused
  tap<ChoosePanel>("confirmBtn");
  EXPECT_TRUE(ready.isVisible());

  // The new adviser is shown before the places are filled again.
  receive(260001, R"({"rs": 0, "newid": 301})");
  receive(THINGS_DELIVERED, R"({"adviserInfos": [{"id": 1}, {"id": 2}, {"id": 3}, {"id": 4}, {"id": 5}, {"id": 6}]})");
  passTime(1.2);
  Node& result = merge.find("result");
  EXPECT_TRUE(result.isVisible());
  Taps::press(result);  // too early: the adviser must be seen first
  EXPECT_TRUE(result.isVisible());
  passTime(1);
  Taps::press(result);
  EXPECT_FALSE(result.isVisible() || ready.isVisible());
}

TEST_F(AdviserScreensTest, aStarCostsWhatIsHeldOrSold) {
  openWith({{.typeId = 401}, {.typeId = 401, .lv = 2}, {.typeId = 201}, {.typeId = 401, .lv = 3, .pos = 1}});
  for (int item : {4012, 4013, 4024, 4025})
    receive(THINGS_DELIVERED, R"({"itemList": [{"typeid": )" + std::to_string(item) + R"(, "num": 0}]})");
  auto& popup = panel<AdvancedPanel>();
  Button& button = popup.getPanelRoot().find("starUpBtn");
  module().show<AdvancedPanel>(Id{1});
  EXPECT_EQ(button.text(), "购买并升星");
  Taps::press(button);
  passTime(0.5);
  EXPECT_TRUE(panel<UIPayPanel>().isVisible());
  EXPECT_EQ(text(panel<UIPayPanel>().getPanelRoot(), "infoTxt"), "材料不足，是否花费1400元宝补齐？");
  receive(THINGS_DELIVERED, R"({"itemList": [{"typeid": 4012, "num": 100}, {"typeid": 4024, "num": 5000}]})");
  EXPECT_EQ(button.text(), "升星");
  EXPECT_TRUE(button.isTouchEnabled());
  receive(THINGS_DELIVERED, R"({"adviserInfos": [{"id": 1, "typeId": 401, "lv": 3}]})");
  passTime(0.5);
  EXPECT_FALSE(popup.isVisible());

  module().show<AdvancedPanel>(Id{2});  // the shop has the book for the last star, too
  EXPECT_EQ(button.text(), "购买并升星");
  EXPECT_TRUE(button.isTouchEnabled());
}

TEST_F(AdviserScreensTest, whatTheyLeaveBehindIsAddedUp) {
  openWith({{.typeId = 401, .lv = 1}, {.typeId = 405, .lv = 2}});
  EXPECT_EQ(ConsigliereTipsPanel::returnsOf({Id{1}, Id{2}}),
            (std::vector<RewardItem>{{401, 4024, 1400}, {401, 4012, 280}, {401, 4013, 4}}));
}

}  // namespace
