// The legion's campaign against the stand-in server's rules.
#include "game/battle_type.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/dungeon_x_proxy.h"

namespace {

using enum DungeonXProxy::Command;

// The stronghold that is fought for: its row in LegionEventConfig, its chapter, and its place there, from 0 on.
constexpr int kStronghold = 8, kChapter = 2, kPlace = 2;

class LegionDungeonTest : public CityTest {
 protected:
  void SetUp() override {
    server_.play("veteran");
    logIn();
    dungeon_.askState();
    passTime(0.1);
  }

  const LegionDungeonInfo& chapter(int id) const { return dungeon_.getAllDungeonData().dungeonInfos[size_t(id - 1)]; }
  const LegionDungeonEventInfo& stronghold(int inChapter, int place) const {
    return dungeon_.getOneChapterEventsInfoByID(inChapter)[size_t(place)];
  }

  DungeonXProxy& dungeon_ = proxy<DungeonXProxy>();
};

TEST_F(LegionDungeonTest, aFallenStrongholdOpensTheNext) {
  EXPECT_EQ(dungeon_.getNewestChapter(), kChapter);
  const int strengthLeft = stronghold(kChapter, kPlace).curProgress;
  EXPECT_GT(strengthLeft, 0);
  EXPECT_LT(strengthLeft, LegionDungeonEventInfo::FULL);
  const int standingBefore = chapter(kChapter).curCapterCount;
  const int boxesBefore = dungeon_.canGetAllCurBoxCount();

  auto& battles = proxy<BattleProxy>();
  battles.startBattleReq({.type = BattleType::legion,
                          .id = kStronghold,
                          .infos = {{1, 104, 900}, {2, 204, 900}, {3, 304, 900}, {4, 404, 900}}});
  passTime(0.2);
  ASSERT_TRUE(battles.getCurBattle());
  ASSERT_EQ(battles.getCurBattle()->rc, BattleReport::LEFT_WON);
  closeBattle();

  EXPECT_TRUE(stronghold(kChapter, kPlace).isCleared());
  EXPECT_EQ(stronghold(kChapter, kPlace + 1).curProgress, LegionDungeonEventInfo::FULL);
  EXPECT_EQ(dungeon_.getAllDungeonData().curCount, 4);
  EXPECT_EQ(chapter(kChapter).curCapterCount, standingBefore - 1);
  EXPECT_EQ(dungeon_.canGetAllCurBoxCount(), boxesBefore + 1);
}

TEST_F(LegionDungeonTest, theLastStrongholdOpensTheNextChapter) {
  server_.push(STRONGHOLDS_CHANGED, R"({"rs": 0, "curCount": 3, "maxPassId": 10,
    "eventInfos": [{"id": 10, "chapter": 2, "curProgress": 0, "haveBox": 1}]})");
  passTime(0.1);
  EXPECT_EQ(chapter(3).openFlag, 1);
  EXPECT_FALSE(stronghold(3, 0).isLocked());

  // The last chapter has no next one.
  server_.push(STRONGHOLDS_CHANGED, R"({"rs": 0, "curCount": 3, "maxPassId": 25,
    "eventInfos": [{"id": 25, "chapter": 5, "curProgress": 0}]})");
  passTime(0.1);
  EXPECT_TRUE(stronghold(5, 4).isCleared());

  // Chapter 3 has fallen while the player was away.
  server_.push(GET_CAMPAIGN, R"({"rs": 0, "dungeonInfos": [{"id": 3, "curCapterCount": 0}]})");
  passTime(0.1);
  EXPECT_EQ(chapter(4).openFlag, 1);
}

// The server tells of a stronghold after each fight there, also of those that others have ended sooner.
TEST_F(LegionDungeonTest, aStrongholdFallsOnce) {
  const int standingBefore = chapter(kChapter).curCapterCount;
  const int boxesBefore = dungeon_.canGetAllCurBoxCount();
  for (int fights = 0; fights < 2; ++fights) {
    server_.push(STRONGHOLDS_CHANGED, R"({"rs": 0, "curCount": 4, "maxPassId": 8,
      "eventInfos": [{"id": 8, "chapter": 2, "curProgress": 0, "haveBox": 1}]})");
    passTime(0.1);
  }
  EXPECT_EQ(chapter(kChapter).curCapterCount, standingBefore - 1);
  EXPECT_EQ(dungeon_.canGetAllCurBoxCount(), boxesBefore + 1);
}

TEST_F(LegionDungeonTest, aBoxIsPaidWithContribution) {
  constexpr int firstOfChapter = 6;
  auto& legion = proxy<LegionProxy>();
  legion.askMineInfo();
  passTime(0.1);
  const int64_t contributionBefore = legion.getMineContribute();
  const int boxesBefore = dungeon_.canGetAllCurBoxCount();

  dungeon_.openBox(firstOfChapter);
  passTime(0.1);
  EXPECT_EQ(awaitMessage(), TextWords::get(3702));  // 宝箱已开启
  EXPECT_EQ(stronghold(kChapter, 0).haveBox, 0);
  EXPECT_EQ(dungeon_.canGetAllCurBoxCount(), boxesBefore - 1);

  legion.askMineInfo();
  passTime(0.1);
  EXPECT_EQ(legion.getMineContribute(), contributionBefore - 20);
}

TEST_F(LegionDungeonTest, whoLeavesTheLegionLeavesItsCampaign) {
  role_.setLegionId({});
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MAINSCENE_BUILDING_UPDATE);
  EXPECT_EQ(dungeon_.canGetAllCurBoxCount(), 0);
  EXPECT_EQ(chapter(kChapter).openFlag, 0);
  EXPECT_FALSE(stronghold(1, 0).isLocked());
  EXPECT_TRUE(stronghold(1, 1).isLocked());
}

TEST_F(LegionDungeonTest, aDayThatBeginsWithoutTheClientBeginsTheCampaignAnew) {
  server_.drop();
  passTime(0.1);
  server_.beginDay();
  logIn();
  dungeon_.askState();
  passTime(0.1);
  EXPECT_EQ(dungeon_.getNewestChapter(), 1);
  EXPECT_TRUE(stronghold(1, 1).isLocked());
}

}  // namespace
