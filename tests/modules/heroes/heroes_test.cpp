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
#include "modules/subjects.h"
#include "platform/scene/button.h"
#include "platform/scene/list_view.h"
#include "platform/scene/text.h"
#include "platform/scene/touch.h"

namespace {

class HeroScreensTest : public ModuleTest {
 protected:
  HeroScreensTest() : ModuleTest(addHeroesModules) {}
  void train(int64_t heroDbId, const char* panel) {
    open({});
    GameUi::current().openModule(Modules::HeroTrainModule, {heroDbId}, panel);
    passTime(1);
  }
  template <class P>
  Node& find(std::string_view module, std::string_view path) {
    return state_.getModule(std::string(module))->getPanel<P>().getPanelRoot().find(path);
  }
  static std::string text(Node& widget) { return static_cast<Text&>(widget).text(); }
  static void touch(Node& node, TouchEvent::Kind kind) { node.touchArea()->call({kind, 0, {}, {}, {}, &node}); }
};

TEST_F(HeroScreensTest, theLineupOpensAnewWithWhatHasChangedMeanwhile) {
  open({Modules::HeroModule.name});
  auto at = [this](std::string_view path) -> Node& { return find<HeroPanel>(Modules::HeroModule.name, path); };
  Taps::press(at("topPanel/item3"));
  logInAgain(world_.player.snapshot());  // a new login is no reason to forget whom he looks at
  EXPECT_TRUE(at("topPanel/item3/selected").isVisible());
  state_.closeModule({Modules::HeroModule});
  receive(
      20007,
      R"({"gettype": 4, "heros": [{"heroDbId": 101, "heroId": 10, "heroLv": 23, "heroStar": 0, "heroPosition": 1, "num": 1}]})");
  state_.openModule({Modules::HeroModule});
  passTime(1);
  EXPECT_TRUE(at("topPanel/item1/selected").isVisible());
  EXPECT_EQ(text(at("topPanel/item1/numBg/numLab")), "23");
  EXPECT_EQ(text(at("middlePanel/content/level/LvLab")), "Lv. 23");
}

// Other screens lie over the training ground, and send heroes there too.
TEST_F(HeroScreensTest, whoIsSentToTheOpenTrainingGroundTakesTheOtherOnesPlace) {
  train(101, HeroStarUpPanel::NAME);
  GameUi::current().openModule(Modules::HeroTrainModule, {102});
  passTime(1);
  EXPECT_EQ(text(find<HeroLvUpPanel>(Modules::HeroTrainModule.name, "level")).substr(0, 6), "Lv.20/");
}

TEST_F(HeroScreensTest, aTaskLeadsToAHeroWhoWaitsWhenTheLineupIsEmpty) {
  open({});
  for (int post = 1; const HeroInfo* hero = proxy<HeroProxy>().getHeroInfoWithPos(post); ++post) {
    Json waits = {{"heroDbId", hero->heroDbId}, {"heroId", hero->heroId}, {"heroLv", 17}, {"num", 1}};
    receive(THINGS_DELIVERED, Json{{"gettype", 4}, {"heros", {waits}}}.dump());
  }
  ModuleJumpManager::jump(Modules::HeroTrainModule);
  passTime(1);
  EXPECT_EQ(text(find<HeroLvUpPanel>(Modules::HeroTrainModule.name, "level")).substr(0, 6), "Lv.17/");
}

TEST_F(HeroScreensTest, theWishForOtherPiecesLastsUntilTheStarIsThere) {
  train(101, HeroStarUpPanel::NAME);  // this hero lacks ten pieces
  auto& box = static_cast<CheckBox&>(find<HeroStarUpPanel>(Modules::HeroTrainModule.name, "price/insteadBox"));
  box.setSelected(true);
  receive(THINGS_DELIVERED, R"({"gettype": 4, "itemList": [{"typeid": 4045, "num": 900}]})");
  EXPECT_TRUE(box.isSelected());
  receive(
      20007,
      R"({"gettype": 4, "heros": [{"heroDbId": 101, "heroId": 10, "heroLv": 22, "heroStar": 1, "heroPosition": 1, "num": 1}]})");
  EXPECT_FALSE(box.isSelected());
}

TEST_F(HeroScreensTest, theLastStarIsSeenForAMomentWhateverElseComes) {
  train(102, HeroStarUpPanel::NAME);
  receive(
      20007,
      R"({"gettype": 4, "heros": [{"heroDbId": 102, "heroId": 7, "heroLv": 30, "heroStar": 2, "heroPosition": 2, "num": 1}]})");
  receive(THINGS_DELIVERED, R"({"gettype": 4, "itemList": [{"typeid": 4045, "num": 900}]})");
  Node& top = find<HeroStarUpPanel>(Modules::HeroTrainModule.name, "topImg");
  EXPECT_FALSE(top.isVisible());
  passTime(1.6);
  EXPECT_TRUE(top.isVisible());
}

TEST_F(HeroScreensTest, whatWasFedIsOfferedAgainOnlyWhenTheServerRefusesIt) {
  train(103, HeroLvUpPanel::NAME);
  const auto& heroes = proxy<HeroProxy>();
  auto& list = static_cast<ListView&>(find<HeroLvUpPanel>(Modules::HeroTrainModule.name, "list"));
  Node& use = list.item(0)->find("cell1/useBtn");  // two cards of 1000
  ASSERT_EQ(heroes.getFreeNum(*heroes.getInfoById(122)), 2);
  for (int tap = 0; tap < 2; ++tap) {  // the second tap comes before the answer
    touch(use, TouchEvent::Press);
    touch(use, TouchEvent::Release);
    EXPECT_EQ(heroes.getFreeNum(*heroes.getInfoById(122)), 1);
  }
  receive(300001, R"({"rs": -1})");
  EXPECT_EQ(heroes.getFreeNum(*heroes.getInfoById(122)), 2);
}

TEST_F(HeroScreensTest, feedingEndsWithTheFingerAlsoWhenTheListHasMovedUnderIt) {
  train(103, HeroLvUpPanel::NAME);
  const auto& heroes = proxy<HeroProxy>();
  auto& list = static_cast<ListView&>(find<HeroLvUpPanel>(Modules::HeroTrainModule.name, "list"));
  Node& use = list.item(0)->find("cell2/useBtn");
  auto left = [&heroes] {
    int all = 0;
    for (const HeroInfo& card : heroes.getHeroByType(HeroProxy::EXP_CARD)) all += heroes.getFreeNum(card);
    return all;
  };
  receive(THINGS_DELIVERED, R"({"gettype": 4, "heros": [{"heroDbId": 123, "heroId": 101, "num": 9}]})");
  touch(use, TouchEvent::Press);
  receive(THINGS_DELIVERED,
          R"({"gettype": 4, "heros": [{"heroDbId": 122, "heroId": 0}]})");  // the first cards are used up
  const int before = left();
  touch(use, TouchEvent::Release);
  EXPECT_EQ(left(), before - 1);
  passTime(5);
  EXPECT_EQ(left(), before - 1);
}

// His last level takes 54640, and a card gives 3000. What he is fed beyond it would be lost.
TEST_F(HeroScreensTest, aHeldButtonFeedsNoMoreCardsThanTheNextLevelTakes) {
  world_.player.add(PlayerPowerDefine::POWER_level, 65 - world_.player.attr(PlayerPowerDefine::POWER_level));
  train(101, HeroLvUpPanel::NAME);
  receive(THINGS_DELIVERED, R"({"gettype": 4, "heros": [{"heroDbId": 122, "heroId": 106, "num": 40},
                                             {"heroDbId": 101, "heroId": 10, "heroLv": 64, "heroPosition": 1, "num": 1}]})");
  auto& list = static_cast<ListView&>(find<HeroLvUpPanel>(Modules::HeroTrainModule.name, "list"));
  Node& use = list.item(0)->find("cell1/useBtn");
  touch(use, TouchEvent::Press);
  passTime(12);
  EXPECT_EQ(proxy<HeroProxy>().getFreeNum(*proxy<HeroProxy>().getInfoById(122)), 40 - 19);
}

TEST_F(HeroScreensTest, enoughPiecesMakeAHeroButThoseThatStandInForOthersNever) {
  auto pieces = [](int num) {
    return Json{{"gettype", 4}, {"heroPieceInfos", {{{"typeid", 12}, {"num", num}}, {{"typeid", 28}, {"num", 99}}}}}
        .dump();
  };
  open({Modules::HeroHallModule.name});
  state_.openModulePanel(Modules::HeroHallModule.name, {HeroPatchPanel::NAME, {}});
  passTime(1);
  auto& list = static_cast<ListView&>(find<HeroPatchPanel>(Modules::HeroHallModule.name, "patchListView"));
  auto recruits = [&list] {
    int offered = 0;
    for (int row = 0; row < list.count(); ++row)
      for (auto& cell : list.item(row)->children()) offered += cell->find("recruitBtn")->isVisible();
    return offered;
  };
  for (int num : {29, 30}) {
    receive(THINGS_DELIVERED, pieces(num));
    EXPECT_EQ(recruits(), num == 30);
    BasicModule& hall = *state_.getModule(Modules::HeroHallModule.name);
    hall.show<HeroCompoundPanel>(12);
    EXPECT_EQ(find<HeroCompoundPanel>(Modules::HeroHallModule.name, "recruitBtn").isVisible(), num == 30);
    hall.getPanel<HeroCompoundPanel>().hideAtOnce();
  }
}

// The five blue heroes stand in a circle, but arrows don't lead beyond the first and the last.
TEST_F(HeroScreensTest, theEncyclopediaTurnsByFingerAndArrow) {
  open({Modules::HeroPokedexModule.name});
  state_.openModulePanel(Modules::HeroPokedexModule.name, {HeroBluePanel::NAME, {}});
  passTime(1);
  auto at = [this](std::string_view path) -> Node& {
    return find<HeroBluePanel>(Modules::HeroPokedexModule.name, path);
  };
  auto traits = [&] { return text(at("info/leadTxt")) + text(at("info/braveTxt")) + text(at("info/staTxt")); };
  auto of = [](int index) {
    Row hero = ConfigDataManager::filter(ConfigData::HeroConfig, {{"color", 3}, {"type", 0}})[size_t(index)];
    return std::to_string(hero.num("lead")) + std::to_string(hero.num("brave")) + std::to_string(hero.num("sta"));
  };
  auto swipe = [&](float way) {
    Node& stage = at("stage");
    Rect box = stage.worldBox();
    Vec2 start{box.x + box.width / 2, box.y + box.height / 2}, last = start;
    auto tell = [&](TouchEvent::Kind kind, Vec2 to) {
      stage.touchArea()->watcher({kind, 0, start, std::exchange(last, to), to, &stage});
    };
    tell(TouchEvent::Press, start);
    tell(TouchEvent::Move, start + Vec2{way, 0});
    tell(TouchEvent::Release, start + Vec2{way, 0});
    passTime(0.3);
  };
  EXPECT_EQ(traits(), of(0));
  const struct {
    float way;
    int hero;
  } swipes[] = {{-20, 0}, {-21, 1}, {21, 0}, {100, 0}, {170, 4}, {-100, 4}, {-170, 0}};
  for (auto [way, hero] : swipes) {
    swipe(way);
    EXPECT_EQ(traits(), of(hero)) << way;
  }
  for (int pressed = 0; pressed < 2; ++pressed) Taps::press(at("rightBtn"));  // the second press comes too soon
  passTime(0.3);
  EXPECT_EQ(traits(), of(1));
}

}  // namespace
