// The heroes' models against the rules of the stand-in server.
#include "game/modules/heroes.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/heroes/pub_proxy.h"
#include "server/world.h"

namespace {

class HeroesPlayTest : public CityTest {
 protected:
  HeroProxy& heroes_ = proxy<HeroProxy>();
  PubProxy& pub_ = proxy<PubProxy>();
};

TEST_F(HeroesPlayTest, placesFeedsAndRecruits) {
  logIn();
  heroes_.setHeroPosition({102, 1});  // another hero stands there
  passTime(0.3);
  EXPECT_EQ(heroes_.getHeroInfoWithPos(1)->heroDbId, 102);
  EXPECT_EQ(heroes_.getInfoById(101)->heroPosition, 0);

  int level = heroes_.getInfoById(103)->heroLv;
  int foreseen = HeroProxy::getHeroLvUpAttr(*heroes_.getInfoById(103), 1200).levels;
  heroes_.feedHero(103, {121, 12});  // the whole stack of cards
  passTime(0.3);
  EXPECT_FALSE(heroes_.getInfoById(121));
  EXPECT_EQ(heroes_.getInfoById(103)->heroLv, level + foreseen);

  heroes_.compoundHero(12);
  passTime(0.3);
  EXPECT_TRUE(heroes_.findHeroWithTypeId(12));
  EXPECT_EQ(heroes_.getHeroPieceNumByID(12), 0);
  heroes_.compoundHero(16);  // too few pieces
  passTime(0.3);
  EXPECT_FALSE(heroes_.findHeroWithTypeId(16));
}

TEST_F(HeroesPlayTest, drawsInTheTavern) {
  logIn();
  EventCounter opened(AppEvent::PROXY_PUB_OPEN);
  pub_.drawOne(Pub::BANQUET);  // free once a day
  passTime(0.3);
  EXPECT_EQ(opened.last.rs, 0);
  EXPECT_EQ(pub_.getPubFreeData(Pub::BANQUET), 0);
  EXPECT_TRUE(ui_->isModuleShow(Modules::HeroGetModule.name))
      << "no screen of the tavern is open that could show the hero";

  int64_t gold = attribute(Power::POWER_gold);
  pub_.drawNine(Pub::FEAST);
  passTime(0.3);
  ASSERT_EQ(opened.last.rewards.size(), 9);
  EXPECT_EQ(pub_.getLimit(Pub::FEAST)->nextNimeTime, 2);
  EXPECT_EQ(attribute(Power::POWER_gold), gold - 200);  // the first nine are half price
}

TEST_F(HeroesPlayTest, risingBarracksTeachFormations) {
  World world("player");
  auto taught = [&world] {
    int id = 0;
    for (const auto& [command, said] : world.handle(300007, {}))
      if (command == 300004) id = said["formationInfo"][0]["formationId"];
    return id;
  };
  CityBuilding& barracks = *world.player.find(BuildingTypeConfig::BARRACK, 2);
  ASSERT_EQ(barracks.level, 14);
  EXPECT_EQ(taught(), 0);
  while (barracks.level < 16) world.player.levelUp(barracks);
  EXPECT_EQ(taught(), 202);
  EXPECT_EQ(taught(), 0);
}

TEST_F(HeroesPlayTest, whatIsNamedTwiceIsUsedUpOnce) {
  World world("player");
  auto rs = [&world](int command, const Json& request) { return world.handle(command, request).front().second["rs"]; };
  const Json cards{{"heroId", 121}, {"num", 7}};  // of twelve
  EXPECT_NE(rs(300001, {{"heroId", 103}, {"upType", 1}, {"useInfo", Json::array({cards, cards})}}), 0);
  EXPECT_EQ(world.player.holdings.all(GamePowerConfig::Hero).at(121)["num"], 12);

  const auto& parts = world.player.holdings.all(GamePowerConfig::Ordnance);
  world.player.add({GamePowerConfig::Ordnance, 1101, 1});
  ASSERT_EQ(parts.size(), 1);
  const int64_t id = parts.begin()->first;
  EXPECT_EQ(rs(130106, {{"id", Json::array({id, id})}}), 0);
  EXPECT_FALSE(parts.contains(id));
}

}  // namespace
