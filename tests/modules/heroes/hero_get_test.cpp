// New heroes are shown one after the other.
#include "component/screen/tap.h"
#include "game/effect_queue_manager.h"
#include "game/modules/heroes.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "modules/module_test.h"

namespace {

constexpr int64_t kFirst = 9001, kSecond = 9002, kThird = 9003;  // those who join, by heroDbId
constexpr int kSunCe = 24;                                       // their kind
constexpr int kExperienceCard = 101;

class HeroGetTest : public ModuleTest {
 protected:
  static Json newHero(int64_t id, int kind = kSunCe) {
    return {{"heroDbId", id}, {"heroId", kind}, {"heroLv", 1}, {"num", 1}};
  }
  static void deliver(const std::vector<Json>& joined) {
    receive(THINGS_DELIVERED, Json{{"gettype", 4}, {"heros", joined}});
  }
  static HeroProxy& heroes() { return proxy<HeroProxy>(); }
  // 1 as long as the player has this hero, 0 once he is resolved: only one of a kind stays.
  static int countLeft(int64_t id) { return heroes().getFreeNum(*heroes().getInfoById(id)); }

  bool isShown() { return state_.isModuleShow(Modules::HeroGetModule); }
  Node& widget(std::string_view path) {
    return screen(Modules::HeroGetModule).getMainPanel()->getPanelRoot().find(path);
  }
  std::string shownName() { return textOf(widget("getImg/card/UIHeroCard/nameTxt")); }
  void confirm() { Taps::press(widget("btnSure")); }
};

TEST_F(HeroGetTest, newHeroesAreShownInTurnAndASecondOfAKindLeaves) {
  open({});
  ASSERT_FALSE(heroes().findHeroWithTypeId(kSunCe));
  deliver({newHero(kFirst), newHero(kSecond), newHero(kThird, kExperienceCard)});
  passTime(0.3);
  ASSERT_TRUE(isShown());

  confirm();
  passTime(1.3);
  EXPECT_EQ(shownName(), "孙策");
  EXPECT_EQ(countLeft(kFirst), 1) << "confirmed before he was seen";

  passTime(0.3);
  confirm();
  EXPECT_EQ(countLeft(kFirst), 0);
  EXPECT_FALSE(widget("btnSure").isVisible());

  passTime(1.6);
  confirm();
  EXPECT_EQ(countLeft(kSecond), 1) << "the last of them stays";

  passTime(0.5);
  EXPECT_FALSE(isShown()) << "cards aren't introduced";
  EXPECT_TRUE(EffectQueueManager::isComplete());
}

TEST_F(HeroGetTest, noHeroWaitsForTheAnswerAboutTheOneBefore) {
  open({});
  deliver({newHero(kFirst), newHero(kSecond), newHero(kThird)});
  passTime(0.3);
  for (int shown = 0; shown < 3; ++shown) {
    ASSERT_TRUE(isShown());
    passTime(1.6);
    confirm();
  }
  passTime(0.5);
  EXPECT_FALSE(isShown());

  std::vector<int64_t> resolved;
  for (const auto& [id, hero] : heroes().getAllHeroData())
    if (hero.heroId == kSunCe && heroes().getFreeNum(hero) == 0) resolved.push_back(id);
  EXPECT_EQ(resolved, (std::vector<int64_t>{kFirst, kSecond})) << "the last of them stays";
  EXPECT_FALSE(heroes().isRequesting()) << "the player needn't wait for the answers either";
}

// Another device may have trained the hero, or placed him in the lineup.
TEST_F(HeroGetTest, aHeroWhoHasChangedWhileHisCardWasOpenStays) {
  open({});
  deliver({newHero(kFirst), newHero(kSecond), newHero(kThird)});
  passTime(1.8);

  Json trained = newHero(kFirst);
  trained["heroLv"] = 30;
  Json snapshot = world_.player.snapshot();
  for (const Json& hero : {trained, newHero(kSecond), newHero(kThird)}) snapshot["heroInfo"].push_back(hero);
  logInAgain(snapshot);
  passTime(0.3);
  ASSERT_TRUE(isShown());
  confirm();
  EXPECT_EQ(countLeft(kFirst), 1);

  passTime(1.8);
  Json placed = newHero(kSecond);
  placed["heroPosition"] = 2;
  deliver({placed});
  confirm();
  EXPECT_EQ(countLeft(kSecond), 1);

  passTime(1.8);
  confirm();
}

TEST_F(HeroGetTest, aHeroWhoWasNotConfirmedIsShownAgainAfterTheNextLogin) {
  open({});
  deliver({newHero(kFirst), newHero(kSecond)});
  passTime(1.8);

  Json snapshot = world_.player.snapshot();
  for (int64_t id : {kFirst, kSecond, kThird}) snapshot["heroInfo"].push_back(newHero(id));
  state_.closeModule(Modules::HeroGetModule);
  logInAgain(snapshot);
  heroes().showNewcomers();
  for (int64_t next : {kFirst, kSecond, kThird}) {
    passTime(1.8);
    ASSERT_TRUE(isShown()) << "the third one joined while the link was broken";
    EXPECT_EQ(heroes().getNewcomer()->heroDbId, next);
    confirm();
  }

  passTime(0.5);
  EXPECT_FALSE(isShown());
  EXPECT_FALSE(heroes().getNewcomer());
}

}  // namespace
