// The screens of the treasures, by what the model says.
#include "component/screen/tap.h"
#include "game/modules/gear.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "modules/gear/hero_trea_train/hero_trea_advance_panel.h"
#include "modules/gear/hero_trea_train/hero_trea_purify_panel.h"
#include "modules/gear/hero_trea_train/ui_treasure_select.h"
#include "modules/gear/hero_trea_warehouse/hero_trea_pages.h"
#include "modules/module_test.h"
#include "modules/subjects.h"

namespace {

class TreasureScreensTest : public ModuleTest {
 protected:
  TreasureScreensTest() : ModuleTest(addGearModules) {}
  // Opens the training of 青釭剑, which is worn on the first place. Its slot is at level 3 with 10 of 50 wishes.
  void openTrain(const char* attributes = "[]", const char* results = "[]") {
    Json sword{{"id", 501}, {"typeid", 101}, {"postId", 1}};
    sword["baseInfo"] = Json::parse(attributes);
    sword["bestInfos"] = Json::parse(results);
    world_.player.holdings.addRecord(GamePowerConfig::HeroTreasure, sword);
    world_.player.holdings.addRecord(Holdings::TreasurePosts, slot(3, 10));
    open({Modules::HeroTreaTrainModule.name});
  }
  static Json slot(int level, int wish) {
    return {{"postId", 1},
            {"treasurePostLevelInfo", Json::array({{{"postId", 0}, {"level", level}}})},
            {"treasurePostWishInfo", Json::array({{{"postId", 0}, {"wish", wish}}})}};
  }
  static void deliverSlot(int level, int wish) {
    receive(THINGS_DELIVERED, Json{{"postInfos", Json::array({slot(level, wish)})}}.dump());
  }
  BasicModule& train() { return *state_.getModule(Modules::HeroTreaTrainModule.name); }
  template <class P>
  Node& root() {
    return train().getPanel<P>().getPanelRoot();
  }
  template <class P>
  void tap(const char* path) {
    Taps::press(root<P>().find(path));
  }
  static std::string text(Node& root, const char* path) {
    Text& text = root.find(path);
    return text.text();
  }
  HeroTreasureProxy& treasures_ = proxy<HeroTreasureProxy>();
  HeroProxy& heroes_ = proxy<HeroProxy>();
};

TEST_F(TreasureScreensTest, theBarCountsWhatTheAttemptsBrought) {
  openTrain();
  Node& panel = root<HeroTreaAdvancePanel>();
  EXPECT_EQ(text(panel, "wishBar/num"), "10/50");
  tap<HeroTreaAdvancePanel>("autoAdvanceBtn");
  EXPECT_TRUE(heroes_.isRequesting());
  receive(300006, R"({"rs": 0, "time": 3})");
  deliverSlot(4, 0);
  std::string last;
  for (int i = 0; i < 250; ++i, passTime(0.02))
    if (std::string now = text(panel, "wishBar/num"); now.ends_with("/50")) last = now;
  EXPECT_EQ(last, "25/50");
  EXPECT_EQ(text(panel, "wishBar/num"), "0/60");

  // At the highest level there is nothing further to pay for.
  deliverSlot(10, 0);
  EXPECT_FALSE(panel.find("materials")->isVisible());
  EXPECT_FALSE(panel.find("fullImg")->isVisible());  // hidden until the show has ended
  passTime(4);
  EXPECT_TRUE(panel.find("fullImg")->isVisible());
  EXPECT_EQ(text(panel, "wishBar/num"), "");
  EXPECT_EQ(text(panel, "infoTxt"), "提升当前洗练属性100%");
}

TEST_F(TreasureScreensTest, theBarCountsAsFastOnASlowPhone) {
  openTrain();
  tap<HeroTreaAdvancePanel>("autoAdvanceBtn");
  receive(300006, R"({"rs": 0, "time": 3})");
  deliverSlot(4, 0);
  for (int picture = 0; picture < 6; ++picture) {
    Clock::step(0.25);
    Director::undrawnFrame(0.25);
  }
  EXPECT_EQ(text(root<HeroTreaAdvancePanel>(), "wishBar/num"), "25/50");
}

TEST_F(TreasureScreensTest, anyAnswerFreesTheButtons) {
  openTrain();
  for (const char* answer : {R"({"rs": -2})", R"({"rs": -3, "time": 1})"}) {
    tap<HeroTreaAdvancePanel>("advanceOnceBtn");
    EXPECT_TRUE(heroes_.isRequesting()) << answer;
    receive(300006, answer);
    passTime(1);
  }
  deliverSlot(3, 15);
  EXPECT_EQ(text(root<HeroTreaAdvancePanel>(), "wishBar/num"), "15/50");
  tap<HeroTreaAdvancePanel>("advanceOnceBtn");  // the wish still glows
  EXPECT_FALSE(heroes_.isRequesting());
  passTime(1.5);
  tap<HeroTreaAdvancePanel>("advanceOnceBtn");
  EXPECT_TRUE(heroes_.isRequesting());
}

// The link was renewed while the screen was open.
TEST_F(TreasureScreensTest, aNewSnapshotIsShownAtOnce) {
  openTrain();
  deliverSlot(4, 0);  // the show of the new level is about to begin
  (*world_.player.holdings.change(Holdings::TreasurePosts, 1)) = slot(4, 20);
  logInAgain(world_.player.snapshot());
  passTime(2);
  EXPECT_EQ(text(root<HeroTreaAdvancePanel>(), "wishBar/num"), "20/60");
  tap<HeroTreaAdvancePanel>("advanceOnceBtn");
  EXPECT_TRUE(heroes_.isRequesting());
}

TEST_F(TreasureScreensTest, purifyingCostsByTheBestAttribute) {
  openTrain(R"([{"typeid": 1, "level": 3}, {"typeid": 2, "level": 7}, {"typeid": 3, "level": 5}])");
  train().getMainPanel()->selectTab(HeroTreaPurifyPanel::NAME);
  Node& panel = root<HeroTreaPurifyPanel>();
  EXPECT_TRUE(panel.find("high4/lock")->isVisible());
  EXPECT_EQ(text(panel, "normalPrice/numTxt"), "9");
  EXPECT_EQ(text(panel, "luxuryPrice/numTxt"), "20");
  EXPECT_EQ(text(panel, "high2/body/valueTxt"), "+7%");
  EXPECT_EQ(text(panel, "high2/body/extraTxt"), "+2.1%（进阶）");

  tap<HeroTreaPurifyPanel>("normalPurifyBtn");
  EXPECT_FALSE(treasures_.purify(501, false));  // the first request has no answer yet
  receive(350001, R"({"rs": 0})");
  receive(THINGS_DELIVERED, R"({"treasureInfos": [{"id": 501, "typeid": 101, "postId": 1, "baseInfo": [
    {"typeid": 1, "level": 3}, {"typeid": 2, "level": 10}, {"typeid": 4, "level": 5}]}]})");
  EXPECT_EQ(text(panel, "high2/body/levelTxt"), "7级");  // the old level stays until the lights have covered it
  tap<HeroTreaPurifyPanel>("normalPurifyBtn");
  passTime(0.6);
  EXPECT_EQ(text(panel, "high2/body/levelTxt"), "满级");
  EXPECT_EQ(text(panel, "high3/body/nameTxt"), "轻灵");
  EXPECT_EQ(text(panel, "normalPrice/numTxt"), "11");
  EXPECT_TRUE(treasures_.purify(501, false));  // the second tap came too early to send anything

  receive(THINGS_DELIVERED, R"({"treasureInfos": [{"id": 501, "typeid": 101, "postId": 0}]})");
  passTime(0.5);
  EXPECT_FALSE(train().isOpen());  // nobody wears the treasure any more
}

TEST_F(TreasureScreensTest, aMarkedResultCountsOnlyForTheListsOwnButton) {
  openTrain("[]", R"([{"typeid": 1, "number": 4}, {"typeid": 7, "number": 9}])");
  train().getMainPanel()->selectTab(HeroTreaPurifyPanel::NAME);
  auto openChoice = [this]() -> ListView& {
    tap<HeroTreaPurifyPanel>("restoreBtn");
    passTime(0.5);
    return root<UITreasureSelect>().find("list");
  };
  auto close = [this] {
    train().getPanel<UITreasureSelect>().onClosePanelHandler();
    passTime(0.5);
  };
  ListView& list = openChoice();
  EXPECT_EQ(text(*list.item(0), "nameTxt"), "崩山");  // the latest result comes first
  EXPECT_EQ(text(*list.item(0), "propertyTxt"), "爆裂  +40%");
  close();
  EXPECT_TRUE(treasures_.restore(501, 4));  // nothing was chosen, so nothing was asked for
  receive(350002, R"({"rs": 0})");

  auto mark = [&] {
    openChoice();
    for (int row : {0, 1}) {
      Taps::press(*list.item(row));
      passTime(0.1);
    }
  };
  mark();
  EXPECT_FALSE(list.item(0)->find("mark")->isVisible());
  EXPECT_TRUE(list.item(1)->find("mark")->isVisible());
  Taps::press(root<UITreasureSelect>().parent()->find("dim"));  // a touch beside the popup
  passTime(0.5);
  EXPECT_FALSE(train().getPanel<UITreasureSelect>().isVisible());
  EXPECT_FALSE(treasures_.isRequesting());

  mark();
  close();
  EXPECT_TRUE(treasures_.isRequesting());
}

TEST_F(TreasureScreensTest, theWarehouseShowsWhatIsWornFirst) {
  int64_t id = 600;
  for (int kind : {105, 204, 104, 106, 201}) {
    world_.player.holdings.addRecord(GamePowerConfig::HeroTreasure,
                                     {{"id", ++id}, {"typeid", kind}, {"postId", kind == 201 ? 1 : 0}});
  }
  open({Modules::HeroTreaWarehouseModule.name});
  BasicModule& warehouse = *state_.getModule(Modules::HeroTreaWarehouseModule.name);
  ListView& list = warehouse.getPanel<HeroTreaAllItemPanel>().getPanelRoot().find("list");
  auto names = [&] {
    std::vector<std::string> all;
    for (int row = 0; row < list.count(); ++row) {
      for (const char* cell : {"cell1", "cell2"})
        if (Node& one = list.item(row)->find(cell); one.isVisible()) all.push_back(text(one, "nameTxt"));
    }
    return all;
  };
  EXPECT_EQ(names(), (std::vector<std::string>{"赤兔马", "偃月刀", "雌雄剑", "爪黄马", "古锭刀"}));
  receive(THINGS_DELIVERED, R"({"treasureInfos": [{"id": 605, "typeid": 201, "postId": 0}]})");
  EXPECT_EQ(names(), (std::vector<std::string>{"偃月刀", "赤兔马", "雌雄剑", "爪黄马", "古锭刀"}));
}

}  // namespace
