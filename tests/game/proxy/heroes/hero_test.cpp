#include "game/proxy/army/army_test.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class HeroTest : public ArmyTest {
 protected:
  void begin(const std::string& all) { logInWith({}, R"("heroInfo": [)" + all + "]", 10); }
  HeroProxy& heroes_ = proxy<HeroProxy>();
};

TEST_F(HeroTest, isWorthWhatTheTablesSay) {
  begin(R"({"heroDbId": 1, "heroId": 1, "heroLv": 1, "heroPosition": 2, "num": 1})");
  const HeroInfo& hero = *heroes_.getInfoById(1);
  EXPECT_NEAR(heroes_.getHeroFight(2), 180.2, 1e-9);
  EXPECT_EQ(heroes_.getHeroFight(1), 0);
  auto all = HeroProxy::getHeroAllAttr(hero);
  auto each = HeroProxy::getAttrsPerMan(hero);
  EXPECT_NEAR(all[0].base, 294.9, 1e-9);
  EXPECT_NEAR(all[3].base, 57.1, 1e-9);
  EXPECT_EQ(all[1].base, 169);
  EXPECT_EQ(each[0].base, 2949);

  HeroInfo starred = hero;
  starred.heroStar = 1;
  starred.strategicsInfo = {{101, 1}};
  EXPECT_EQ(HeroProxy::getAttrsPerMan(starred)[0].base, 2949 + 2350);
  EXPECT_EQ(HeroProxy::getHeroCommandNumWithData(starred), 6);
  EXPECT_GT(HeroProxy::calculateHeroFight(starred), HeroProxy::calculateHeroFight(hero));
  EXPECT_EQ(heroes_.getHerosCommand(), 3);
  EXPECT_EQ(HeroProxy::getFirstnumFromData({.heroId = 13}), 10);
  EXPECT_EQ(HeroProxy::calculateHeroFight({}), 0);
}

TEST_F(HeroTest, foreseesWhatFeedingBrings) {
  begin("");
  HeroInfo hero{.heroDbId = 1, .heroId = 1, .heroLv = 1};  // the first levels take 50 and 75
  EXPECT_EQ(HeroProxy::getHeroLvUpAttr(hero, 49).levels, 0);
  EXPECT_EQ(HeroProxy::getHeroLvUpAttr(hero, 100).levels, 1);
  EXPECT_EQ(HeroProxy::getHeroLvUpAttr(hero, 125).levels, 2);
  EXPECT_EQ(HeroProxy::getHeroLvUpAttr(hero, 125).attrs[1].add, 2 * 14);
  hero.heroLv = 28;  // his lord has 30
  EXPECT_EQ(HeroProxy::getHeroLvUpAttr(hero, 1'000'000).levels, 2);
  proxy<RoleProxy>().setRoleAttrValue(PlayerPowerDefine::POWER_level, 60);
  hero.heroLv = 34;
  EXPECT_EQ(HeroProxy::getHeroLvUpAttr(hero, 1'000'000'000'000).levels, 1);
  hero.heroLv = 35;
  EXPECT_EQ(HeroProxy::getHeroLvUpAttr(hero, 1'000'000).levels, 0);
  EXPECT_TRUE(HeroProxy::heroIsMaxLv(hero));

  EXPECT_EQ(HeroProxy::getEachEatenExp({.heroId = 105, .heroLv = 1}), 1000);
  EXPECT_EQ(HeroProxy::getEachEatenExp({.heroId = 10, .heroLv = 2}), 6100);
  EXPECT_EQ(HeroProxy::getHeroStarUpAttr({.heroId = 5, .heroLv = 1, .heroStar = 1})[1].add, 250);
  EXPECT_EQ(HeroProxy::getHeroStarUpAttr({.heroId = 5, .heroLv = 1, .heroStar = 2})[1].add, 0);
}

TEST_F(HeroTest, risesByAStarWithAllThatItCosts) {
  begin("");
  HeroInfo hero{.heroDbId = 1, .heroId = 1, .heroLv = 20};
  bag_.updateItemInfos({{4045, 14}});
  EXPECT_FALSE(heroes_.isCanStarUp(hero));
  bag_.updateItemInfos({{4045, 15}});
  EXPECT_TRUE(heroes_.isCanStarUp(hero));
  hero.heroLv = 19;
  EXPECT_FALSE(heroes_.isCanStarUp(hero));
  hero.heroLv = 20;
  hero.heroStar = 1;  // the most that he can have
  EXPECT_FALSE(heroes_.isCanStarUp(hero));
}

TEST_F(HeroTest, countsHeroesAndCards) {
  begin(R"({"heroDbId": 1, "heroId": 16, "heroStar": 1, "heroPosition": 1, "num": 1},
           {"heroDbId": 2, "heroId": 16, "heroStar": 2, "num": 1}, {"heroDbId": 3, "heroId": 102, "num": 20})");
  EXPECT_EQ(heroes_.getAllHeroNum(), 2);
  EXPECT_EQ(heroes_.getHeroNumById(102), 20);
  EXPECT_EQ(heroes_.getHeroDataWithTypeId(16)->heroDbId, 2);
  EXPECT_EQ(heroes_.getHeroNumByType(16, 2, 1), 1);  // who can be given for the other one's star
  EXPECT_EQ(heroes_.getHeroNumByType(16, 2, 2), 0);
  EXPECT_EQ(heroes_.getUnAddHero().size(), 1);
  EXPECT_TRUE(heroes_.isCanWorkOut(*heroes_.getInfoById(2)));
  EXPECT_FALSE(heroes_.isCanWorkOut(*heroes_.getInfoById(3)));
  EXPECT_EQ(heroes_.getHeroNameByPos(1).name, "张辽");
  EXPECT_EQ(proxy<RedPointProxy>().getRedPointNum(RedPointType::HERO), 1);

  EventCounter changed(AppEvent::PROXY_HERO_UPDATE_INFO);
  receive(THINGS_DELIVERED,
          R"({"heros": [{"heroDbId": 2, "heroId": 0}, {"heroDbId": 4, "heroId": 5, "heroLv": 1, "num": 1}]})");
  EXPECT_EQ(changed.times, 1);
  EXPECT_FALSE(heroes_.getInfoById(2));
  EXPECT_EQ(heroes_.getUnAddHero().size(), 1);
  receive(THINGS_DELIVERED, R"({"itemList": [{"typeid": 1034, "num": 3}]})");
  EXPECT_EQ(changed.times, 1);

  begin("");  // another player
  EXPECT_THAT(heroes_.getAllHeroData(), IsEmpty());
}

// Answers don't say which hero they are about, and one who was given away is gone only with a later delivery.
TEST_F(HeroTest, givesNothingAwayTwice) {
  begin(R"({"heroDbId": 1, "heroId": 5, "num": 1}, {"heroDbId": 2, "heroId": 5, "num": 1},
           {"heroDbId": 3, "heroId": 102, "num": 20})");
  const auto free = [&] { return heroes_.getFreeNum(*heroes_.getInfoById(3)); };
  EXPECT_TRUE(heroes_.feedHero(1, {3, 5}));
  EXPECT_FALSE(heroes_.feedHero(1, {3, 5}));  // the player taps twice
  EXPECT_EQ(free(), 15);
  receive(300001, R"({"rs": 0})");
  EXPECT_EQ(free(), 15);
  receive(THINGS_DELIVERED, R"({"heros": [{"heroDbId": 3, "heroId": 102, "num": 15}]})");
  EXPECT_EQ(free(), 15);
  EXPECT_TRUE(heroes_.feedHero(1, {3, 4}));
  EXPECT_EQ(free(), 11);
  receive(300001, R"({"rs": -1})");
  EXPECT_EQ(free(), 15);

  EventCounter preview(AppEvent::PROXY_HERO_SHOW_RESOLVE);
  heroes_.previewResolve(1);
  heroes_.previewResolve(2);
  receive(300102, R"({"rs": -1})");
  receive(300102, R"({"rs": 0, "cr": [{"power": 409, "typeid": 105, "num": 1}]})");
  EXPECT_EQ(preview.times, 1);
  EXPECT_EQ(preview.last.heroDbId, 2);

  heroes_.resolveHero(1);
  EXPECT_FALSE(heroes_.isCanWorkOut(*heroes_.getInfoById(1)));
  EXPECT_FALSE(heroes_.isCanWorkOut(*heroes_.getInfoById(2)));  // the other one is now the last of his kind
  receive(300101, R"({"rs": -1})");
  EXPECT_TRUE(heroes_.isCanWorkOut(*heroes_.getInfoById(2)));
}

// A hero may have been trained on another device before this one introduces him.
TEST_F(HeroTest, sendsAwayOnlyDoublesWhoAreStillAsTheyJoined) {
  begin(
      R"({"heroDbId": 1, "heroId": 24, "heroLv": 1, "num": 1}, {"heroDbId": 2, "heroId": 24, "heroLv": 30, "num": 1})");
  const auto stays = [this](int64_t id) { return heroes_.getFreeNum(*heroes_.getInfoById(id)) == 1; };
  heroes_.confirm(2);
  EXPECT_TRUE(stays(2));
  heroes_.confirm(1);
  EXPECT_FALSE(stays(1));
}

TEST_F(HeroTest, tellsWhatWasDone) {
  begin("");
  for (int position : {2, 0}) {
    EXPECT_TRUE(heroes_.setHeroPosition({1, position}));
    receive(300000, R"({"rs": 0})");
  }
  EXPECT_THAT(ui_->messages, ElementsAre("武将已上阵", "武将已下阵"));

  receive(300004,
          R"({"formationInfo": [{"formationId": 101, "formationLv": 2}, {"formationId": 102, "formationLv": 5}]})");
  receive(300002, R"({"rs": 0, "Id": 101})");
  EXPECT_EQ(heroes_.getFormationById(101), 3);
  EXPECT_EQ(heroes_.getFormationById(102), 5);
  EXPECT_EQ(heroes_.getFormationById(103), 0);

  EventCounter moved(AppEvent::PROXY_HERO_POS_CHANGE);
  receive(300005, R"({"rs": -1})");
  EXPECT_EQ(moved.last, -1);
}

}  // namespace
