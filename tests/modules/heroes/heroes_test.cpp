// What the hero screens offer, and what they keep while something else changes.
#include "game/modules/heroes.h"
#include "component/screen/tap.h"
#include "framework/config_data_manager.h"
#include "game/module_jump_manager.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "modules/heroes/hero/hero_panel.h"
#include "modules/heroes/hero_hall/hero_hall_popups.h"
#include "modules/heroes/hero_hall/hero_patch_panel.h"
#include "modules/heroes/hero_pokedex/hero_color_panel.h"
#include "modules/heroes/hero_train/hero_lv_up_panel.h"
#include "modules/heroes/hero_train/hero_star_up_panel.h"
#include "modules/module_test.h"
#include "platform/scene/button.h"
#include "platform/scene/list_view.h"
#include "platform/scene/touch.h"

namespace {

// The player's heroes in the order of the lineup, and a stack of experience cards, by heroDbId.
constexpr int64_t kFirstHero = 101, kSecondHero = 102, kThirdHero = 103;
constexpr int64_t kCards = 122;

constexpr int kGanNing = 12;  // a hero who can be made of 30 pieces

class HeroScreensTest : public ModuleTest {
 protected:
  void openTraining(int64_t hero, const char* panel) {
    open({});
    GameUi::current().openModule(Modules::HeroTrainModule, {hero}, panel);
    passTime(1);
  }
  template <class P>
  Node& widget(const std::string& module, std::string_view path) {
    return screen(module).getPanel<P>().getPanelRoot().find(path);
  }
  template <class P>
  Node& trainingWidget(std::string_view path) {
    return widget<P>(Modules::HeroTrainModule, path);
  }
  // The button of the first or second thing that the hero in training can eat.
  Node& feedButton(const char* cell) {
    ListView& food = trainingWidget<HeroLvUpPanel>("list").as<ListView>();
    return food.item(0)->find(std::string(cell) + "/useBtn");
  }
  static void touch(Node& node, TouchEvent::Kind kind) { node.touchArea()->call({kind, 0, {}, {}, {}, &node}); }
  static int countCards() { return proxy<HeroProxy>().getFreeNum(*proxy<HeroProxy>().getInfoById(kCards)); }
};

TEST_F(HeroScreensTest, theLineupOpensAnewWithWhatHasChangedMeanwhile) {
  open({Modules::HeroModule});
  auto at = [this](std::string_view path) -> Node& { return widget<HeroPanel>(Modules::HeroModule, path); };
  Taps::press(at("topPanel/item3"));
  logInAgain(world_.player.snapshot());
  EXPECT_TRUE(at("topPanel/item3/selected").isVisible()) << "a new login is no reason to show another hero";

  state_.closeModule(Modules::HeroModule);
  receive(THINGS_DELIVERED, R"({"gettype": 4, "heros": [
      {"heroDbId": 101, "heroId": 10, "heroLv": 23, "heroStar": 0, "heroPosition": 1, "num": 1}]})");
  state_.openModule(Modules::HeroModule);
  passTime(1);
  EXPECT_TRUE(at("topPanel/item1/selected").isVisible());
  EXPECT_EQ(textOf(at("topPanel/item1/numBg/numLab")), "23");
  EXPECT_EQ(textOf(at("middlePanel/content/level/LvLab")), "Lv. 23");
}

// Other screens lie over the training ground, and send heroes there too.
TEST_F(HeroScreensTest, aHeroSentToTheOpenTrainingGroundTakesThePlaceOfTheOneThere) {
  openTraining(kFirstHero, HeroStarUpPanel::NAME);
  GameUi::current().openModule(Modules::HeroTrainModule, {kSecondHero});
  passTime(1);
  EXPECT_EQ(textOf(trainingWidget<HeroLvUpPanel>("level")).substr(0, 6), "Lv.20/");
}

TEST_F(HeroScreensTest, aTaskLeadsToAHeroWhoWaitsWhenTheLineupIsEmpty) {
  open({});
  for (int post = 1; const HeroInfo* hero = proxy<HeroProxy>().getHeroInfoWithPos(post); ++post) {
    const Json waiting{{"heroDbId", hero->heroDbId}, {"heroId", hero->heroId}, {"heroLv", 17}, {"num", 1}};
    receive(THINGS_DELIVERED, Json{{"gettype", 4}, {"heros", Json::array({waiting})}});
  }

  ModuleJumpManager::jump(Modules::HeroTrainModule);
  passTime(1);
  EXPECT_EQ(textOf(trainingWidget<HeroLvUpPanel>("level")).substr(0, 6), "Lv.17/");
}

TEST_F(HeroScreensTest, theWishForOtherPiecesLastsUntilTheStarIsThere) {
  openTraining(kFirstHero, HeroStarUpPanel::NAME);  // he lacks ten pieces
  CheckBox& takesOtherPieces = trainingWidget<HeroStarUpPanel>("price/insteadBox").as<CheckBox>();
  takesOtherPieces.setSelected(true);

  receive(THINGS_DELIVERED, R"({"gettype": 4, "itemList": [{"typeid": 4045, "num": 900}]})");  // star jade
  EXPECT_TRUE(takesOtherPieces.isSelected());

  receive(THINGS_DELIVERED, R"({"gettype": 4, "heros": [
      {"heroDbId": 101, "heroId": 10, "heroLv": 22, "heroStar": 1, "heroPosition": 1, "num": 1}]})");
  EXPECT_FALSE(takesOtherPieces.isSelected());
}

TEST_F(HeroScreensTest, theLastStarIsSeenForAMomentWhateverElseComes) {
  openTraining(kSecondHero, HeroStarUpPanel::NAME);
  receive(THINGS_DELIVERED, R"({"gettype": 4, "heros": [
      {"heroDbId": 102, "heroId": 7, "heroLv": 30, "heroStar": 2, "heroPosition": 2, "num": 1}]})");
  receive(THINGS_DELIVERED, R"({"gettype": 4, "itemList": [{"typeid": 4045, "num": 900}]})");  // star jade
  Node& hasAllStars = trainingWidget<HeroStarUpPanel>("topImg");
  EXPECT_FALSE(hasAllStars.isVisible());

  passTime(1.6);
  EXPECT_TRUE(hasAllStars.isVisible());
}

TEST_F(HeroScreensTest, whatWasFedIsOfferedAgainOnlyWhenTheServerRefusesIt) {
  openTraining(kThirdHero, HeroLvUpPanel::NAME);
  Node& feed = feedButton("cell1");
  ASSERT_EQ(countCards(), 2);
  for (int tap = 0; tap < 2; ++tap) {
    touch(feed, TouchEvent::Press);
    touch(feed, TouchEvent::Release);
    EXPECT_EQ(countCards(), 1) << "the second tap comes before the answer";
  }

  receive(HeroProxy::TRAIN_HERO, R"({"rs": -1})");
  EXPECT_EQ(countCards(), 2);
}

TEST_F(HeroScreensTest, feedingEndsWithTheFingerAlsoWhenTheListHasMovedUnderIt) {
  openTraining(kThirdHero, HeroLvUpPanel::NAME);
  Node& feed = feedButton("cell2");
  auto countAllCards = [] {
    const auto& heroes = proxy<HeroProxy>();
    int count = 0;
    for (const HeroInfo& stack : heroes.getHeroByType(HeroProxy::EXP_CARD)) count += heroes.getFreeNum(stack);
    return count;
  };
  receive(THINGS_DELIVERED, R"({"gettype": 4, "heros": [{"heroDbId": 123, "heroId": 101, "num": 9}]})");

  touch(feed, TouchEvent::Press);
  receive(THINGS_DELIVERED, R"({"gettype": 4, "heros": [{"heroDbId": 122, "heroId": 0}]})");  // the first stack is gone
  const int before = countAllCards();
  touch(feed, TouchEvent::Release);
  EXPECT_EQ(countAllCards(), before - 1);
  passTime(5);
  EXPECT_EQ(countAllCards(), before - 1);
}

// What a hero is fed beyond his last level would be lost.
TEST_F(HeroScreensTest, aHeldButtonFeedsNoMoreCardsThanTheNextLevelTakes) {
  constexpr int cardsForLevel = 19;  // the last level takes 54640, and a card gives 3000
  world_.player.add(PlayerPowerDefine::POWER_level, 65 - world_.player.attr(PlayerPowerDefine::POWER_level));
  openTraining(kFirstHero, HeroLvUpPanel::NAME);
  receive(THINGS_DELIVERED, R"({"gettype": 4, "heros": [
      {"heroDbId": 122, "heroId": 106, "num": 40},
      {"heroDbId": 101, "heroId": 10, "heroLv": 64, "heroPosition": 1, "num": 1}]})");

  touch(feedButton("cell1"), TouchEvent::Press);
  passTime(12);
  EXPECT_EQ(countCards(), 40 - cardsForLevel);
}

TEST_F(HeroScreensTest, enoughPiecesMakeAHeroButThoseThatStandInForOthersNever) {
  open({Modules::HeroHallModule});
  state_.openModulePanel(Modules::HeroHallModule.name, {HeroPatchPanel::NAME, {}});
  passTime(1);
  BasicModule& hall = screen(Modules::HeroHallModule);
  ListView& list = widget<HeroPatchPanel>(Modules::HeroHallModule, "patchListView").as<ListView>();
  auto countOffered = [&list] {
    int offered = 0;
    for (int row = 0; row < list.count(); ++row)
      for (auto& cell : list.item(row)->children()) offered += cell->find("recruitBtn")->isVisible();
    return offered;
  };

  for (int count : {29, 30}) {
    const bool isEnough = count == 30;
    const Json pieces{{"typeid", kGanNing}, {"num", count}};
    const Json standIns{{"typeid", HeroProxy::INSTEAD_HERO_PEICE_ID}, {"num", 99}};
    receive(THINGS_DELIVERED, Json{{"gettype", 4}, {"heroPieceInfos", {pieces, standIns}}});
    EXPECT_EQ(countOffered(), isEnough);

    hall.show<HeroCompoundPanel>(kGanNing);
    EXPECT_EQ(widget<HeroCompoundPanel>(Modules::HeroHallModule, "recruitBtn").isVisible(), isEnough);
    hall.getPanel<HeroCompoundPanel>().hideAtOnce();
  }
}

// The five blue heroes stand in a circle, but arrows don't lead beyond the first and the last.
TEST_F(HeroScreensTest, theEncyclopediaTurnsByFingerAndArrow) {
  open({Modules::HeroPokedexModule});
  state_.openModulePanel(Modules::HeroPokedexModule.name, {HeroBluePanel::NAME, {}});
  passTime(1);
  auto at = [this](std::string_view path) -> Node& { return widget<HeroBluePanel>(Modules::HeroPokedexModule, path); };
  auto shownTraits = [&] {
    return textOf(at("info/leadTxt")) + textOf(at("info/braveTxt")) + textOf(at("info/staTxt"));
  };
  auto traitsOf = [](int index) {
    const Row hero = ConfigDataManager::filter(ConfigData::HeroConfig, {{"color", 3}, {"type", 0}})[size_t(index)];
    return std::to_string(hero.num("lead")) + std::to_string(hero.num("brave")) + std::to_string(hero.num("sta"));
  };
  auto swipe = [&](float distance) {
    Node& stage = at("stage");
    const Vec2 start = stage.worldBox().middle();
    const Vec2 end = start + Vec2{distance, 0};
    stage.touchArea()->watcher({TouchEvent::Press, 0, start, start, start, &stage});
    stage.touchArea()->watcher({TouchEvent::Move, 0, start, start, end, &stage});
    stage.touchArea()->watcher({TouchEvent::Release, 0, start, end, end, &stage});
    passTime(0.3);
  };
  EXPECT_EQ(shownTraits(), traitsOf(0));

  const struct {
    float distance;  // to the right
    int hero;        // who is in the middle afterwards
  } swipes[] = {{-20, 0}, {-21, 1}, {21, 0}, {100, 0}, {170, 4}, {-100, 4}, {-170, 0}};
  for (auto [distance, hero] : swipes) {
    swipe(distance);
    EXPECT_EQ(shownTraits(), traitsOf(hero)) << distance;
  }

  Taps::press(at("rightBtn"));
  Taps::press(at("rightBtn"));  // too soon
  passTime(0.3);
  EXPECT_EQ(shownTraits(), traitsOf(1));
}

}  // namespace
