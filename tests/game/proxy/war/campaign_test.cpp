// The campaign against the stand-in server's rules.
#include "game/battle_type.h"
#include "game/modules/war.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/war/limit_exp_proxy.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class CampaignTest : public CityTest {
 protected:
  static constexpr int chapter = 103, next = 1313;  // the stage to be won next
  void SetUp() override { logIn(); }

  void fight(int stage, int type = BattleType::level, int men = 900) {
    battles_.startBattleReq(
        {.type = type, .id = stage, .infos = {{1, 101, men}, {2, 102, men}, {3, 301, men}, {4, 401, men}}});
    passTime(0.2);
    ASSERT_TRUE(battles_.getCurBattle());
    ui_->closeModule({Modules::BattleModule});
    battles_.onBattleClosed(*battles_.getCurBattle());
    passTime(0.2);
  }
  DungeonTarget opened() const { return std::any_cast<DungeonTarget>(ui_->openedModules.back().extraMsg.data); }
  const DungeonDetailInfo& detail(int dungeon) {
    campaign_.askDungeon(dungeon);
    passTime(0.1);
    static const DungeonDetailInfo none;
    const DungeonDetailInfo* known = campaign_.getDungeonById(dungeon);
    return known ? *known : none;
  }

  BattleProxy& battles_ = proxy<BattleProxy>();
  DungeonProxy& campaign_ = proxy<DungeonProxy>();
};

TEST_F(CampaignTest, aVictoryOpensTheNextStage) {
  int open = campaign_.getDungeonOpenNum(chapter);
  EXPECT_EQ(detail(chapter).eventInfo.back().id, next);
  EXPECT_EQ(detail(chapter).eventInfo.back().star, 0);
  int64_t energy = attribute(Power::POWER_energy);
  fight(next);
  EXPECT_EQ(battles_.getCurBattle()->rc, BattleReport::LEFT_WON);
  EXPECT_EQ(campaign_.getDungeonOpenNum(chapter), open + 1);
  EXPECT_EQ(campaign_.getDungeonById(chapter)->eventInfo.back().id, next + 2);  // was told without being asked
  EXPECT_EQ(attribute(Power::POWER_energy), energy - 1);
}

TEST_F(CampaignTest, adventuresCostSoldiersAndTheExpeditionNone) {
  constexpr int fewMen = 30;
  const auto& wounded = proxy<SoldierProxy>().getBadSoldiersList();
  proxy<LimitExpProxy>().askState();
  passTime(0.2);
  fight(proxy<LimitExpProxy>().getExinfos()->id, BattleType::explore, fewMen);
  EXPECT_EQ(battles_.getCurBattle()->battle.loseSoldierPercent, 100);
  EXPECT_THAT(wounded, IsEmpty());
  server_.give({{GamePowerConfig::Resource, Power::POWER_level, 1}});  // that adventure opens at his next level
  passTime(0.1);
  fight(detail(2).eventInfo.back().id, BattleType::explore, fewMen);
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
  EventCounter boxes(AppEvent::PROXY_DUNGEON_GET_BOXREWARD);
  auto before = detail(101).boxes;
  ASSERT_THAT(before, ElementsAre(1, 2));
  campaign_.takeBox(1, 101);
  passTime(0.1);
  EXPECT_THAT(boxes.last.boxes, ElementsAre(2));
  campaign_.takeBox(1, 101);
  passTime(0.1);
  EXPECT_NE(boxes.last.rs, 0);
}

TEST_F(CampaignTest, chaptersAreListedFromTheNewest) {
  const auto& chapters = campaign_.getDungeonListInfo().dungeoInfos;
  EXPECT_EQ(chapters.front().id, 103);
  EXPECT_FALSE(campaign_.isDungeonOpen(104));
  EXPECT_EQ(campaign_.getDungeonOpenNum(104), 1);
  server_.push(60006, R"({"rs": 0, "type": 1, "dungeoInfos": {"id": 104, "len": 2}})");
  passTime(0.1);
  EXPECT_EQ(chapters.front().id, 104);
  server_.push(60006, R"({"rs": 0, "type": 1, "dungeoInfos": {"id": 199, "len": 1}})");
  server_.push(60006, R"({"rs": 0, "type": 2, "dungeoExplore": {"id": 99, "count": 3}})");
  passTime(0.1);
  EXPECT_LE(campaign_.getNewestChapter(), 104) << "the tables have no map of the newer one";
  EXPECT_EQ(campaign_.getTimesById(99), 0);
}

TEST_F(CampaignTest, aNewDayGivesNewTimes) {
  constexpr int early = 1, late = 3;  // one whose level the player lacks
  detail(early);
  EventCounter times(AppEvent::PROXY_DUNGEON_RESET_DATA);
  server_.push(60006, R"({"rs": 0, "type": 2, "dungeoExplore": {"id": 4, "count": -1}})");
  server_.answer(60106, R"({"rs": 0, "info": [{"id": 1, "times": 9}, {"id": 3, "times": 9}, {"id": 4, "times": 9}]})");
  server_.push(30103, "{}");
  passTime(0.2);
  EXPECT_EQ(times.last, 9);
  EXPECT_EQ(campaign_.getDungeonById(early)->times, 9);
  EXPECT_EQ(campaign_.getTimesById(early), 9);
  EXPECT_EQ(campaign_.getTimesById(late), 0);
  EXPECT_EQ(campaign_.getTimesLeft(), 9 + campaign_.getTimesById(5)) << "two of them are open to him";
  EXPECT_EQ(campaign_.getExploreInfoByID(4)->count, -1);
  EXPECT_EQ(campaign_.getExploreInfoByID(6), nullptr);
}

TEST_F(CampaignTest, fightsInTheEliteAdventureAreOfAnotherKind) {
  for (auto [type, id, subtype] :
       {std::tuple{DungeonTarget::ADVENTURE, 3, 1}, {DungeonTarget::ADVENTURE, 1, 0}, {DungeonTarget::CHAPTER, 103, 0}})
    EXPECT_EQ(DungeonProxy::getSubBattleType({type, id}), subtype) << id;
}

TEST_F(CampaignTest, boughtChallengesAreThereAtOnce) {
  detail(1);
  server_.answer(60004, R"({"rs": 0, "type": 2, "dungeoId": 1, "advanceTimes": 10})");
  campaign_.buyTimes(1);
  passTime(0.1);
  EXPECT_EQ(campaign_.getDungeonById(1)->times, 10);
  server_.answer(60004, R"({"rs": 0, "type": 1, "dungeoId": 1, "money": 50})");
  campaign_.askTimesPrice(1);
  passTime(0.1);
  EXPECT_EQ(campaign_.getDungeonById(1)->times, 10) << "he has only asked for the price";
}

TEST_F(CampaignTest, opensFromElsewhere) {
  EXPECT_FALSE(campaign_.onExterInstanceSender(3));  // the player's level is too low for this one
  EXPECT_FALSE(ui_->isModuleShow(Modules::DungeonModule.name));
  EXPECT_TRUE(campaign_.onExterInstanceSender(1));
  EXPECT_EQ(opened(), (DungeonTarget{DungeonTarget::ADVENTURE, 1}));
  campaign_.onExterInstanceSender(0);
  EXPECT_EQ(opened(), (DungeonTarget{DungeonTarget::CHAPTER, 103}));
}

TEST_F(CampaignTest, aChapterLetsInWhoHasTheRankForIt) {
  constexpr int lacking = 3;
  server_.give({{GamePowerConfig::Resource, Power::POWER_militaryRank, -lacking}});
  passTime(0.1);
  campaign_.onExterInstanceSender(0);
  EXPECT_EQ(opened(), (DungeonTarget{DungeonTarget::CHAPTER, 102}));
  battles_.startBattleReq({.type = BattleType::level, .id = next, .infos = {{1, 101, 900}}});
  passTime(0.2);
  EXPECT_FALSE(battles_.getCurBattle());
}

}  // namespace
