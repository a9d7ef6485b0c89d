// New heroes are shown one after the other.
#include "component/screen/tap.h"
#include "game/effect_queue_manager.h"
#include "game/modules/heroes.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "modules/module_test.h"
#include "modules/subjects.h"
#include "platform/scene/text.h"

namespace {

class HeroGetTest : public ModuleTest {
 protected:
  HeroGetTest() : ModuleTest(addHeroesModules) {}
  void deliver(const Json& heros) { receive(THINGS_DELIVERED, Json{{"gettype", 4}, {"heros", heros}}.dump()); }
  static Json hero(int64_t id, int kind) { return {{"heroDbId", id}, {"heroId", kind}, {"heroLv", 1}, {"num", 1}}; }
  bool isShown() { return state_.isModuleShow(Modules::HeroGetModule.name); }
  Node& find(std::string_view path) {
    return state_.getModule(Modules::HeroGetModule.name)->getMainPanel()->getPanelRoot().find(path);
  }
  std::string name() { return static_cast<Text&>(find("getImg/card/UIHeroCard/nameTxt")).text(); }
  void confirm() { Taps::press(find("btnSure")); }
};

TEST_F(HeroGetTest, oneAfterTheOtherAndASecondOfAKindLeaves) {
  open({});
  auto& heroes = proxy<HeroProxy>();
  auto leaves = [&heroes](int64_t id) { return heroes.getFreeNum(*heroes.getInfoById(id)) == 0; };
  ASSERT_FALSE(heroes.findHeroWithTypeId(24));
  deliver({hero(9001, 24), hero(9002, 24), hero(9003, 101)});  // the last one is an experience card
  passTime(0.3);
  ASSERT_TRUE(isShown());
  confirm();
  passTime(1.3);
  EXPECT_EQ(name(), "孙策");
  EXPECT_FALSE(leaves(9001)) << "confirmed before he was seen";
  passTime(0.3);
  confirm();
  EXPECT_TRUE(leaves(9001));
  EXPECT_FALSE(find("btnSure").isVisible());
  passTime(1.6);
  confirm();
  EXPECT_FALSE(leaves(9002)) << "the last of them stays";
  passTime(0.5);
  EXPECT_FALSE(isShown());
  EXPECT_TRUE(EffectQueueManager::isComplete());
}

TEST_F(HeroGetTest, noneWaitsForTheAnswerAboutTheOneBefore) {
  open({});
  auto& heroes = proxy<HeroProxy>();
  auto leaving = [&heroes] {
    std::vector<int64_t> ids;
    for (const auto& [id, hero] : heroes.getAllHeroData())
      if (hero.heroId == 24 && heroes.getFreeNum(hero) == 0) ids.push_back(id);
    return ids;
  };
  deliver({hero(9001, 24), hero(9002, 24), hero(9003, 24)});
  passTime(0.3);
  for (int shown = 0; shown < 3; ++shown) {
    ASSERT_TRUE(isShown());
    passTime(1.6);
    confirm();
  }
  passTime(0.5);
  EXPECT_FALSE(isShown());
  using Ids = std::vector<int64_t>;
  EXPECT_EQ(leaving(), Ids({9001, 9002})) << "the last of them stays";
  EXPECT_FALSE(heroes.isRequesting()) << "the player needn't wait for the answers either";
}

// Another device may have trained him, or placed him in the lineup.
TEST_F(HeroGetTest, whoHasChangedWhileHisCardWasOpenStays) {
  open({});
  auto& heroes = proxy<HeroProxy>();
  deliver({hero(9001, 24), hero(9002, 24), hero(9003, 24)});
  passTime(1.8);
  Json later = world_.player.snapshot();
  for (int64_t id : {9001, 9002, 9003}) later["heroInfo"].push_back(hero(id, 24));
  later["heroInfo"].end()[-3]["heroLv"] = 30;
  logInAgain(later);
  passTime(0.3);
  ASSERT_TRUE(isShown());
  confirm();
  EXPECT_EQ(heroes.getFreeNum(*heroes.getInfoById(9001)), 1);
  passTime(1.8);
  Json placed = hero(9002, 24);
  placed["heroPosition"] = 2;
  deliver({placed});
  confirm();
  EXPECT_EQ(heroes.getFreeNum(*heroes.getInfoById(9002)), 1);
  passTime(1.8);
  confirm();
}

TEST_F(HeroGetTest, whoWasNotConfirmedIsShownAgainAfterTheNextLogin) {
  open({});
  auto& heroes = proxy<HeroProxy>();
  deliver({hero(9001, 24), hero(9002, 24)});
  passTime(1.8);
  Json later = world_.player.snapshot();
  for (int64_t id : {9001, 9002, 9003}) later["heroInfo"].push_back(hero(id, 24));
  state_.closeModule({Modules::HeroGetModule});
  logInAgain(later);
  heroes.showNewcomers();
  for (int64_t next : {9001, 9002, 9003}) {
    passTime(1.8);
    ASSERT_TRUE(isShown()) << "the last one joined while the link broke";
    EXPECT_EQ(heroes.getNewcomer()->heroDbId, next);
    confirm();
  }
  passTime(0.5);
  EXPECT_FALSE(isShown());
  EXPECT_FALSE(heroes.getNewcomer());
}

}  // namespace
