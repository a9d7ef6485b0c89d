// The screens of the treasures, by what the model says.
#include "component/screen/tap.h"
#include "game/modules/gear.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "modules/gear/hero_trea_train/hero_trea_advance_panel.h"
#include "modules/gear/hero_trea_train/hero_trea_purify_panel.h"
#include "modules/gear/hero_trea_train/ui_treasure_select.h"
#include "modules/gear/hero_trea_warehouse/hero_trea_pages.h"
#include "modules/module_test.h"

namespace {

constexpr int64_t kSwordId = 501;  // 青釭剑, the treasure that is trained here

class TreasureScreensTest : public ModuleTest {
 protected:
  // Opens the training of the sword, which is worn on the first place. Its slot is at level 3 with 10 of 50 wishes.
  // The arguments are what purifying has given it, and earlier results.
  void openTraining(const char* attributes = "[]", const char* results = "[]") {
    Json sword{{"id", kSwordId}, {"typeid", 101}, {"postId", 1}};
    sword["baseInfo"] = Json::parse(attributes);
    sword["bestInfos"] = Json::parse(results);
    world_.player.holdings.addRecord(GamePowerConfig::HeroTreasure, sword);
    world_.player.holdings.addRecord(Holdings::TreasurePosts, slot(3, 10));
    open({Modules::HeroTreaTrainModule});
  }
  static Json slot(int level, int wish) {
    return {{"postId", 1},
            {"treasurePostLevelInfo", Json::array({{{"postId", 0}, {"level", level}}})},
            {"treasurePostWishInfo", Json::array({{{"postId", 0}, {"wish", wish}}})}};
  }
  static void deliverSlot(int level, int wish) {
    receive(THINGS_DELIVERED, Json{{"postInfos", Json::array({slot(level, wish)})}});
  }

  BasicModule& training() { return screen(Modules::HeroTreaTrainModule); }
  template <class P>
  Node& rootOf() {
    return training().getPanel<P>().getPanelRoot();
  }
  template <class P>
  void tap(const char* path) {
    Taps::press(rootOf<P>().find(path));
  }

  HeroTreasureProxy& treasures_ = proxy<HeroTreasureProxy>();
  HeroProxy& heroes_ = proxy<HeroProxy>();
};

TEST_F(TreasureScreensTest, theBarCountsWhatTheAttemptsBrought) {
  openTraining();
  Node& panel = rootOf<HeroTreaAdvancePanel>();
  EXPECT_EQ(textOf(panel, "wishBar/num"), "10/50");
  tap<HeroTreaAdvancePanel>("autoAdvanceBtn");
  EXPECT_TRUE(heroes_.isRequesting());

  receive(HeroProxy::ADVANCE_TREASURE, R"({"rs": 0, "time": 3})");
  deliverSlot(4, 0);
  std::string lastOfOldLevel;
  for (int frame = 0; frame < 250; ++frame) {
    const std::string wishes = textOf(panel, "wishBar/num");
    if (wishes.ends_with("/50")) lastOfOldLevel = wishes;
    passTime(0.02);
  }
  EXPECT_EQ(lastOfOldLevel, "25/50");
  EXPECT_EQ(textOf(panel, "wishBar/num"), "0/60");

  // At the highest level there is nothing further to pay for.
  deliverSlot(10, 0);
  EXPECT_FALSE(panel.find("materials")->isVisible());
  EXPECT_FALSE(panel.find("fullImg")->isVisible()) << "it is hidden until the show has ended";
  passTime(4);
  EXPECT_TRUE(panel.find("fullImg")->isVisible());
  EXPECT_EQ(textOf(panel, "wishBar/num"), "");
  EXPECT_EQ(textOf(panel, "infoTxt"), "提升当前洗练属性100%");
}

TEST_F(TreasureScreensTest, theBarCountsAsFastOnASlowPhone) {
  openTraining();
  tap<HeroTreaAdvancePanel>("autoAdvanceBtn");
  receive(HeroProxy::ADVANCE_TREASURE, R"({"rs": 0, "time": 3})");
  deliverSlot(4, 0);

  constexpr double slowFrame = 0.25;
  passTime(6 * slowFrame, slowFrame);
  EXPECT_EQ(textOf(rootOf<HeroTreaAdvancePanel>(), "wishBar/num"), "25/50");
}

TEST_F(TreasureScreensTest, anyAnswerFreesTheButtons) {
  openTraining();
  for (const char* answer : {R"({"rs": -2})", R"({"rs": -3, "time": 1})"}) {
    tap<HeroTreaAdvancePanel>("advanceOnceBtn");
    EXPECT_TRUE(heroes_.isRequesting()) << answer;
    receive(HeroProxy::ADVANCE_TREASURE, answer);
    passTime(1);
  }

  deliverSlot(3, 15);
  EXPECT_EQ(textOf(rootOf<HeroTreaAdvancePanel>(), "wishBar/num"), "15/50");
  tap<HeroTreaAdvancePanel>("advanceOnceBtn");
  EXPECT_FALSE(heroes_.isRequesting()) << "the wish still glows";

  passTime(1.5);
  tap<HeroTreaAdvancePanel>("advanceOnceBtn");
  EXPECT_TRUE(heroes_.isRequesting());
}

// The link was renewed while the screen was open.
TEST_F(TreasureScreensTest, aNewSnapshotIsShownAtOnce) {
  openTraining();
  deliverSlot(4, 0);  // the show of the new level is about to begin
  *world_.player.holdings.change(Holdings::TreasurePosts, 1) = slot(4, 20);
  logInAgain(world_.player.snapshot());
  EXPECT_EQ(textOf(rootOf<HeroTreaAdvancePanel>(), "wishBar/num"), "20/60");

  passTime(2);
  tap<HeroTreaAdvancePanel>("advanceOnceBtn");
  EXPECT_TRUE(heroes_.isRequesting());
}

TEST_F(TreasureScreensTest, purifyingCostsByTheBestAttribute) {
  openTraining(R"([{"typeid": 1, "level": 3}, {"typeid": 2, "level": 7}, {"typeid": 3, "level": 5}])");
  training().getMainPanel()->selectTab(HeroTreaPurifyPanel::NAME);
  Node& panel = rootOf<HeroTreaPurifyPanel>();
  EXPECT_TRUE(panel.find("high4/lock")->isVisible());
  EXPECT_EQ(textOf(panel, "normalPrice/numTxt"), "9");
  EXPECT_EQ(textOf(panel, "luxuryPrice/numTxt"), "20");
  EXPECT_EQ(textOf(panel, "high2/body/valueTxt"), "+7%");
  EXPECT_EQ(textOf(panel, "high2/body/extraTxt"), "+2.1%（进阶）");

  tap<HeroTreaPurifyPanel>("normalPurifyBtn");
  EXPECT_FALSE(treasures_.purify(kSwordId, false)) << "the first request has no answer yet";

  receive(HeroTreasureProxy::PURIFY, R"({"rs": 0})");
  receive(THINGS_DELIVERED, R"({"treasureInfos": [{"id": 501, "typeid": 101, "postId": 1, "baseInfo": [
    {"typeid": 1, "level": 3}, {"typeid": 2, "level": 10}, {"typeid": 4, "level": 5}]}]})");
  EXPECT_EQ(textOf(panel, "high2/body/levelTxt"), "7级") << "the old level stays until the lights have covered it";

  tap<HeroTreaPurifyPanel>("normalPurifyBtn");
  passTime(0.6);
  EXPECT_EQ(textOf(panel, "high2/body/levelTxt"), "满级");
  EXPECT_EQ(textOf(panel, "high3/body/nameTxt"), "轻灵");
  EXPECT_EQ(textOf(panel, "normalPrice/numTxt"), "11");
  EXPECT_TRUE(treasures_.purify(kSwordId, false)) << "the second tap came too early to send anything";

  receive(THINGS_DELIVERED, R"({"treasureInfos": [{"id": 501, "typeid": 101, "postId": 0}]})");
  passTime(0.5);
  EXPECT_FALSE(training().isOpen()) << "nobody wears the treasure any more";
}

TEST_F(TreasureScreensTest, aMarkedResultCountsOnlyForTheListsOwnButton) {
  openTraining("[]", R"([{"typeid": 1, "number": 4}, {"typeid": 7, "number": 9}])");
  training().getMainPanel()->selectTab(HeroTreaPurifyPanel::NAME);
  auto openResults = [this]() -> ListView& {
    tap<HeroTreaPurifyPanel>("restoreBtn");
    passTime(0.5);
    return rootOf<UITreasureSelect>().find("list");
  };
  auto closeWithButton = [this] {
    training().getPanel<UITreasureSelect>().onClosePanelHandler();
    passTime(0.5);
  };

  ListView& list = openResults();
  EXPECT_EQ(textOf(*list.item(0), "nameTxt"), "崩山") << "the latest result comes first";
  EXPECT_EQ(textOf(*list.item(0), "propertyTxt"), "爆裂  +40%");

  closeWithButton();
  EXPECT_TRUE(treasures_.restore(kSwordId, 4)) << "nothing was chosen, so nothing was asked for";
  receive(HeroTreasureProxy::RESTORE, R"({"rs": 0})");

  auto markBothInTurn = [&] {
    openResults();
    for (int row : {0, 1}) {
      Taps::press(*list.item(row));
      passTime(0.1);
    }
  };
  markBothInTurn();
  EXPECT_FALSE(list.item(0)->find("mark")->isVisible());
  EXPECT_TRUE(list.item(1)->find("mark")->isVisible());

  Taps::press(rootOf<UITreasureSelect>().parent()->find("dim"));  // a touch beside the popup
  passTime(0.5);
  EXPECT_FALSE(training().isShown<UITreasureSelect>());
  EXPECT_FALSE(treasures_.isRequesting());

  markBothInTurn();
  closeWithButton();
  EXPECT_TRUE(treasures_.isRequesting());
}

TEST_F(TreasureScreensTest, theWarehouseShowsWhatIsWornFirst) {
  constexpr int oldBlade = 105, tawnyHorse = 204, twinSwords = 104, crescentBlade = 106, redHare = 201;
  int64_t id = 600;
  for (int kind : {oldBlade, tawnyHorse, twinSwords, crescentBlade, redHare}) {
    ++id;
    world_.player.holdings.addRecord(GamePowerConfig::HeroTreasure,
                                     {{"id", id}, {"typeid", kind}, {"postId", kind == redHare ? 1 : 0}});
  }
  open({Modules::HeroTreaWarehouseModule});
  BasicModule& warehouse = screen(Modules::HeroTreaWarehouseModule);
  ListView& list = warehouse.getPanel<HeroTreaAllItemPanel>().getPanelRoot().find("list");
  auto shownNames = [&] {
    std::vector<std::string> names;
    for (int row = 0; row < list.count(); ++row) {
      for (const char* place : {"cell1", "cell2"}) {
        Node& cell = list.item(row)->find(place);
        if (cell.isVisible()) names.push_back(textOf(cell, "nameTxt"));
      }
    }
    return names;
  };

  EXPECT_EQ(shownNames(), (std::vector<std::string>{"赤兔马", "偃月刀", "雌雄剑", "爪黄马", "古锭刀"}));

  receive(THINGS_DELIVERED, R"({"treasureInfos": [{"id": 605, "typeid": 201, "postId": 0}]})");
  EXPECT_EQ(shownNames(), (std::vector<std::string>{"偃月刀", "赤兔马", "雌雄剑", "爪黄马", "古锭刀"}));
}

}  // namespace
