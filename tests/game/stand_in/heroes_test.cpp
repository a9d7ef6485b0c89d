// The heroes' models against the rules of the stand-in server.
#include "game/modules/heroes.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/heroes/pub_proxy.h"
#include "server/world.h"

namespace {

using enum HeroProxy::Command;

// What the player has: three heroes at the first posts, and twelve cards of 100 experience each.
constexpr int kFirstHero = 101, kSecondHero = 102, kThirdHero = 103;
constexpr int kCards = 121;

class HeroesPlayTest : public CityTest {
 protected:
  HeroProxy& heroes_ = proxy<HeroProxy>();
  PubProxy& pub_ = proxy<PubProxy>();
};

TEST_F(HeroesPlayTest, heroesTakePostsRiseByCardsAndComeFromPieces) {
  logIn();
  heroes_.setHeroPosition({kSecondHero, 1});
  passTime(0.3);
  EXPECT_EQ(heroes_.getHeroInfoWithPos(1)->heroDbId, kSecondHero);
  EXPECT_EQ(heroes_.getInfoById(kFirstHero)->heroPosition, 0) << "another hero stands at his post now";

  const HeroInfo before = *heroes_.getInfoById(kThirdHero);
  const int foreseenLevels = HeroProxy::getHeroLvUpAttr(before, 1200).levels;
  heroes_.feedHero(kThirdHero, {kCards, 12});
  passTime(0.3);
  EXPECT_FALSE(heroes_.getInfoById(kCards));
  EXPECT_EQ(heroes_.getInfoById(kThirdHero)->heroLv, before.heroLv + foreseenLevels);

  constexpr int ganNing = 12, zhangLiao = 16;  // the player has enough pieces of the first, but not of the other
  heroes_.compoundHero(ganNing);
  passTime(0.3);
  EXPECT_TRUE(heroes_.findHeroWithTypeId(ganNing));
  EXPECT_EQ(heroes_.getHeroPieceNumByID(ganNing), 0);

  heroes_.compoundHero(zhangLiao);
  passTime(0.3);
  EXPECT_FALSE(heroes_.findHeroWithTypeId(zhangLiao));
}

TEST_F(HeroesPlayTest, theTavernsFirstDrawsAreFreeOrHalfPrice) {
  logIn();
  EventCounter opened(AppEvent::PROXY_PUB_OPEN);

  pub_.drawOne(Pub::BANQUET);  // free once a day
  passTime(0.3);
  EXPECT_EQ(opened.last.rs, 0);
  EXPECT_EQ(pub_.getPubFreeData(Pub::BANQUET), 0);
  EXPECT_TRUE(ui_->isModuleShow(Modules::HeroGetModule.name))
      << "no screen of the tavern is open that could show the hero";

  const int64_t goldBefore = attribute(Power::POWER_gold);
  pub_.drawNine(Pub::FEAST);
  passTime(0.3);
  ASSERT_EQ(opened.last.rewards.size(), 9);
  EXPECT_EQ(pub_.getLimit(Pub::FEAST)->nextNimeTime, 2);
  EXPECT_EQ(attribute(Power::POWER_gold), goldBefore - 200) << "the first nine are half price";
}

TEST_F(HeroesPlayTest, risingBarracksTeachFormations) {
  World world("player");
  // The formation of which the server tells after any message; 0: of none.
  auto newFormation = [&world] {
    int id = 0;
    for (const auto& [command, message] : world.handle(TELL_POKEDEX_VISIT, {}))
      if (command == FORMATIONS_CHANGED) id = message["formationInfo"][0]["formationId"];
    return id;
  };
  CityBuilding& barracks = *world.player.find(BuildingTypeConfig::BARRACK, 2);
  ASSERT_EQ(barracks.level, 14);
  EXPECT_EQ(newFormation(), 0);

  while (barracks.level < 16) world.player.levelUp(barracks);
  constexpr int ambush = 202;  // a row of FormationsConfig, which asks for barracks of level 16
  EXPECT_EQ(newFormation(), ambush);
  EXPECT_EQ(newFormation(), 0);
}

TEST_F(HeroesPlayTest, whatIsNamedTwiceIsUsedUpOnce) {
  World world("player");
  auto ask = [&world](int command, const Json& request) { return world.handle(command, request).front().second["rs"]; };

  constexpr int higherLevel = 1;
  const Json sevenCards{{"heroId", kCards}, {"num", 7}};
  const Json twice = Json::array({sevenCards, sevenCards});
  EXPECT_NE(ask(TRAIN_HERO, {{"heroId", kThirdHero}, {"upType", higherLevel}, {"useInfo", twice}}), 0);
  EXPECT_EQ(world.player.holdings.all(GamePowerConfig::Hero).at(kCards)["num"], 12);

  constexpr int armour = 1101;  // a row of OrdnanceConfig
  const auto& parts = world.player.holdings.all(GamePowerConfig::Ordnance);
  world.player.add({GamePowerConfig::Ordnance, armour, 1});
  ASSERT_EQ(parts.size(), 1);
  const int64_t id = parts.begin()->first;
  EXPECT_EQ(ask(PartsProxy::RESOLVE, {{"id", Json::array({id, id})}}), 0);
  EXPECT_FALSE(parts.contains(id));
}

}  // namespace
