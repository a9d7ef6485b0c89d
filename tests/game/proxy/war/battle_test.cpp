// Fights against the stand-in server, whose rule decides them.
#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/modules/war.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/war/team_detail_proxy.h"
#include "server/fight.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using enum BattleProxy::Command;

constexpr int kInfantry = 101, kArchers = 401;

class BattleTest : public CityTest {
 protected:
  void SetUp() override { logIn(); }

  void receiveReport(int result, int type, int64_t id) {
    server_.push(FIGHT, Json{{"rc", result}, {"type", type}, {"battle", {{"type", type}, {"id", id}}}}.dump());
    passTime(0.1);
  }
  bool isBattleOpen() const { return ui_->isModuleShow(Modules::BattleModule.name); }
  int64_t shownBattle() const { return battles_.getCurBattle() ? battles_.getCurBattle()->battle.id : 0; }  // 0: none

  static constexpr int won = BattleReport::LEFT_WON, lost = BattleReport::RIGHT_WON;
  const FightRequest request_{.type = BattleType::level, .id = 1101, .infos = {{2, kInfantry, 60}, {5, kArchers, 60}}};
  BattleProxy& battles_ = proxy<BattleProxy>();
};

TEST_F(BattleTest, aFightCostsAndGainsWhenItWasSeen) {
  EventCounter ended(AppEvent::PROXY_BATTLE_END);
  const int64_t experienceBefore = attribute(Power::POWER_exp);
  battles_.startBattleReq(request_);
  passTime(0.2);
  ASSERT_TRUE(isBattleOpen());
  EXPECT_EQ(battles_.getCurBattle()->rc, won);
  EXPECT_EQ(attribute(Power::POWER_exp), experienceBefore);

  const int64_t battle = shownBattle();
  closeBattle();
  EXPECT_EQ(ended.last.id, battle);
  EXPECT_GT(attribute(Power::POWER_exp), experienceBefore);
}

TEST_F(BattleTest, oneBattleFollowsTheOther) {
  constexpr int first = 7, second = 8;
  receiveReport(won, BattleType::level, first);
  receiveReport(lost, BattleType::level, second);
  EXPECT_EQ(shownBattle(), first) << "the second one waits until the player has seen this one";

  server_.forgetSent();
  closeBattle();
  EXPECT_TRUE(server_.wasSent(END_FIGHT, R"({"id": 7})"));
  EXPECT_EQ(shownBattle(), second);

  battles_.replay(first);
  EXPECT_TRUE(isBattleOpen()) << "this report is gone, so nothing changes";
  battles_.replay(second);
  closeBattle();
  EXPECT_TRUE(isBattleOpen());
  EXPECT_EQ(shownBattle(), second);
  closeBattle();
  EXPECT_FALSE(isBattleOpen());
}

TEST_F(BattleTest, aWaitingBattleOutlivesTheLink) {
  receiveReport(won, BattleType::level, 7);
  receiveReport(won, BattleType::level, 8);
  logIn();
  EXPECT_EQ(shownBattle(), 7);
  closeBattle();
  EXPECT_EQ(shownBattle(), 8);
}

TEST_F(BattleTest, aRefusedFightIsNotShownAndOneOfOthersNotConfirmed) {
  constexpr int refused = -1, fightOfOthers = 2;
  EventCounter refusals(AppEvent::PROXY_BATTLE_REFUSED);
  receiveReport(refused, BattleType::level, 7);
  EXPECT_FALSE(isBattleOpen());
  EXPECT_EQ(refusals.times, 1);

  receiveReport(fightOfOthers, BattleType::level, 7);
  server_.forgetSent();
  closeBattle();
  EXPECT_THAT(takeSentCommands(), IsEmpty());
}

TEST_F(BattleTest, aFightWithTheWorldBossWaitsForItsScreen) {
  battles_.startWorldBossAttack();
  receiveReport(won, BattleType::world_boss, 7);
  receiveReport(won, BattleType::world_boss, 8);
  EXPECT_FALSE(isBattleOpen());
  battles_.getWorldBossBattle();
  EXPECT_EQ(shownBattle(), 8);
  closeBattle();
  battles_.getWorldBossBattle();
  EXPECT_FALSE(isBattleOpen());

  battles_.startWorldBossAttack();
  receiveReport(won, BattleType::world_boss, 9);
  GameProxys::endRequests();
  battles_.getWorldBossBattle();
  EXPECT_FALSE(isBattleOpen()) << "when the link is lost the next login tells what the player has won";
}

// A sortie shows the power of both sides: a player who trusts in it should mostly be right, whatever soldiers he sends.
// The enemy's power is also what he is advised to have.
TEST_F(BattleTest, theStrongerSideWins) {
  int fights = 0, wonAsStrong = 0, lostWithHalf = 0;
  for (Row group : ConfigDataManager::table(ConfigData::MonsterGroupConfig)) {
    const Army enemy = monsters(group.num("ID"));
    const int model = ConfigDataManager::find(ConfigData::MonsterConfig, enemy.troops.at(0).typeId).num("model");
    const int grade = model % 100;

    for (int arm = 1; arm <= 4; ++arm) {
      Army own;
      own.initiative = enemy.initiative - 1;
      for (int post = 1; post <= 6; ++post) own.troops.push_back({post, 100 * arm + grade, 100});
      const auto plainPower = double(powerOf(own));
      auto winsWith = [&](double power) {
        own.strength = power / plainPower;
        return fight({.type = BattleType::level, .left = own, .right = enemy}).won;
      };

      ++fights;
      wonAsStrong += winsWith(group.num("force"));
      lostWithHalf += !winsWith(group.num("force") / 2);
    }
  }
  EXPECT_GT(wonAsStrong, fights * 8 / 10);
  EXPECT_GT(lostWithHalf, fights * 8 / 10);
}

TEST_F(BattleTest, thePlayerSkipsTheFightsThatHeHasChosen) {
  auto stageIn = [](int adventure) {
    return ConfigDataManager::find(ConfigData::AdventureEventConfig, {{"chapter", adventure}}).num("ID");
  };
  BattleProxy::setAutoBattle(BattleType::explore, stageIn(1), true);

  const struct {
    int adventure, type;
    const char* sent;
  } cases[] = {{1, BattleType::explore, R"({"saveTraffic": 1})"},
               {2, BattleType::explore, R"({"saveTraffic": 0})"},
               {1, BattleType::arena, R"({"type": 3, "saveTraffic": 0})"}};
  for (const auto& [adventure, type, sent] : cases) {
    server_.forgetSent();
    battles_.startBattleReq({.type = type, .id = stageIn(adventure), .infos = request_.infos});
    passTime(0.1);
    EXPECT_TRUE(server_.wasSent(FIGHT, sent)) << adventure << ' ' << type;
    if (isBattleOpen()) closeBattle();
  }

  logIn();
  EXPECT_FALSE(BattleProxy::isAutoBattle(BattleType::explore, stageIn(1)));
}

// ---- the sortie

class SortieTest : public BattleTest {
 protected:
  // The screen from which the sortie was opened. It first shows an attack of its own: `begin_` starts the fight then.
  SortieHost host() {
    return {.isOpen = handler(this, [this] { return isSortieOpen_; }),
            .onFightCallback = handler(this, [this](const Handler<void()>& begin) { begin_ = begin; }),
            .onCloseCallback = handler(this, [this] { isSortieOpen_ = false; })};
  }

  bool isSortieOpen_ = true;
  Handler<void()> begin_;
  TeamDetailProxy& sortie_ = proxy<TeamDetailProxy>();
};

TEST_F(SortieTest, theServerApprovesAFight) {
  server_.answer(TeamDetailProxy::CHECK_FIGHT, R"({"rs": -3})");
  sortie_.askToFight(request_, host());
  passTime(0.1);
  EXPECT_TRUE(isSortieOpen_);
  EXPECT_FALSE(begin_);

  server_.answerByRules(TeamDetailProxy::CHECK_FIGHT);
  sortie_.askToFight(request_, host());
  passTime(0.1);
  EXPECT_FALSE(isSortieOpen_);
  ASSERT_TRUE(begin_);
  EXPECT_FALSE(isBattleOpen());
  begin_();
  passTime(0.1);
  EXPECT_TRUE(isBattleOpen());
  closeBattle();

  begin_ = {};
  sortie_.askToFight(request_, host());
  passTime(0.1);
  EXPECT_FALSE(begin_) << "the sortie was closed before the answer";
}

TEST_F(SortieTest, aFightThatWasGivenUpDoesNotStart) {
  FightRequest other = request_;
  other.id = 1103;
  server_.beLate(0.5);
  sortie_.askToFight(request_, host());
  sortie_.giveUpFight();
  sortie_.askToFight(other, host());
  passTime(1.5);
  EXPECT_FALSE(begin_) << "the second request wasn't sent: the first one had no answer yet";

  sortie_.askToFight(other, host());
  passTime(1.5);
  EXPECT_TRUE(begin_);
}

TEST_F(SortieTest, theLegionAsksAnotherService) {
  FightRequest legionFight = request_;
  legionFight.type = BattleType::legion;
  server_.answer(TeamDetailProxy::CHECK_LEGION_FIGHT, R"({"rs": 0})");
  server_.forgetSent();

  sortie_.askToFight(legionFight, host());
  passTime(0.1);
  begin_();
  passTime(0.1);
  EXPECT_THAT(takeSentCommands(), ElementsAre(TeamDetailProxy::CHECK_LEGION_FIGHT, FIGHT_STRONGHOLD));
}

TEST_F(SortieTest, aSweepTellsWhatIsLeft) {
  EventCounter energyTold(AppEvent::PROXY_TILI_UPDATE);
  EventCounter swept(AppEvent::PROXY_SWEPT);
  server_.answer(TeamDetailProxy::SWEEP, R"({"rs": 0, "continue": 1, "soldierInfo": [{"typeid": 101, "num": 55}]})");
  sortie_.sweepOnce(request_);
  passTime(0.1);
  EXPECT_EQ(proxy<SoldierProxy>().getSoldierCountById(kInfantry), 55);
  EXPECT_EQ(energyTold.last, attribute(Power::POWER_energy));
  EXPECT_EQ(swept.last.result.continue_, 1);

  server_.answer(TeamDetailProxy::SWEEP, R"({"rs": -1})");
  sortie_.sweepOnce(request_);
  passTime(0.1);
  EXPECT_EQ(swept.last.result.rs, -1);
  EXPECT_EQ(energyTold.times, 1);
}

TEST_F(SortieTest, aSweepGoesOnUntilTheEnergyIsUsedUp) {
  constexpr int goesOn = 0, noEnergyLeft = 1, refused = -1;
  EventCounter swept(AppEvent::PROXY_SWEPT);
  server_.give({{GamePowerConfig::Resource, Power::POWER_energy, 2 - attribute(Power::POWER_energy)}});

  std::vector<int> runs;  // what each of them tells of the next one
  for (int run = 0; run < 3; ++run) {
    sortie_.sweepOnce(request_);
    passTime(0.2);
    const SweepResult& result = swept.last.result;
    runs.push_back(result.rs == 0 ? result.continue_ : refused);
  }
  EXPECT_THAT(runs, ElementsAre(goesOn, noEnergyLeft, refused));
}

}  // namespace
