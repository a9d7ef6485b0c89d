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
#include "platform/scene/list_view.h"

namespace {

using enum PubProxy::Command;

// What is on the cards.
const Json kSoldiers{{"power", GamePowerConfig::Soldier}, {"typeid", 101}, {"num", 50}};
const Json kHero{{"power", GamePowerConfig::Hero}, {"typeid", 24}, {"num", 1}};

class PubScreenTest : public ModuleTest {
 protected:
  enum Tab { BANQUET_TAB = 1, FEAST_TAB, SHOP_TAB };

  // Opens the banquet for a player who has this many tokens of each kind.
  void openTavern(int tokens, int freeDraws = 0) {
    constexpr int all = 99999;
    for (int token : {PubProxy::tokenOf(Pub::BANQUET), PubProxy::tokenOf(Pub::FEAST)}) {
      world_.player.add({GamePowerConfig::Item, token, -all});
      if (tokens > 0) world_.player.add({GamePowerConfig::Item, token, tokens});
    }

    open({Modules::PubModule});
    receiveBanquet({{"banquetFreeTime", freeDraws}, {"banquetInfo", {{"oneLotteryTime", 5}, {"nineLotteryTime", 5}}}});
  }
  // The player turns to the shop or closes the tavern.
  void leaveBanquet(bool closesTavern) {
    if (closesTavern) {
      state_.closeModule(Modules::PubModule);
    } else {
      selectTab(SHOP_TAB);
    }
  }
  void selectTab(Tab tab) {
    Taps::press(*pub().getWidget("PubPanel", "tabBtn" + std::to_string(tab)));
    passTime(0.5);
  }

  // What the server tells.
  static void receiveBanquet(const Json& info) { receive(ASK_BANQUET, Json{{"rs", 0}, {"banquetInfo", info}}); }
  static void receiveFeast(const Json& info) { receive(ASK_FEAST, Json{{"rs", 0}, {"feastInfo", info}}); }
  static void receiveNineFromBanquet(const Json& reward) {
    receive(DRAW_NINE_AT_BANQUET, Json{{"rs", 0}, {"reward", nineTimes(reward)}});
  }
  static void receiveNewHero() {
    receive(THINGS_DELIVERED, R"({"gettype": 4, "heros": [{"heroDbId": 9001, "heroId": 24, "heroLv": 1, "num": 1}]})");
  }
  static Json nineTimes(const Json& reward) { return std::vector<Json>(9, reward); }

  // Unless another panel is named, these look at the banquet.
  BasicModule& pub() { return screen(Modules::PubModule); }
  template <class P = PubNorPanel>
  Node& widget(std::string_view path) {
    return pub().getPanel<P>().getPanelRoot().find(path);
  }
  template <class P = PubNorPanel>
  void tap(std::string_view path) {
    Taps::press(widget<P>(path));
  }
  template <class P = PubNorPanel>
  int countOpenCards() {
    int count = 0;
    for (int i = 1; i <= 9; ++i) count += widget<P>(fmt::format("itemPanel/itemPanel{}/openCoverImg", i)).isVisible();
    return count;
  }
};

TEST_F(PubScreenTest, aDrawOpensTheChosenCardAndARefusalLeavesAllCovered) {
  openTavern(2);
  tap("bar/oneBtn");
  EXPECT_FALSE(widget("bar").isVisible());
  tap("itemPanel/itemPanel4/coverImg");
  EXPECT_FALSE(widget("itemPanel/itemPanel5/coverImg").isTouchEnabled());

  receive(DRAW_AT_BANQUET, R"({"rs": -1})");
  EXPECT_TRUE(widget("bar").isVisible());
  EXPECT_EQ(countOpenCards(), 0);

  tap("bar/oneBtn");
  tap("itemPanel/itemPanel4/coverImg");
  receive(DRAW_AT_BANQUET, R"({"rs": 0, "reward": {"power": 401, "typeid": 4012, "num": 3}})");
  passTime(1.5);
  EXPECT_EQ(countOpenCards(), 1);
  EXPECT_TRUE(widget("itemPanel/itemPanel4/openCoverImg").isVisible());

  tap("bigTouchPanel");
  EXPECT_EQ(countOpenCards(), 0);
  EXPECT_TRUE(widget("bar").isVisible());
}

TEST_F(PubScreenTest, aPlayerWhoLeavesBeforeTheCardsHaveTurnedSeesWhatTheyBrought) {
  openTavern(9);
  auto drawAndCloseAfter = [this](double seconds) {
    receiveNineFromBanquet(kSoldiers);
    passTime(seconds);
    state_.closeModule(Modules::PubModule);
    passTime(1);
  };
  auto countShownGains = [this] {
    return state_.getGameLayer().getScaledLayer(ModuleLayer::UI_POP_LAYER).children().size();
  };

  drawAndCloseAfter(3);
  EXPECT_EQ(countShownGains(), 0u) << "the player has seen them on the cards";

  state_.openModule(Modules::PubModule);
  passTime(1);
  drawAndCloseAfter(0.2);
  EXPECT_GT(countShownGains(), 0u);
}

TEST_F(PubScreenTest, aNewLoginLeavesTheChoiceOfACardAndShowsWhatWasWon) {
  openTavern(2);
  tap("bar/oneBtn");
  logInAgain(world_.player.snapshot());
  EXPECT_TRUE(widget("hint").isVisible());

  tap("itemPanel/itemPanel4/coverImg");  // the answer is lost with the link
  logInAgain(world_.player.snapshot());
  EXPECT_TRUE(widget("bar").isVisible());

  constexpr int untilAllHaveBegun = 20;
  constexpr float frame = 0.02f;
  for (int frames = 0; frames < untilAllHaveBegun; ++frames) {
    receiveNineFromBanquet(kSoldiers);
    passTime(float(frames) * frame, frame);
    logInAgain(world_.player.snapshot());
    passTime(3);
    EXPECT_EQ(countOpenCards(), 9) << frames;
  }
}

TEST_F(PubScreenTest, cardsThatThePlayerLeavesWhileTheyOpenAreCoveredAndHoldNothingUp) {
  openTavern(9);
  for (bool closesTavern : {false, true}) {
    receiveNineFromBanquet(kSoldiers);
    passTime(0.4);
    EXPECT_FALSE(EffectQueueManager::isComplete());

    leaveBanquet(closesTavern);
    passTime(6);
    EXPECT_TRUE(EffectQueueManager::isComplete()) << closesTavern;
    if (!closesTavern) selectTab(BANQUET_TAB);
    EXPECT_EQ(countOpenCards(), 0);
  }
}

TEST_F(PubScreenTest, aPlayerWhoLeavesBeforeTheAnswerSeesWhatHeGotWhereHeIs) {
  openTavern(9);
  for (bool closesTavern : {false, true}) {
    leaveBanquet(closesTavern);
    passTime(1);
    receive(DRAW_NINE_AT_BANQUET, R"({"rs": -1})");
    EXPECT_TRUE(EffectQueueManager::isComplete()) << closesTavern;

    receiveNineFromBanquet(kSoldiers);
    EXPECT_FALSE(EffectQueueManager::isComplete()) << closesTavern;
    passTime(5);
    EXPECT_TRUE(EffectQueueManager::isComplete()) << closesTavern;
    EXPECT_EQ(countOpenCards(), 0);
  }
}

TEST_F(PubScreenTest, aHeroWonByAPlayerWhoHasLeftIsShownOnce) {
  openTavern(9);
  state_.closeModule(Modules::PubModule);
  passTime(1);
  receiveNineFromBanquet(kHero);
  EXPECT_TRUE(EffectQueueManager::isComplete());

  receiveNewHero();
  passTime(0.5);
  EXPECT_TRUE(state_.isModuleShow(Modules::HeroGetModule));
}

TEST_F(PubScreenTest, newHeroesWaitForTheLastCard) {
  openTavern(9);
  receiveNineFromBanquet(kHero);
  receiveNewHero();
  while (countOpenCards() < 9) {
    ASSERT_FALSE(state_.isModuleShow(Modules::HeroGetModule));
    passTime(0.1);
  }
  passTime(1.5);
  EXPECT_TRUE(state_.isModuleShow(Modules::HeroGetModule));
}

TEST_F(PubScreenTest, feastsGetDearerWithEachNineAndDoubleSoldiersWhenTheirTimeHasCome) {
  openTavern(0);
  selectTab(FEAST_TAB);
  const struct {
    int nextDraw;  // counted from 1
    const char* price;
    bool isCheaper;
  } cases[] = {{1, "200", true}, {5, "360", true}, {6, "405", false}, {700, "405", false}};
  for (auto [nextDraw, price, isCheaper] : cases) {
    receiveFeast({{"banquetInfo", {{"nineLotteryTime", 3}, {"nextNimeTime", nextDraw}}}, {"doubleTime", 1}});
    EXPECT_EQ(textOf(widget<PubSpePanel>("bar/prices/nine/numTxt")), price);
    EXPECT_EQ(widget<PubSpePanel>("bar/nineBtn/discountImg").isVisible(), isCheaper) << nextDraw;
  }

  // The player pays gold without being asked each time.
  LocalDBManager::setValueForKey(std::string(GameConfig::PAYTWOCONFIRM), "0", LocalDBManager::GLOBAL);
  for (bool isDoubled : {true, false}) {
    tap<PubSpePanel>("bar/nineBtn");
    const Json afterDraw{{"doubleTime", 3}};  // the next draws won't be doubled
    receive(DRAW_NINE_AT_FEAST, Json{{"rs", 0}, {"feastInfo", afterDraw}, {"reward", nineTimes(kSoldiers)}});
    passTime(1.5);
    EXPECT_EQ(countOpenCards<PubSpePanel>(), 9);
    EXPECT_EQ(widget<PubSpePanel>("itemPanel/itemPanel1/openCoverImg/doubleImg").isVisible(), isDoubled);
    tap<PubSpePanel>("bigTouchPanel");
  }
}

TEST_F(PubScreenTest, theFreeDrawMakesWayForTheGuideAlone) {
  openTavern(9, 1);
  EXPECT_TRUE(widget("bar/freeBtn").isVisible());
  EXPECT_FALSE(widget("bar/nineBtn").isVisible());

  for (bool isGuided : {true, false}) {
    if (isGuided) {
      GuideManager::trigger(GuideManager::EndGuideId, GuideManager::IfSeen::REPEAT);
    } else {
      GuideManager::skipGuide();
    }
    receiveBanquet({{"banquetFreeTime", 1}});
    EXPECT_EQ(widget("bar/nineBtn").isVisible(), isGuided);
    EXPECT_EQ(widget("bar/freeBtn").isVisible(), !isGuided);
  }
}

TEST_F(PubScreenTest, othersLuckCrossesTheScreenLineByLine) {
  openTavern(0);
  using Lines = std::vector<int>;
  auto shownLines = [this] {
    Lines lines;
    for (int i = 1; i <= 3; ++i)
      if (widget(fmt::format("notices/line{}", i)).isVisible()) lines.push_back(i);
    return lines;
  };

  const Json notice{{"name", "孙策"}, {"reward", kSoldiers}};
  receive(ASK_BANQUET_HISTORY, Json{{"rs", 0}, {"banquetNotice", {notice, notice}}});
  passTime(2.9);
  EXPECT_EQ(shownLines(), Lines());
  passTime(0.2);
  EXPECT_EQ(shownLines(), Lines({1}));

  receive(ASK_BANQUET_HISTORY, R"({"rs": 0})");  // nothing new
  passTime(3);
  EXPECT_EQ(shownLines(), Lines({1, 2}));
  passTime(3.6);
  EXPECT_EQ(shownLines(), Lines({2}));

  // A round is over at 12.5 s, and its first line comes again at 15.5 s.
  passTime(3);
  EXPECT_EQ(shownLines(), Lines());
  passTime(3);
  EXPECT_EQ(shownLines(), Lines({1}));
}

TEST_F(PubScreenTest, goodsAskForPointsAndForTheirCondition) {
  openTavern(0);
  selectTab(SHOP_TAB);
  receive(ASK_SHOP, R"({"rs": 0})");
  ListView& list = widget<PubShopPanel>("list").as<ListView>();
  // The third goods cost 188 points, and only players from level 15 to 80 can buy them.
  auto canBuy = [&list] { return list.item(2)->find("buyBtn")->isTouchEnabled(); };
  auto condition = [&list] { return textOf(*list.item(2), "infoTxt"); };

  const struct {
    int level, points;
    bool canBuy, hasLevel;
  } cases[] = {{14, 188, false, false},
               {15, 188, true, true},
               {15, 187, false, true},
               {80, 188, true, true},
               {81, 500, false, false}};
  for (const auto& one : cases) {
    changeAttributes({{PlayerPowerDefine::POWER_level, one.level}, {PlayerPowerDefine::POWER_jiuling, one.points}});
    EXPECT_EQ(canBuy(), one.canBuy) << one.level << " " << one.points;
    EXPECT_EQ(condition() == "等级达到15后可兑换", !one.hasLevel) << one.level;
  }
}

}  // namespace
