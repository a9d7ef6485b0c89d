// The player's heroes: what they are worth, how they rise, and what can be given away.
#include "game/proxy/army/army_test.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using enum HeroProxy::Command;

// Rows of HeroConfig, the weakest first. Cards only give experience.
constexpr int kHanHao = 1, kLiDian = 5, kXuHuang = 10, kXiahouYuan = 13, kZhangLiao = 16;
constexpr int kSmallCard = 102, kLargeCard = 105;

enum { LIFE, HITS, CRITICAL_STRIKES, ATTACK };  // places in HeroProxy::Attrs

class HeroTest : public ArmyTest {
 protected:
  // `heroes` are records of the login snapshot, parted by commas. Each hero leads 10 men.
  void logInWithHeroes(const std::string& heroes) { logInWith({}, R"("heroInfo": [)" + heroes + "]", 10); }

  HeroProxy& heroes_ = proxy<HeroProxy>();
};

TEST_F(HeroTest, aHeroIsWorthWhatTheTablesSay) {
  logInWithHeroes(R"({"heroDbId": 1, "heroId": 1, "heroLv": 1, "heroPosition": 2, "num": 1})");
  const HeroInfo& hero = *heroes_.getInfoById(1);
  EXPECT_NEAR(heroes_.getHeroFight(2), 180.2, 1e-9);
  EXPECT_EQ(heroes_.getHeroFight(1), 0) << "nobody stands at this place";

  const auto ofAllMen = HeroProxy::getHeroAllAttr(hero);
  const auto perMan = HeroProxy::getAttrsPerMan(hero);
  EXPECT_NEAR(ofAllMen[LIFE].base, 294.9, 1e-9);
  EXPECT_NEAR(ofAllMen[ATTACK].base, 57.1, 1e-9);
  EXPECT_EQ(ofAllMen[HITS].base, 169);
  EXPECT_EQ(perMan[LIFE].base, 2949);

  HeroInfo withStar = hero;
  withStar.heroStar = 1;
  withStar.strategicsInfo = {{101, 1}};
  EXPECT_EQ(HeroProxy::getAttrsPerMan(withStar)[LIFE].base, 2949 + 2350);
  EXPECT_EQ(HeroProxy::getHeroCommandNumWithData(withStar), 6);
  EXPECT_GT(HeroProxy::calculateHeroFight(withStar), HeroProxy::calculateHeroFight(hero));

  EXPECT_EQ(heroes_.getHerosCommand(), 3);
  EXPECT_EQ(HeroProxy::getFirstnumFromData({.heroId = kXiahouYuan}), 10);
  EXPECT_EQ(HeroProxy::calculateHeroFight({}), 0);
}

TEST_F(HeroTest, whatFeedingBringsIsForeseen) {
  logInWithHeroes("");
  HeroInfo hero{.heroDbId = 1, .heroId = kHanHao, .heroLv = 1};
  auto levelsWith = [&hero](int64_t experience) { return HeroProxy::getHeroLvUpAttr(hero, experience).levels; };
  EXPECT_EQ(levelsWith(49), 0);  // the first levels take 50 and 75
  EXPECT_EQ(levelsWith(100), 1);
  EXPECT_EQ(levelsWith(125), 2);
  EXPECT_EQ(HeroProxy::getHeroLvUpAttr(hero, 125).attrs[HITS].add, 2 * 14);

  hero.heroLv = 28;
  EXPECT_EQ(levelsWith(1'000'000), 2) << "he can't rise above the player's level, which is 30";

  // With a higher player, this hero can rise to level 35.
  role_.setRoleAttrValue(Power::POWER_level, 60);
  hero.heroLv = 34;
  EXPECT_EQ(levelsWith(1'000'000'000'000), 1);
  hero.heroLv = 35;
  EXPECT_EQ(levelsWith(1'000'000), 0);
  EXPECT_TRUE(HeroProxy::heroIsMaxLv(hero));

  EXPECT_EQ(HeroProxy::getEachEatenExp({.heroId = kLargeCard, .heroLv = 1}), 1000);
  EXPECT_EQ(HeroProxy::getEachEatenExp({.heroId = kXuHuang, .heroLv = 2}), 6100);

  EXPECT_EQ(HeroProxy::getHeroStarUpAttr({.heroId = kLiDian, .heroLv = 1, .heroStar = 1})[HITS].add, 250);
  EXPECT_EQ(HeroProxy::getHeroStarUpAttr({.heroId = kLiDian, .heroLv = 1, .heroStar = 2})[HITS].add, 0)
      << "he has all his stars";
}

TEST_F(HeroTest, aStarTakesItsLevelAndItsMaterials) {
  constexpr int starJade = 4045;  // an item
  logInWithHeroes("");
  HeroInfo hero{.heroDbId = 1, .heroId = kHanHao, .heroLv = 20};
  bag_.updateItemInfos({{starJade, 14}});
  EXPECT_FALSE(heroes_.isCanStarUp(hero));
  bag_.updateItemInfos({{starJade, 15}});
  EXPECT_TRUE(heroes_.isCanStarUp(hero));

  hero.heroLv = 19;
  EXPECT_FALSE(heroes_.isCanStarUp(hero));
  hero.heroLv = 20;
  hero.heroStar = 1;
  EXPECT_FALSE(heroes_.isCanStarUp(hero)) << "he can't have more than one";
}

TEST_F(HeroTest, heroesAndCardsAreCounted) {
  constexpr int64_t inLineup = 1, outside = 2, cards = 3;
  logInWithHeroes(R"({"heroDbId": 1, "heroId": 16, "heroStar": 2, "heroPosition": 1, "num": 1},
                     {"heroDbId": 2, "heroId": 16, "heroStar": 1, "num": 1},
                     {"heroDbId": 3, "heroId": 102, "num": 20})");
  EXPECT_EQ(heroes_.getAllHeroNum(), 2);
  EXPECT_EQ(heroes_.getHeroNumById(kSmallCard), 20);
  EXPECT_EQ(heroes_.getHeroDataWithTypeId(kZhangLiao)->heroDbId, inLineup) << "he has more stars";
  EXPECT_EQ(heroes_.getHeroNumByType(kZhangLiao, 2, outside), 1);  // heroes who can be given for this one's star
  EXPECT_EQ(heroes_.getHeroNumByType(kZhangLiao, 2, inLineup), 0);
  EXPECT_EQ(heroes_.getUnAddHero().size(), 1);
  EXPECT_TRUE(heroes_.isCanWorkOut(*heroes_.getInfoById(outside)));
  EXPECT_FALSE(heroes_.isCanWorkOut(*heroes_.getInfoById(cards)));
  EXPECT_EQ(heroes_.getHeroNameByPos(1).name, "张辽");
  EXPECT_EQ(proxy<RedPointProxy>().getRedPointNum(RedPointType::HERO), 1);

  // A delivery takes one hero and brings another.
  EventCounter changed(AppEvent::PROXY_HERO_UPDATE_INFO);
  receive(THINGS_DELIVERED,
          R"({"heros": [{"heroDbId": 2, "heroId": 0}, {"heroDbId": 4, "heroId": 5, "heroLv": 1, "num": 1}]})");
  EXPECT_EQ(changed.times, 1);
  EXPECT_FALSE(heroes_.getInfoById(outside));
  EXPECT_EQ(heroes_.getUnAddHero().size(), 1);
  receive(THINGS_DELIVERED, R"({"itemList": [{"typeid": 1034, "num": 3}]})");
  EXPECT_EQ(changed.times, 1) << "an item has nothing to do with heroes";

  logInWithHeroes("");  // another player
  EXPECT_THAT(heroes_.getAllHeroData(), IsEmpty());
}

// Answers don't say which hero they are about, and one who was given away is gone only with a later delivery.
TEST_F(HeroTest, nothingIsGivenAwayTwice) {
  constexpr int64_t hero = 1, hisDouble = 2, cards = 3;
  logInWithHeroes(R"({"heroDbId": 1, "heroId": 5, "num": 1}, {"heroDbId": 2, "heroId": 5, "num": 1},
                     {"heroDbId": 3, "heroId": 102, "num": 20})");
  const auto freeCards = [this] { return heroes_.getFreeNum(*heroes_.getInfoById(cards)); };
  EXPECT_TRUE(heroes_.feedHero(hero, {cards, 5}));
  EXPECT_FALSE(heroes_.feedHero(hero, {cards, 5})) << "the player has tapped twice";
  EXPECT_EQ(freeCards(), 15);
  receive(TRAIN_HERO, R"({"rs": 0})");
  EXPECT_EQ(freeCards(), 15);
  receive(THINGS_DELIVERED, R"({"heros": [{"heroDbId": 3, "heroId": 102, "num": 15}]})");
  EXPECT_EQ(freeCards(), 15);

  EXPECT_TRUE(heroes_.feedHero(hero, {cards, 4}));
  EXPECT_EQ(freeCards(), 11);
  receive(TRAIN_HERO, R"({"rs": -1})");
  EXPECT_EQ(freeCards(), 15);

  EventCounter preview(AppEvent::PROXY_HERO_SHOW_RESOLVE);
  heroes_.previewResolve(hero);
  heroes_.previewResolve(hisDouble);
  receive(PREVIEW_RESOLVE, R"({"rs": -1})");
  receive(PREVIEW_RESOLVE, R"({"rs": 0, "cr": [{"power": 409, "typeid": 105, "num": 1}]})");
  EXPECT_EQ(preview.times, 1);
  EXPECT_EQ(preview.last.heroDbId, hisDouble);

  heroes_.resolveHero(hero);
  EXPECT_FALSE(heroes_.isCanWorkOut(*heroes_.getInfoById(hero)));
  EXPECT_FALSE(heroes_.isCanWorkOut(*heroes_.getInfoById(hisDouble))) << "he is now the last of his kind";
  receive(RESOLVE_HERO, R"({"rs": -1})");
  EXPECT_TRUE(heroes_.isCanWorkOut(*heroes_.getInfoById(hisDouble)));
}

// A hero may have been trained on another device before this one introduces him.
TEST_F(HeroTest, onlyDoublesWhoAreStillAsTheyJoinedAreSentAway) {
  constexpr int64_t untrained = 1, trained = 2, single = 3;
  logInWithHeroes(R"({"heroDbId": 1, "heroId": 24, "heroLv": 1, "num": 1},
                     {"heroDbId": 2, "heroId": 24, "heroLv": 30, "num": 1},
                     {"heroDbId": 3, "heroId": 5, "heroLv": 1, "num": 1})");
  const auto stays = [this](int64_t heroDbId) { return heroes_.getFreeNum(*heroes_.getInfoById(heroDbId)) == 1; };
  for (int64_t hero : {trained, single}) {
    heroes_.confirm(hero);
    EXPECT_TRUE(stays(hero)) << hero;
  }
  heroes_.confirm(untrained);
  EXPECT_FALSE(stays(untrained));
}

TEST_F(HeroTest, answersChangeTheModelAndAreTold) {
  logInWithHeroes("");
  constexpr int place = 2, outside = 0;
  for (int position : {place, outside}) {
    EXPECT_TRUE(heroes_.setHeroPosition({1, position}));
    receive(PLACE_HERO, R"({"rs": 0})");
  }
  EXPECT_THAT(ui_->messages, ElementsAre("武将已上阵", "武将已下阵"));

  constexpr int raised = 101, other = 102, notLearnt = 103;  // formations
  receive(FORMATIONS_CHANGED,
          R"({"formationInfo": [{"formationId": 101, "formationLv": 2}, {"formationId": 102, "formationLv": 5}]})");
  receive(RAISE_FORMATION, R"({"rs": 0, "Id": 101})");
  EXPECT_EQ(heroes_.getFormationById(raised), 3);
  EXPECT_EQ(heroes_.getFormationById(other), 5);
  EXPECT_EQ(heroes_.getFormationById(notLearnt), 0);

  EventCounter moved(AppEvent::PROXY_HERO_POS_CHANGE);
  receive(MOVE_HEROES, R"({"rs": -1})");
  EXPECT_EQ(moved.last, -1);
}

}  // namespace
