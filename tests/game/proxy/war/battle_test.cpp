// Fights against the stand-in server, whose rule decides them.
#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/game_config.h"
#include "game/modules/war.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/war/team_detail_proxy.h"
#include "server/fight.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class BattleTest : public CityTest {
 protected:
  void SetUp() override { logIn(); }

  // What the battle screen does when it is closed.
  void close() {
    auto shown = battles_.getCurBattle();
    ui_->closeModule({Modules::BattleModule});
    battles_.onBattleClosed(*shown);
    passTime(0.2);
  }
  void report(int rc, int type, int64_t id) {
    server_.push(50000, Json{{"rc", rc}, {"type", type}, {"battle", {{"type", type}, {"id", id}}}}.dump());
    passTime(0.1);
  }
  bool isOpen() const { return ui_->isModuleShow(Modules::BattleModule.name); }
  int64_t shown() const { return battles_.getCurBattle() ? battles_.getCurBattle()->battle.id : 0; }

  const FightRequest request_{.type = BattleType::level, .id = 1101, .infos = {{2, 101, 60}, {5, 401, 60}}};
  BattleProxy& battles_ = proxy<BattleProxy>();
};

TEST_F(BattleTest, aFightCostsAndGainsWhenItWasSeen) {
  EventCounter ended(AppEvent::PROXY_BATTLE_END);
  int64_t experience = attribute(Power::POWER_exp);
  battles_.startBattleReq(request_);
  passTime(0.2);
  ASSERT_TRUE(isOpen());
  EXPECT_EQ(battles_.getCurBattle()->rc, BattleReport::LEFT_WON);
  EXPECT_EQ(attribute(Power::POWER_exp), experience);
  int64_t id = shown();
  close();
  EXPECT_EQ(ended.last.id, id);
  EXPECT_GT(attribute(Power::POWER_exp), experience);
}

TEST_F(BattleTest, oneBattleFollowsTheOther) {
  report(0, BattleType::level, 7);
  report(1, BattleType::level, 8);  // comes while the first is being watched
  EXPECT_EQ(shown(), 7);
  server_.forgetSent();
  close();
  EXPECT_TRUE(server_.wasSent(50001, R"({"id": 7})"));
  EXPECT_EQ(shown(), 8);
  battles_.replay(7);  // this report is gone
  EXPECT_TRUE(isOpen());
  battles_.replay(8);
  close();
  EXPECT_TRUE(isOpen());
  EXPECT_EQ(shown(), 8);
  close();
  EXPECT_FALSE(isOpen());
}

TEST_F(BattleTest, aWaitingBattleOutlivesTheLink) {
  report(0, BattleType::level, 7);
  report(0, BattleType::level, 8);
  logIn();
  EXPECT_EQ(shown(), 7);
  close();
  EXPECT_EQ(shown(), 8);
}

TEST_F(BattleTest, noBattleToSee) {
  EventCounter refused(AppEvent::PROXY_BATTLE_REFUSED);
  report(-1, BattleType::level, 7);
  EXPECT_FALSE(isOpen());
  EXPECT_EQ(refused.times, 1);
  report(2, BattleType::level, 7);  // a battle without a result has nothing to confirm
  server_.forgetSent();
  close();
  EXPECT_THAT(takeSentCommands(), IsEmpty());
}

TEST_F(BattleTest, theWorldBossIsSeenFirst) {
  battles_.startWorldBossAttack();
  report(0, BattleType::world_boss, 7);
  report(0, BattleType::world_boss, 8);
  EXPECT_FALSE(isOpen());
  battles_.getWorldBossBattle();
  EXPECT_EQ(shown(), 8);
  close();
  battles_.getWorldBossBattle();
  EXPECT_FALSE(isOpen());

  battles_.startWorldBossAttack();
  report(0, BattleType::world_boss, 9);
  GameProxys::endRequests();
  battles_.getWorldBossBattle();
  EXPECT_FALSE(isOpen()) << "when the link is lost the next login tells what it has won";
}

// A sortie shows the power of both sides: a player who trusts in it should mostly be right, whatever soldiers he sends.
// The enemy's power is also what he is advised to have.
TEST_F(BattleTest, theStrongerSideWins) {
  int fights = 0, won = 0, lost = 0;
  for (Row group : ConfigDataManager::table(ConfigData::MonsterGroupConfig)) {
    Army foe = monsters(group.num("ID"));
    int model = ConfigDataManager::find(ConfigData::MonsterConfig, foe.troops.at(0).typeId).num("model");
    for (int arm = 1; arm <= 4; ++arm) {
      Army own;
      for (int post = 1; post <= 6; ++post) own.troops.push_back({post, 100 * arm + model % 100, 100});
      auto wins = [&](double power) {
        own.initiative = power > group.num("force") ? foe.initiative : foe.initiative - 1;
        own.strength = 1;
        own.strength = power / double(powerOf(own));
        return fight({.type = BattleType::level, .left = own, .right = foe}).won;
      };
      ++fights;
      won += wins(group.num("force"));
      lost += !wins(group.num("force") / 2);
    }
  }
  EXPECT_GT(won, fights * 8 / 10);
  EXPECT_GT(lost, fights * 8 / 10);
}

TEST_F(BattleTest, whatThePlayerSkips) {
  auto stageIn = [](int adventure) {
    return ConfigDataManager::find(ConfigData::AdventureEventConfig, {{"chapter", adventure}}).num("ID");
  };
  BattleProxy::setAutoBattle(BattleType::explore, stageIn(1), true);
  struct {
    int adventure, type;
    const char* sent;
  } cases[] = {{1, BattleType::explore, R"({"saveTraffic": 1})"},
               {2, BattleType::explore, R"({"saveTraffic": 0})"},
               {1, BattleType::arena, R"({"type": 3, "saveTraffic": 0})"}};
  for (auto& c : cases) {
    server_.forgetSent();
    battles_.startBattleReq({.type = c.type, .id = stageIn(c.adventure), .infos = request_.infos});
    passTime(0.1);
    EXPECT_TRUE(server_.wasSent(50000, c.sent)) << c.adventure << ' ' << c.type;
    if (isOpen()) close();
  }
  logIn();
  EXPECT_FALSE(BattleProxy::isAutoBattle(BattleType::explore, stageIn(1)));
}

// ---- the sortie

class SortieTest : public BattleTest {
 protected:
  SortieHost host() {
    return {.isOpen = handler(this, [this] { return isVisible_; }),
            .onFightCallback = handler(this, [this](const Handler<void()>& start) { begin_ = start; }),
            .onCloseCallback = handler(this, [this] { isVisible_ = false; })};
  }
  bool isVisible_ = true;
  Handler<void()> begin_;
  TeamDetailProxy& sortie_ = proxy<TeamDetailProxy>();
};

TEST_F(SortieTest, theServerApprovesAFight) {
  server_.answer(60002, R"({"rs": -3})");
  sortie_.askToFight(request_, host());
  passTime(0.1);
  EXPECT_TRUE(isVisible_);
  EXPECT_FALSE(begin_);

  server_.answerByRules(60002);
  sortie_.askToFight(request_, host());
  passTime(0.1);
  EXPECT_FALSE(isVisible_);
  ASSERT_TRUE(begin_);  // the map shows its own attack first
  EXPECT_FALSE(isOpen());
  begin_();
  passTime(0.1);
  EXPECT_TRUE(isOpen());
  close();

  begin_ = {};
  sortie_.askToFight(request_, host());  // the sortie is closed before the answer
  passTime(0.1);
  EXPECT_FALSE(begin_);
}

TEST_F(SortieTest, aFightThatWasGivenUpDoesNotStart) {
  server_.beLate(0.5);
  sortie_.askToFight(request_, host());
  sortie_.giveUpFight();
  FightRequest other = request_;
  other.id = 1103;
  sortie_.askToFight(other, host());  // is sent when the first request has its answer
  passTime(1.5);
  EXPECT_FALSE(begin_);
  sortie_.askToFight(other, host());
  passTime(1.5);
  EXPECT_TRUE(begin_);
}

TEST_F(SortieTest, theLegionAsksAnotherService) {
  FightRequest legion = request_;
  legion.type = BattleType::legion;
  server_.answer(270001, R"({"rs": 0})");
  server_.forgetSent();
  sortie_.askToFight(legion, host());
  passTime(0.1);
  begin_();
  passTime(0.1);
  EXPECT_THAT(takeSentCommands(), ElementsAre(270001, 270002));
}

TEST_F(SortieTest, aSweepTellsWhatIsLeft) {
  EventCounter energy(AppEvent::PROXY_TILI_UPDATE);
  EventCounter runs(AppEvent::PROXY_SWEPT);
  server_.answer(60005, R"({"rs": 0, "continue": 1, "soldierInfo": [{"typeid": 101, "num": 55}]})");
  sortie_.sweepOnce(request_);
  passTime(0.1);
  EXPECT_EQ(proxy<SoldierProxy>().getSoldierCountById(101), 55);
  EXPECT_EQ(energy.last, attribute(Power::POWER_energy));
  EXPECT_EQ(runs.last.result.continue_, 1);
  server_.answer(60005, R"({"rs": -1})");
  sortie_.sweepOnce(request_);
  passTime(0.1);
  EXPECT_EQ(runs.last.result.rs, -1);
  EXPECT_EQ(energy.times, 1);
}

TEST_F(SortieTest, aSweepGoesOnUntilTheEnergyIsUsedUp) {
  EventCounter heard(AppEvent::PROXY_SWEPT);
  std::vector<int> runs;
  server_.give({{GamePowerConfig::Resource, Power::POWER_energy, 2 - attribute(Power::POWER_energy)}});
  for (int run = 0; run < 3; ++run) {
    sortie_.sweepOnce(request_);
    passTime(0.2);
    runs.push_back(heard.last.result.rs == 0 ? heard.last.result.continue_ : -1);
  }
  EXPECT_THAT(runs, ElementsAre(0, 1, -1));
}

}  // namespace
