// The campaign against the stand-in server's rules.
#include "game/battle_type.h"
#include "game/modules/war.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/start/system_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/war/limit_exp_proxy.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Chapters, rows of ChapterConfig. The player has come to the third one.
constexpr int kFirstChapter = 101, kSecondChapter = 102, kThirdChapter = 103, kFourthChapter = 104;
constexpr int kNextStage = 1313;  // of the third chapter: the one to be won next

// Adventures, rows of AdventureConfig.
constexpr int kEasyAdventure = 1, kHardAdventure = 2, kEliteAdventure = 3, kExpedition = 4, kFarAdventure = 5;

class CampaignTest : public CityTest {
 protected:
  void SetUp() override { logIn(); }

  void fightAndClose(int stage, int type = BattleType::level, int men = 900) {
    battles_.startBattleReq(
        {.type = type, .id = stage, .infos = {{1, 101, men}, {2, 102, men}, {3, 301, men}, {4, 401, men}}});
    passTime(0.2);
    ASSERT_TRUE(battles_.getCurBattle());
    closeBattle();
  }
  const DungeonDetailInfo& askDetail(int dungeon) {
    campaign_.askDungeon(dungeon);
    passTime(0.1);
    static const DungeonDetailInfo none;
    const DungeonDetailInfo* known = campaign_.getDungeonById(dungeon);
    return known ? *known : none;
  }
  DungeonTarget openedDungeon() const { return std::any_cast<DungeonTarget>(ui_->openedModules.back().extraMsg.data); }

  BattleProxy& battles_ = proxy<BattleProxy>();
  DungeonProxy& campaign_ = proxy<DungeonProxy>();
};

TEST_F(CampaignTest, aVictoryOpensTheNextStage) {
  const int openBefore = campaign_.getDungeonOpenNum(kThirdChapter);
  EXPECT_EQ(askDetail(kThirdChapter).eventInfo.back().id, kNextStage);
  EXPECT_EQ(askDetail(kThirdChapter).eventInfo.back().star, 0);
  const int64_t energyBefore = attribute(Power::POWER_energy);

  fightAndClose(kNextStage);
  EXPECT_EQ(battles_.getCurBattle()->rc, BattleReport::LEFT_WON);
  EXPECT_EQ(campaign_.getDungeonOpenNum(kThirdChapter), openBefore + 1);
  EXPECT_EQ(campaign_.getDungeonById(kThirdChapter)->eventInfo.back().id, kNextStage + 2)
      << "the server tells it without being asked";
  EXPECT_EQ(attribute(Power::POWER_energy), energyBefore - 1);
}

TEST_F(CampaignTest, adventuresCostSoldiersAndTheExpeditionNone) {
  constexpr int fewMen = 30;
  const auto& wounded = proxy<SoldierProxy>().getBadSoldiersList();
  proxy<LimitExpProxy>().askState();
  passTime(0.2);
  fightAndClose(proxy<LimitExpProxy>().getExinfos()->id, BattleType::explore, fewMen);
  EXPECT_EQ(battles_.getCurBattle()->battle.loseSoldierPercent, 100);
  EXPECT_THAT(wounded, IsEmpty());

  server_.give({{GamePowerConfig::Resource, Power::POWER_level, 1}});  // opens the hard adventure
  passTime(0.1);
  fightAndClose(askDetail(kHardAdventure).eventInfo.back().id, BattleType::explore, fewMen);
  EXPECT_FALSE(wounded.empty());
}

TEST_F(CampaignTest, whatASweepHasWonIsSeenWithoutItsScreen) {
  auto& expedition = proxy<LimitExpProxy>();
  expedition.startSweep();
  passTime(60);
  EXPECT_TRUE(ui_->animations.empty());

  expedition.stopSweep();
  passTime(0.2);
  ASSERT_EQ(ui_->animations.size(), 1u);
  EXPECT_FALSE(ui_->animations[0].rewards.empty());
}

TEST_F(CampaignTest, aBoxIsTakenOnce) {
  EventCounter answered(AppEvent::PROXY_DUNGEON_GET_BOXREWARD);
  const std::vector<int> boxesBefore = askDetail(kFirstChapter).boxes;
  ASSERT_THAT(boxesBefore, ElementsAre(1, 2));

  campaign_.takeBox(1, kFirstChapter);
  passTime(0.1);
  EXPECT_THAT(answered.last.boxes, ElementsAre(2));

  campaign_.takeBox(1, kFirstChapter);
  passTime(0.1);
  EXPECT_NE(answered.last.rs, 0);
}

TEST_F(CampaignTest, chaptersAreListedFromTheNewest) {
  const auto& chapters = campaign_.getDungeonListInfo().dungeoInfos;
  EXPECT_EQ(chapters.front().id, kThirdChapter);
  EXPECT_FALSE(campaign_.isDungeonOpen(kFourthChapter));
  EXPECT_EQ(campaign_.getDungeonOpenNum(kFourthChapter), 1);

  server_.push(DungeonProxy::LIST_CHANGED, R"({"rs": 0, "type": 1, "dungeoInfos": {"id": 104, "len": 2}})");
  passTime(0.1);
  EXPECT_EQ(chapters.front().id, kFourthChapter);

  constexpr int unknownAdventure = 99;
  server_.push(DungeonProxy::LIST_CHANGED, R"({"rs": 0, "type": 1, "dungeoInfos": {"id": 199, "len": 1}})");
  server_.push(DungeonProxy::LIST_CHANGED, R"({"rs": 0, "type": 2, "dungeoExplore": {"id": 99, "count": 3}})");
  passTime(0.1);
  EXPECT_LE(campaign_.getNewestChapter(), kFourthChapter) << "the tables have no map of the newer one";
  EXPECT_EQ(campaign_.getTimesById(unknownAdventure), 0);
}

TEST_F(CampaignTest, aNewDayGivesNewTimes) {
  askDetail(kEasyAdventure);
  EventCounter timesTold(AppEvent::PROXY_DUNGEON_RESET_DATA);
  server_.push(DungeonProxy::LIST_CHANGED, R"({"rs": 0, "type": 2, "dungeoExplore": {"id": 4, "count": -1}})");
  server_.answer(DungeonProxy::GET_NEW_TIMES,
                 R"({"rs": 0, "info": [{"id": 1, "times": 9}, {"id": 3, "times": 9}, {"id": 4, "times": 9}]})");
  server_.push(SystemProxy::NEW_DAY, "{}");
  passTime(0.2);

  EXPECT_EQ(timesTold.last, 9);
  EXPECT_EQ(campaign_.getDungeonById(kEasyAdventure)->times, 9);
  EXPECT_EQ(campaign_.getTimesById(kEasyAdventure), 9);
  EXPECT_EQ(campaign_.getTimesById(kEliteAdventure), 0) << "the player lacks its level";
  EXPECT_EQ(campaign_.getTimesLeft(), 9 + campaign_.getTimesById(kFarAdventure)) << "two of them are open to him";
  EXPECT_EQ(campaign_.getExploreInfoByID(kExpedition)->count, -1);
  EXPECT_EQ(campaign_.getExploreInfoByID(6), nullptr) << "there are five adventures";
}

TEST_F(CampaignTest, fightsInTheEliteAdventureAreOfAnotherKind) {
  const struct {
    DungeonTarget dungeon;
    int subtype;
  } cases[] = {{{DungeonTarget::ADVENTURE, kEliteAdventure}, 1},
               {{DungeonTarget::ADVENTURE, kEasyAdventure}, 0},
               {{DungeonTarget::CHAPTER, kThirdChapter}, 0}};
  for (const auto& [dungeon, subtype] : cases)
    EXPECT_EQ(DungeonProxy::getSubBattleType(dungeon), subtype) << dungeon.id;
}

TEST_F(CampaignTest, boughtChallengesAreThereAtOnce) {
  askDetail(kEasyAdventure);
  server_.answer(DungeonProxy::BUY_TIMES, R"({"rs": 0, "type": 2, "dungeoId": 1, "advanceTimes": 10})");
  campaign_.buyTimes(kEasyAdventure);
  passTime(0.1);
  EXPECT_EQ(campaign_.getDungeonById(kEasyAdventure)->times, 10);

  server_.answer(DungeonProxy::BUY_TIMES, R"({"rs": 0, "type": 1, "dungeoId": 1, "money": 50})");
  campaign_.askTimesPrice(kEasyAdventure);
  passTime(0.1);
  EXPECT_EQ(campaign_.getDungeonById(kEasyAdventure)->times, 10) << "the player has only asked for the price";
}

TEST_F(CampaignTest, otherScreensOpenWhatThePlayerIsLetInto) {
  constexpr int newestChapter = 0;
  EXPECT_FALSE(campaign_.onExterInstanceSender(kEliteAdventure)) << "the player's level is too low for this one";
  EXPECT_FALSE(ui_->isModuleShow(Modules::DungeonModule.name));

  EXPECT_TRUE(campaign_.onExterInstanceSender(kEasyAdventure));
  EXPECT_EQ(openedDungeon(), (DungeonTarget{DungeonTarget::ADVENTURE, kEasyAdventure}));
  campaign_.onExterInstanceSender(newestChapter);
  EXPECT_EQ(openedDungeon(), (DungeonTarget{DungeonTarget::CHAPTER, kThirdChapter}));
}

TEST_F(CampaignTest, aChapterLetsInWhoHasTheRankForIt) {
  constexpr int lostRanks = 3, newestChapter = 0;
  server_.give({{GamePowerConfig::Resource, Power::POWER_militaryRank, -lostRanks}});
  passTime(0.1);
  campaign_.onExterInstanceSender(newestChapter);
  EXPECT_EQ(openedDungeon(), (DungeonTarget{DungeonTarget::CHAPTER, kSecondChapter}));

  battles_.startBattleReq({.type = BattleType::level, .id = kNextStage, .infos = {{1, 101, 900}}});
  passTime(0.2);
  EXPECT_FALSE(battles_.getCurBattle());
}

}  // namespace
