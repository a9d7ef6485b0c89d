#include "game/proxy/world/rebels_proxy.h"

#include "game/proxy/army/march_proxy.h"
#include "game/proxy/army/team.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/world/world_proxy.h"
#include "game/receive.h"

namespace {

constexpr int kMob = RebelsProxy::REBELS_TYPE_1, kElite = RebelsProxy::REBELS_TYPE_2,
              kLeader = RebelsProxy::REBELS_TYPE_3;

class RebelsTest : public CityTest {
 protected:
  RebelsProxy& rebels_ = proxy<RebelsProxy>();
};

TEST_F(RebelsTest, countsDownToTheGradesThatAreToCome) {
  using Appearance = RebelsProxy::Appearance;
  logIn();
  receive(RebelsProxy::GET_RAID,
          R"({"rs": 0, "alreadyKill": -1, "canKill": 20, "endTime": 900, "eliteinTime": 30, "headerTime": 600})");
  EXPECT_EQ(rebels_.getAlreadyKill(), 0);
  EXPECT_EQ(rebels_.getNextRebelsTypeAndAppearRemainTime(), (Appearance{kElite, 30}));

  receive(RebelsProxy::GET_RAID, R"({"rs": 0, "alreadyKill": 7, "eliteinTime": -5, "headerTime": 600})");
  EXPECT_EQ(rebels_.getNextRebelsTypeAndAppearRemainTime(), (Appearance{kLeader, 600}));

  receive(RebelsProxy::GET_RAID, R"({"rs": 0, "alreadyKill": -1, "rebelArmyMobinfos": [
                        {"type": 1, "state": 0}, {"type": 1, "state": 1}, {"type": 1, "state": 2}]})");
  EXPECT_EQ(rebels_.getAlreadyKill(), 7) << "below 0: as before";
  EXPECT_EQ(rebels_.getNextRebelsTypeAndAppearRemainTime(), (Appearance{kLeader, 0}));
  EXPECT_EQ(rebels_.getAllKillNumByType(kMob), 2) << "all but the dead";

  receive(RebelsProxy::GET_RAID, R"({"rs": -1})");
  EXPECT_EQ(rebels_.getRebelsList(kMob)->size(), 3u);

  server_.answer(RebelsProxy::GET_RAID, R"({"rs": -1})");
  receive(RebelsProxy::GET_RAID, R"({"rs": 0, "eliteinTime": 2, "headerTime": 600})");
  takeSentCommands();
  passTime(6);
  EXPECT_THAT(takeSentCommands(), testing::Contains(RebelsProxy::GET_RAID).Times(1))
      << "asked once where the rebels are that have come";
}

TEST_F(RebelsTest, killsScoreByTheirGrade) {
  constexpr int unknown = 9;
  EXPECT_EQ(RebelsProxy::getKillScoreByKillInfo({{kMob, 10}, {kLeader, 2}}), 74);
  EXPECT_EQ(RebelsProxy::getKillScoreByKillInfo({{unknown, 5}}), 0);

  std::string line;
  for (const RichText& piece : RebelsProxy::getRichTextInfoByKillInfo({{kLeader, 2}, {kMob, 5}})) line += piece.text;
  EXPECT_EQ(line, "5 / 0 / 2");
}

// A raid from its first army on the map to the reward of its last hour.
TEST_F(RebelsTest, aRaidIsFoughtAndRewarded) {
  constexpr int untilRaid = 600, raidLasts = 420, marchTakes = 120;  // seconds
  server_.play("veteran");
  logIn();
  EXPECT_FALSE(rebels_.isInActivity());

  passTime(untilRaid + 5);
  ASSERT_TRUE(rebels_.isInActivity());
  rebels_.askRaid();
  passTime(0.3);
  EXPECT_EQ(rebels_.getRebelsList(kMob)->size(), size_t(RebelsProxy::kindOf(kMob).num("monsterNum")));
  EXPECT_EQ(rebels_.getRebelsList(kLeader)->front().state, RebelArmyInfo::NOT_CREATE);
  EXPECT_LT(rebels_.getRebelsList(kLeader)->front().x, 0) << "nobody knows where yet";

  const RebelArmyInfo army = rebels_.getRebelsList(kMob)->front();
  proxy<WorldProxy>().requestTiles({army.x, army.y});
  passTime(0.3);
  const WorldTileInfo tile = proxy<WorldProxy>().tile({army.x, army.y});
  ASSERT_EQ(tile.tileType, WorldTileType::Rebels);
  EXPECT_FALSE(tile.rebelInfo->monsterInfo.info.empty());

  Team team;
  team.fill(Team::Best::FIGHT);
  proxy<MarchProxy>().attack(team.slots(), {army.x, army.y});
  passTime(marchTakes);
  rebels_.askRaid();
  rebels_.askRanks();
  passTime(0.3);
  EXPECT_EQ(rebels_.getAlreadyKill(), 1);
  EXPECT_GT(rebels_.getRanksData(RebelsRank::PLAYER).own, 0);

  passTime(raidLasts);
  EXPECT_FALSE(rebels_.isInActivity());
  EXPECT_EQ(rebels_.getRankRewardRedPointCount(), 1);
  rebels_.askLastRaid();
  passTime(0.3);
  for (RebelsRank side : {RebelsRank::PLAYER, RebelsRank::LEGION}) {
    EXPECT_EQ(rebels_.getRankRewardRedPointCount(), 1) << "one still waits";
    rebels_.takeReward(side);
    passTime(0.3);
  }
  EXPECT_EQ(rebels_.getRankRewardRedPointCount(), 0);
}

}  // namespace
