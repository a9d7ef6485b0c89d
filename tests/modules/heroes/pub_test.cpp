// The tavern's tables and its counter.
#include <fmt/format.h>

#include "component/screen/tap.h"
#include "game/effect_queue_manager.h"
#include "game/game_config.h"
#include "game/guide_manager.h"
#include "game/local_db_manager.h"
#include "game/modules/heroes.h"
#include "game/player_power_define.h"
#include "modules/heroes/pub/pub_draw_panel.h"
#include "modules/heroes/pub/pub_shop_panel.h"
#include "modules/module_test.h"
#include "modules/subjects.h"
#include "platform/scene/list_view.h"

namespace {

class PubScreenTest : public ModuleTest {
 protected:
  PubScreenTest() : ModuleTest(addHeroesModules) {}
  void openWith(int tokens, int free = 0) {
    for (int token : {PubProxy::tokenOf(Pub::BANQUET), PubProxy::tokenOf(Pub::FEAST)}) {
      world_.player.add({GamePowerConfig::Item, token, -99999});
      if (tokens > 0) world_.player.add({GamePowerConfig::Item, token, tokens});
    }
    world_.player.takeChanges();
    open({Modules::PubModule.name});
    tell(Pub::BANQUET, {{"banquetFreeTime", free}, {"banquetInfo", {{"oneLotteryTime", 5}, {"nineLotteryTime", 5}}}});
  }
  void tell(Pub pub, const Json& info) {
    bool isBanquet = pub == Pub::BANQUET;
    receive(isBanquet ? 450000 : 450001, Json{{"rs", 0}, {isBanquet ? "banquetInfo" : "feastInfo", info}}.dump());
  }
  BasicModule& pub() { return *state_.getModule(Modules::PubModule.name); }
  template <class P = PubNorPanel>
  Node& find(std::string_view path) {
    return pub().getPanel<P>().getPanelRoot().find(path);
  }
  template <class P = PubNorPanel>
  std::string text(std::string_view path) {
    return static_cast<Text&>(find<P>(path)).text();
  }
  template <class P = PubNorPanel>
  void tap(std::string_view path) {
    Taps::press(find<P>(path));
  }
  template <class P = PubNorPanel>
  int openCards() {
    int open = 0;
    for (int i = 1; i <= 9; ++i) open += find<P>(fmt::format("itemPanel/itemPanel{}/openCoverImg", i)).isVisible();
    return open;
  }
  void toTab(int tab) {
    Taps::press(*pub().getWidget("PubPanel", "tabBtn" + std::to_string(tab)));
    passTime(0.5);
  }
  static Json nineOf(const Json& reward) {
    return Json::array({reward, reward, reward, reward, reward, reward, reward, reward, reward});
  }
  static inline const Json soldiers{{"power", 406}, {"typeid", 101}, {"num", 50}};
};

TEST_F(PubScreenTest, aDrawOpensTheChosenJarAndARefusalLeavesAllCovered) {
  openWith(2);
  tap("bar/oneBtn");
  EXPECT_FALSE(find("bar").isVisible());
  tap("itemPanel/itemPanel4/coverImg");
  EXPECT_FALSE(find("itemPanel/itemPanel5/coverImg").isTouchEnabled());
  receive(450004, R"({"rs": -1})");
  EXPECT_TRUE(find("bar").isVisible());
  EXPECT_EQ(openCards(), 0);

  tap("bar/oneBtn");
  tap("itemPanel/itemPanel4/coverImg");
  receive(450004, R"({"rs": 0, "reward": {"power": 401, "typeid": 4012, "num": 3}})");
  passTime(1.5);
  EXPECT_EQ(openCards(), 1);
  EXPECT_TRUE(find("itemPanel/itemPanel4/openCoverImg").isVisible());
  tap("bigTouchPanel");
  EXPECT_EQ(openCards(), 0);
  EXPECT_TRUE(find("bar").isVisible());
}

TEST_F(PubScreenTest, whoLeavesBeforeTheCardsHaveTurnedSeesWhatTheyBrought) {
  openWith(9);
  auto leaveAfter = [this](double seconds) {
    receive(450005, Json{{"rs", 0}, {"reward", nineOf(soldiers)}}.dump());
    passTime(seconds);
    state_.closeModule({std::string(Modules::PubModule.name)});
    passTime(1);
    return state_.getGameLayer().getScaledLayer(ModuleLayer::UI_POP_LAYER).children().size();
  };
  EXPECT_EQ(leaveAfter(3), 0u) << "he has seen them";
  state_.openModule({std::string(Modules::PubModule.name)});
  passTime(1);
  EXPECT_GT(leaveAfter(0.2), 0u);
}

TEST_F(PubScreenTest, aNewLoginLeavesTheChoiceOfAJarAndShowsWhatWasWon) {
  openWith(2);
  tap("bar/oneBtn");
  logInAgain(world_.player.snapshot());
  EXPECT_TRUE(find("hint").isVisible());

  tap("itemPanel/itemPanel4/coverImg");  // this answer is lost with the link
  logInAgain(world_.player.snapshot());
  EXPECT_TRUE(find("bar").isVisible());

  receive(450005, Json{{"rs", 0}, {"reward", nineOf(soldiers)}}.dump());
  logInAgain(world_.player.snapshot());
  passTime(3);
  EXPECT_EQ(openCards(), 9);
}

TEST_F(PubScreenTest, whoeverLeavesWhileJarsOpenFindsThemCoveredAndHoldsNothingUp) {
  openWith(9);
  for (bool closes : {false, true}) {
    receive(450005, Json{{"rs", 0}, {"reward", nineOf(soldiers)}}.dump());
    passTime(0.4);
    EXPECT_FALSE(EffectQueueManager::isComplete());
    if (closes) {
      state_.closeModule({Modules::PubModule});
    } else {
      toTab(3);
    }
    passTime(6);
    EXPECT_TRUE(EffectQueueManager::isComplete()) << closes;
    if (!closes) toTab(1);
    EXPECT_EQ(openCards(), 0);
  }
}

TEST_F(PubScreenTest, whoeverLeavesBeforeTheAnswerSeesWhatHeGotWhereHeIs) {
  openWith(9);
  for (bool closes : {false, true}) {
    if (closes) {
      state_.closeModule({Modules::PubModule});
    } else {
      toTab(3);
    }
    passTime(1);
    receive(450005, R"({"rs": -1})");
    EXPECT_TRUE(EffectQueueManager::isComplete()) << closes;
    receive(450005, Json{{"rs", 0}, {"reward", nineOf(soldiers)}}.dump());
    EXPECT_FALSE(EffectQueueManager::isComplete()) << closes;
    passTime(5);
    EXPECT_TRUE(EffectQueueManager::isComplete()) << closes;
    EXPECT_EQ(openCards(), 0);
  }
}

TEST_F(PubScreenTest, aHeroWonByWhoeverLeftIsShownOnce) {
  openWith(9);
  state_.closeModule({Modules::PubModule});
  passTime(1);
  receive(450005, Json{{"rs", 0}, {"reward", nineOf({{"power", 409}, {"typeid", 24}, {"num", 1}})}}.dump());
  EXPECT_TRUE(EffectQueueManager::isComplete());
  receive(THINGS_DELIVERED, R"({"gettype": 4, "heros": [{"heroDbId": 9001, "heroId": 24, "heroLv": 1, "num": 1}]})");
  passTime(0.5);
  EXPECT_TRUE(state_.isModuleShow(Modules::HeroGetModule.name));
}

TEST_F(PubScreenTest, newHeroesWaitForTheLastJar) {
  openWith(9);
  receive(450005, Json{{"rs", 0}, {"reward", nineOf({{"power", 409}, {"typeid", 24}, {"num", 1}})}}.dump());
  receive(THINGS_DELIVERED, R"({"gettype": 4, "heros": [{"heroDbId": 9001, "heroId": 24, "heroLv": 1, "num": 1}]})");
  while (openCards() < 9) {
    ASSERT_FALSE(state_.isModuleShow(Modules::HeroGetModule.name));
    passTime(0.1);
  }
  passTime(1.5);
  EXPECT_TRUE(state_.isModuleShow(Modules::HeroGetModule.name));
}

TEST_F(PubScreenTest, feastsGetDearerWithEachNineAndDoubleSoldiersWhenTheirTimeHasCome) {
  openWith(0);
  toTab(2);
  const struct {
    int next;
    const char* price;
    bool isCheaper;
  } cases[] = {{1, "200", true}, {5, "360", true}, {6, "405", false}, {700, "405", false}};
  for (auto [next, price, isCheaper] : cases) {
    tell(Pub::FEAST, {{"banquetInfo", {{"nineLotteryTime", 3}, {"nextNimeTime", next}}}, {"doubleTime", 1}});
    EXPECT_EQ(text<PubSpePanel>("bar/prices/nine/numTxt"), price);
    EXPECT_EQ(find<PubSpePanel>("bar/nineBtn/discountImg").isVisible(), isCheaper) << next;
  }
  LocalDBManager::setValueForKey(std::string(GameConfig::PAYTWOCONFIRM), "0", LocalDBManager::GLOBAL);  // no questions
  for (bool isDoubled : {true, false}) {
    tap<PubSpePanel>("bar/nineBtn");  // the answer tells of the next draw already
    receive(450007, Json{{"rs", 0}, {"feastInfo", {{"doubleTime", 3}}}, {"reward", nineOf(soldiers)}}.dump());
    passTime(1.5);
    EXPECT_EQ(openCards<PubSpePanel>(), 9);
    EXPECT_EQ(find<PubSpePanel>("itemPanel/itemPanel1/openCoverImg/doubleImg").isVisible(), isDoubled);
    tap<PubSpePanel>("bigTouchPanel");
  }
}

TEST_F(PubScreenTest, theFreeDrawMakesWayForTheGuideAlone) {
  openWith(9, 1);
  EXPECT_TRUE(find("bar/freeBtn").isVisible());
  EXPECT_FALSE(find("bar/nineBtn").isVisible());
  for (int guide : {GuideManager::EndGuideId, 0}) {
    if (guide != 0) {
      GuideManager::trigger(guide, GuideManager::IfSeen::REPEAT);
    } else {
      GuideManager::skipGuide();
    }
    tell(Pub::BANQUET, {{"banquetFreeTime", 1}});
    EXPECT_EQ(find("bar/nineBtn").isVisible(), guide != 0);
    EXPECT_EQ(find("bar/freeBtn").isVisible(), guide == 0);
  }
}

TEST_F(PubScreenTest, othersLuckCrossesTheScreenLineByLine) {
  openWith(0);
  auto seen = [this] {
    std::vector<int> lines;
    for (int i = 1; i <= 3; ++i)
      if (find(fmt::format("notices/line{}", i)).isVisible()) lines.push_back(i);
    return lines;
  };
  Json notice{{"name", "孙策"}, {"reward", soldiers}};
  receive(450009, Json{{"rs", 0}, {"banquetNotice", {notice, notice}}}.dump());
  using Lines = std::vector<int>;
  passTime(2.9);
  EXPECT_EQ(seen(), Lines());
  passTime(0.2);
  EXPECT_EQ(seen(), Lines({1}));
  receive(450009, R"({"rs": 0})");  // nothing new
  passTime(3);
  EXPECT_EQ(seen(), Lines({1, 2}));
  passTime(3.6);
  EXPECT_EQ(seen(), Lines({2}));
  passTime(3);  // a round is over at 12.5 s, and its first line comes again at 15.5 s
  EXPECT_EQ(seen(), Lines());
  passTime(3);
  EXPECT_EQ(seen(), Lines({1}));
}

TEST_F(PubScreenTest, goodsAskForPointsAndForTheirCondition) {
  openWith(0);
  toTab(3);
  receive(450011, R"({"rs": 0})");
  auto has = [](int level, int points) {
    receive(ATTRIBUTES_CHANGED, Json{{"diffs",
                                      {{{"typeid", PlayerPowerDefine::POWER_level}, {"value", level}},
                                       {{"typeid", PlayerPowerDefine::POWER_jiuling}, {"value", points}}}}}
                                    .dump());
  };
  auto& list = static_cast<ListView&>(find<PubShopPanel>("list"));
  auto isOpen = [&list] { return list.item(2)->find("buyBtn")->isTouchEnabled(); };  // from level 15 to 80, for 188
  auto said = [&list] { return list.item(2)->find<Text>("infoTxt").text(); };
  const struct {
    int level, points;
    bool isOpen, isFit;
  } cases[] = {{14, 188, false, false},
               {15, 188, true, true},
               {15, 187, false, true},
               {80, 188, true, true},
               {81, 500, false, false}};
  for (auto [level, points, open, isFit] : cases) {
    has(level, points);
    EXPECT_EQ(isOpen(), open) << level << " " << points;
    EXPECT_EQ(said() == "等级达到15后可兑换", !isFit) << level;
  }
}

}  // namespace
