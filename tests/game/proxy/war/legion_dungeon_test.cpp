// The legion's campaign against the stand-in server's rules.
#include "game/battle_type.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/dungeon_x_proxy.h"

namespace {

class LegionDungeonTest : public CityTest {
 protected:
  static constexpr int chapter = 2, next = 8, place = 2;  // place: that of the stronghold that is fought for
  void SetUp() override {
    server_.play("veteran");
    logIn();
    dungeon_.askState();
    passTime(0.1);
  }
  const LegionDungeonEventInfo& stronghold(int in, int at) const {
    return dungeon_.getOneChapterEventsInfoByID(in)[size_t(at)];
  }
  const LegionDungeonInfo& info(int id) const { return dungeon_.getAllDungeonData().dungeonInfos[size_t(id - 1)]; }

  DungeonXProxy& dungeon_ = proxy<DungeonXProxy>();
};

TEST_F(LegionDungeonTest, aFallenStrongholdOpensTheNext) {
  EXPECT_EQ(dungeon_.getNewestChapter(), chapter);
  int progress = stronghold(chapter, place).curProgress;
  EXPECT_GT(progress, 0);
  EXPECT_LT(progress, LegionDungeonEventInfo::FULL);
  int stood = info(chapter).curCapterCount;
  int boxes = dungeon_.canGetAllCurBoxCount();

  auto& battles = proxy<BattleProxy>();
  battles.startBattleReq(
      {.type = BattleType::legion, .id = next, .infos = {{1, 104, 900}, {2, 204, 900}, {3, 304, 900}, {4, 404, 900}}});
  passTime(0.2);
  ASSERT_TRUE(battles.getCurBattle());
  ASSERT_EQ(battles.getCurBattle()->rc, BattleReport::LEFT_WON);
  battles.onBattleClosed(*battles.getCurBattle());
  passTime(0.2);
  EXPECT_TRUE(stronghold(chapter, place).isCleared());
  EXPECT_EQ(stronghold(chapter, place + 1).curProgress, LegionDungeonEventInfo::FULL);
  EXPECT_EQ(dungeon_.getAllDungeonData().curCount, 4);
  EXPECT_EQ(info(chapter).curCapterCount, stood - 1);
  EXPECT_EQ(dungeon_.canGetAllCurBoxCount(), boxes + 1);
}

TEST_F(LegionDungeonTest, theLastStrongholdOpensTheNextChapter) {
  server_.push(270004, R"({"rs": 0, "curCount": 3, "maxPassId": 10,
    "eventInfos": [{"id": 10, "chapter": 2, "curProgress": 0, "haveBox": 1}]})");
  passTime(0.1);
  EXPECT_EQ(info(3).openFlag, 1);
  EXPECT_FALSE(stronghold(3, 0).isLocked());
  server_.push(270004, R"({"rs": 0, "curCount": 3, "maxPassId": 25,
    "eventInfos": [{"id": 25, "chapter": 5, "curProgress": 0}]})");
  passTime(0.1);
  EXPECT_TRUE(stronghold(5, 4).isCleared());

  // It has fallen while the player was away.
  server_.push(270000, R"({"rs": 0, "dungeonInfos": [{"id": 3, "curCapterCount": 0}]})");
  passTime(0.1);
  EXPECT_EQ(info(4).openFlag, 1);
}

// The server tells of a stronghold after each fight there, also of those that others have ended sooner.
TEST_F(LegionDungeonTest, aStrongholdFallsOnce) {
  int stood = info(chapter).curCapterCount;
  int boxes = dungeon_.canGetAllCurBoxCount();
  for (int fights = 0; fights < 2; ++fights) {
    server_.push(270004, R"({"rs": 0, "curCount": 4, "maxPassId": 8,
      "eventInfos": [{"id": 8, "chapter": 2, "curProgress": 0, "haveBox": 1}]})");
    passTime(0.1);
  }
  EXPECT_EQ(info(chapter).curCapterCount, stood - 1);
  EXPECT_EQ(dungeon_.canGetAllCurBoxCount(), boxes + 1);
}

TEST_F(LegionDungeonTest, aBoxIsPaidWithContribution) {
  auto& legion = proxy<LegionProxy>();
  legion.askMineInfo();
  passTime(0.1);
  int64_t had = legion.getMineContribute();
  int boxes = dungeon_.canGetAllCurBoxCount();
  dungeon_.openBox(6);
  passTime(0.1);
  EXPECT_EQ(awaitMessage(), TextWords::get(3702));
  EXPECT_EQ(stronghold(chapter, 0).haveBox, 0);
  EXPECT_EQ(dungeon_.canGetAllCurBoxCount(), boxes - 1);
  legion.askMineInfo();
  passTime(0.1);
  EXPECT_EQ(legion.getMineContribute(), had - 20);
}

TEST_F(LegionDungeonTest, whoLeavesTheLegionLeavesItsCampaign) {
  role_.setLegionId({});
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_MAINSCENE_BUILDING_UPDATE);
  EXPECT_EQ(dungeon_.canGetAllCurBoxCount(), 0);
  EXPECT_EQ(info(chapter).openFlag, 0);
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
