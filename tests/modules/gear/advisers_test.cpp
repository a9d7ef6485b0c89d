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

// Advisers, as CounsellorConfig numbers them. The first digit is their quality.
constexpr int kSunQian = 201, kJianYong = 205, kMiZhu = 301;
constexpr int kFaZheng = 401, kXuShu = 405, kKuaiYue = 429, kZhugeLiang = 517;

// Items that a star costs.
constexpr int kArtManual = 4012, kCommandToken = 4013, kBambooSlips = 4024, kStrategyBook = 4025;

class AdviserScreensTest : public ModuleTest {
 protected:
  // Opens the advisers' house of a player who has these. Their ids count from 1.
  void openWithAdvisers(const std::vector<AdviserInfo>& advisers) {
    int64_t id = 0;
    for (const AdviserInfo& adviser : advisers) {
      ++id;
      world_.player.holdings.addRecord(
          GamePowerConfig::Counsellor,
          {{"id", id}, {"typeId", adviser.typeId}, {"lv", adviser.lv}, {"pos", adviser.pos}});
    }
    world_.player.add(PlayerPowerDefine::POWER_level, 60);
    open({Modules::ConsigliereModule});
  }
  static void setItems(const std::vector<std::pair<int, int>>& typesAndCounts) {
    Json items = Json::array();
    for (auto [type, count] : typesAndCounts) items.push_back({{"typeid", type}, {"num", count}});
    receive(THINGS_DELIVERED, Json{{"itemList", items}});
  }

  ConsigliereModule& house() { return static_cast<ConsigliereModule&>(screen(Modules::ConsigliereModule)); }
  template <class P>
  P& panel() {
    return house().getPanel<P>();
  }
  void selectTab(std::string_view name) { panel<ConsiglierePanel>().selectTab(name); }
  template <class P>
  void tap(const char* path) {
    Taps::press(panel<P>().getPanelRoot().find(path));
    passTime(0.5);
  }
};

TEST_F(AdviserScreensTest, aPlayerWithoutAdvisersIsLedToRecruiting) {
  openWithAdvisers({});
  EXPECT_TRUE(panel<ConsigliereRecruitsPanel>().isVisible());

  selectTab(ConsigliereForeignPanel::NAME);
  tap<ConsigliereForeignPanel>("grid/post1");
  EXPECT_TRUE(panel<ConsigliereRecruitsPanel>().isVisible());
}

TEST_F(AdviserScreensTest, aRecruitAppearsWhateverTabIsLookedAtMeanwhile) {
  struct : AudioOut {
    int playEffect(const std::string& path) override {
      const bool isFanfare = path.find("yx_dianbing") != path.npos;
      if (isFanfare) ++fanfares;
      return fanfares;
    }
    int fanfares = 0;
  } audio;
  openWithAdvisers({{.typeId = kKuaiYue}});
  AudioOut::setCurrent(&audio);
  auto recruitAndTurnAway = [this] {
    selectTab(ConsigliereRecruitsPanel::NAME);
    panel<ConsigliereRecruitsPanel>().onRecruitingResp({.type = Recruit::GOLD, .getids = {kZhugeLiang}});
    selectTab(ConsigliereForeignPanel::NAME);
  };

  recruitAndTurnAway();
  passTime(4);
  EXPECT_TRUE(panel<ConsigliereRewardPanel>().isVisible());
  panel<ConsigliereRewardPanel>().hideAtOnce();

  recruitAndTurnAway();
  selectTab(ConsigliereRecruitsPanel::NAME);
  passTime(4);
  EXPECT_TRUE(panel<ConsigliereRewardPanel>().isVisible());

  EXPECT_EQ(audio.fanfares, 2);
  AudioOut::setCurrent(nullptr);
}

TEST_F(AdviserScreensTest, aPanelThatWasAskedForLiesOverATab) {
  openWithAdvisers({{.typeId = kKuaiYue}});
  auto openHouseAt = [&](std::string_view panelName) {
    state_.closeModule(Modules::ConsigliereModule);
    state_.openModule({Modules::ConsigliereModule, {std::string(panelName)}});
    passTime(1);
  };

  openHouseAt(AdvancePanel::NAME);
  EXPECT_TRUE(panel<AdvancePanel>().isVisible() && panel<ConsigliereForeignPanel>().isVisible());

  openHouseAt(ConsigliereRecruitsPanel::NAME);
  EXPECT_FALSE(panel<AdvancePanel>().isVisible() || panel<ConsigliereForeignPanel>().isVisible());
  EXPECT_TRUE(panel<ConsigliereRecruitsPanel>().isVisible());
}

TEST_F(AdviserScreensTest, aPostOffersTheAdvisersWhoCanTakeIt) {
  openWithAdvisers({{.typeId = kKuaiYue}, {.typeId = kZhugeLiang}, {.typeId = kJianYong, .pos = 9}});
  EXPECT_TRUE(panel<ConsigliereForeignPanel>().isVisible());
  Node& grid = panel<ConsigliereForeignPanel>().getPanelRoot().find("grid");
  ListView& candidates = grid.find("pane/list");

  tap<ConsigliereForeignPanel>("grid/post9");
  ASSERT_EQ(candidates.count(), 1);
  EXPECT_EQ(textOf(*candidates.item(0), "valueTxt"), "+25%");
  EXPECT_TRUE(grid.find("post9/relieveBtn")->isVisible());
  EXPECT_EQ(textOf(grid, "post9/infoTxt"), "攻城减伤 +6%");

  receive(THINGS_DELIVERED, R"({"adviserInfos": [{"id": 3, "typeId": 205}]})");
  EXPECT_FALSE(grid.find("post9/relieveBtn")->isVisible());
  EXPECT_EQ(candidates.count(), 2);
}

TEST_F(AdviserScreensTest, sixAdvisersAreMergedIntoABetterOne) {
  std::vector<AdviserInfo> advisers(7, {.typeId = kSunQian});
  advisers.push_back({.typeId = kMiZhu});
  openWithAdvisers(advisers);
  selectTab(ConsigliereListPanel::NAME);
  tap<ConsigliereListPanel>("bottom/advanceBtn");
  Node& merge = panel<AdvancePanel>().getPanelRoot();
  Node& ready = merge.find("circle/ready");
  EXPECT_FALSE(ready.isVisible()) << "the player has no advisers of the lowest quality";

  tap<AdvancePanel>("quality2");
  EXPECT_TRUE(ready.isVisible());
  tap<AdvancePanel>("circle/slot3");
  EXPECT_FALSE(ready.isVisible());

  tap<AdvancePanel>("circle/slot3");  // a tap on an empty place asks for an adviser
  ASSERT_TRUE(panel<ChoosePanel>().isVisible());
  ListView& list = panel<ChoosePanel>().getPanelRoot().find("list");
  constexpr int candidates = 7, cellsInRow = 3;
  auto cell = [&](int index) -> Node& {
    return list.item(index / cellsInRow)->find("cell" + std::to_string(index % cellsInRow + 1));
  };
  auto isTicked = [&](int index) { return cell(index).find<CheckBox>("box").isSelected(); };
  auto countTicked = [&] {
    int ticked = 0;
    for (int i = 0; i < candidates; ++i) ticked += isTicked(i);
    return ticked;
  };
  EXPECT_EQ(countTicked(), 5);

  for (int i = 0; i < candidates; ++i) {
    if (!isTicked(i)) Taps::press(cell(i));
    passTime(0.2);
  }
  EXPECT_EQ(countTicked(), 6) << "the seventh is refused";
  tap<ChoosePanel>("confirmBtn");
  EXPECT_TRUE(ready.isVisible());

  // The new adviser is shown before the places are filled again.
  receive(ConsigliereProxy::ADVANCE, R"({"rs": 0, "newid": 301})");
  receive(THINGS_DELIVERED, R"({"adviserInfos": [{"id": 1}, {"id": 2}, {"id": 3}, {"id": 4}, {"id": 5}, {"id": 6}]})");
  passTime(1.2);
  Node& newAdviser = merge.find("result");
  EXPECT_TRUE(newAdviser.isVisible());
  Taps::press(newAdviser);
  EXPECT_TRUE(newAdviser.isVisible()) << "he must be seen first";

  passTime(1);
  Taps::press(newAdviser);
  EXPECT_FALSE(newAdviser.isVisible() || ready.isVisible());
}

TEST_F(AdviserScreensTest, aStarCostsWhatIsHeldOrSold) {
  openWithAdvisers({{.typeId = kFaZheng},
                    {.typeId = kFaZheng, .lv = 2},
                    {.typeId = kSunQian},
                    {.typeId = kFaZheng, .lv = 3, .pos = 1}});
  for (int item : {kArtManual, kCommandToken, kBambooSlips, kStrategyBook}) setItems({{item, 0}});
  auto& popup = panel<AdvancedPanel>();
  Button& button = popup.getPanelRoot().find("starUpBtn");

  house().show<AdvancedPanel>(Id{1});
  EXPECT_EQ(button.text(), "购买并升星");
  Taps::press(button);
  passTime(0.5);
  EXPECT_TRUE(panel<UIPayPanel>().isVisible());
  EXPECT_EQ(textOf(panel<UIPayPanel>().getPanelRoot(), "infoTxt"), "材料不足，是否花费1400元宝补齐？");

  setItems({{kArtManual, 100}, {kBambooSlips, 5000}});
  EXPECT_EQ(button.text(), "升星");
  EXPECT_TRUE(button.isTouchEnabled());

  receive(THINGS_DELIVERED, R"({"adviserInfos": [{"id": 1, "typeId": 401, "lv": 3}]})");
  passTime(0.5);
  EXPECT_FALSE(popup.isVisible());

  house().show<AdvancedPanel>(Id{2});
  EXPECT_EQ(button.text(), "购买并升星") << "the shop has the book for the last star, too";
  EXPECT_TRUE(button.isTouchEnabled());
}

TEST_F(AdviserScreensTest, whatDismissedAdvisersLeaveBehindIsAddedUp) {
  openWithAdvisers({{.typeId = kFaZheng, .lv = 1}, {.typeId = kXuShu, .lv = 2}});
  constexpr int item = GamePowerConfig::Item;
  EXPECT_EQ(ConsigliereTipsPanel::returnsOf({Id{1}, Id{2}}),
            (std::vector<RewardItem>{{item, kBambooSlips, 1400}, {item, kArtManual, 280}, {item, kCommandToken, 4}}));
}

}  // namespace
