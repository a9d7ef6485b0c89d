// The screen of the world boss: his health, the armies that run at him, and what keeps the player from sending his own.
#include "game/proxy/war/battle_proxy.h"
#include "modules/war/world_boss/world_boss_panel.h"

#include "game/modules/war.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "modules/module_test.h"
#include "modules/war/world_boss/world_boss_team_set_panel.h"
#include "platform/scene/digit_label.h"

namespace {

using enum WorldBossProxy::Command;

TEST(BossBars, theBarThatTheBossIsLosingIsShown) {
  constexpr int64_t fullHealth = 6000;
  const struct {
    int64_t health;
    int barsLeft;
    double percentOfBar;
  } cases[] = {{6000, 6, 100}, {5500, 6, 50}, {4960, 5, 96}, {4030, 5, 3}, {1000, 1, 100}, {0, 0, 0}, {9000, 6, 100}};
  for (auto [health, barsLeft, percentOfBar] : cases) {
    const BossBars bars = BossBars::of(health, fullHealth);
    EXPECT_EQ(bars.left, barsLeft) << health;
    EXPECT_NEAR(bars.percent, percentOfBar, 0.01) << health;
  }
  EXPECT_EQ(BossBars::of(5, 0).left, 0);
}

class WorldBossScreenTest : public ModuleTest {
 protected:
  static constexpr int broadFigure = 503, slimFigure = 501;  // of bosses
  static constexpr auto ownLane = "Panel_My";                // beside those of the others: "Panel_1" to "Panel_3"

  void openBoss(int figure = broadFigure) {
    open({});
    announceBoss(1, ServerActivityInfo::OPEN);
    state_.openModule(Modules::WorldBossModule);
    passTime(2);

    const Json boss{{"rs", 0},
                    {"activityId", 1},
                    {"state", WorldBossInfo::FIGHTING},
                    {"endTime", 30},  // the boss has almost got away
                    {"endActivityTime", 400},
                    {"totalHp", 6000},
                    {"nowHp", 6000},
                    {"name", "牛王"},
                    {"bossIcon", figure},
                    {"teamIcon", 101},
                    {"members", {{{"post", 1}, {"typeid", 101}, {"num", 50}}}}};
    receive(GET_BOSS, boss);
    passTime(0.1);
  }
  Node& widget(const std::string& path) {
    return screen(Modules::WorldBossModule).getPanel<WorldBossPanel>().getPanelRoot().find(path);
  }
  void tap(const std::string& path) {
    passTime(1);
    Taps::press(widget(path));
    passTime(0.05);
  }

  bool isArmyIn(const std::string& lane) { return widget("scene/" + lane).isVisible(); }
  // The places on the screen of the numbers that show the damage.
  std::vector<Rect> damageNumbers() {
    std::vector<Rect> boxes;
    for (auto& child : widget("scene/bossPanel").children())
      if (dynamic_cast<DigitLabel*>(child.get())) boxes.push_back(child->worldBox());
    return boxes;
  }
  bool isBattleShown() const { return state_.isModuleShow(Modules::BattleModule); }

  static void announceBoss(int activityId, ServerActivityInfo::State state) {
    const Json boss{{"activityId", activityId}, {"type", int(ServerAction::WORLD_BOSS)}, {"state", int(state)}};
    receive(BattleActivityProxy::ACTIVITIES_CHANGED, Json{{"infos", Json::array({boss})}});
  }
  static void receiveHits(int count, const std::string& by = "关羽", int64_t damage = 70) {
    Json infos = Json::array();
    for (int i = 0; i < count; ++i) infos.push_back({{"icon", 101}, {"damage", damage + i}, {"name", by}});
    receive(HITS_CAME, Json{{"myRank", 3}, {"nowHp", 5000}, {"infos", infos}});
  }
  static void receiveBattle() {
    receive(BattleProxy::FIGHT, R"({"rc": 0, "battle": {"id": 9, "type": 7, "puppets": [], "rounds": []}})");
  }
};

TEST_F(WorldBossScreenTest, threeArmiesRunAndTheOthersLeaveNumbers) {
  openBoss();
  receiveHits(5);
  EXPECT_TRUE(isArmyIn("Panel_1"));
  EXPECT_FALSE(isArmyIn("Panel_2"));

  passTime(0.5);
  EXPECT_TRUE(isArmyIn("Panel_2") && isArmyIn("Panel_3"));
  EXPECT_FALSE(isArmyIn(ownLane));
  EXPECT_EQ(damageNumbers().size(), 2u);

  passTime(4);
  EXPECT_FALSE(isArmyIn("Panel_1"));
  receiveHits(1, proxy<RoleProxy>().getRoleName());
  EXPECT_FALSE(isArmyIn("Panel_1")) << "the player's own army has a lane of its own";
}

TEST_F(WorldBossScreenTest, greatDamageIsSeenToItsLastFigure) {
  openBoss();
  receiveHits(20, "吕布", 150'000'000);
  size_t seen = 0;
  for (int i = 0; i < 40; ++i) {
    passTime(0.1);
    for (const Rect& number : damageNumbers()) {
      ++seen;
      EXPECT_LE(number.right(), 640);
    }
  }
  EXPECT_GT(seen, 17u);
}

TEST_F(WorldBossScreenTest, theBattleFollowsTheArmy) {
  openBoss();
  tap("down/attackBtn");
  EXPECT_TRUE(isArmyIn(ownLane));

  receiveBattle();
  passTime(0.5);
  EXPECT_FALSE(isBattleShown());
  passTime(3);
  EXPECT_TRUE(isBattleShown());
}

TEST_F(WorldBossScreenTest, anArmyWaitsUntilTheOneBeforeItHasArrived) {
  openBoss(slimFigure);  // the way to him is longer than the rest that an army takes
  tap("down/attackBtn");
  receive(ATTACK, R"({"activityId": 1, "state": 2})");
  receiveBattle();
  passTime(1.7);

  tap("down/attackBtn");
  EXPECT_FALSE(proxy<WorldBossProxy>().isRequesting()) << "the battle of the second would take the place of the first";
  passTime(1);
  EXPECT_TRUE(isBattleShown());
}

TEST_F(WorldBossScreenTest, theBattleIsShownThoughTheBossDiesMeanwhile) {
  openBoss();
  tap("down/attackBtn");
  receiveBattle();
  receive(BOSS_GONE, R"({"activityId": 1, "isKill": 1, "killerName": ["关羽", "张飞"]})");
  passTime(0.5);
  EXPECT_EQ(textOf(widget("infoPanel/count")), "×0") << "the boss falls, and has no health bar left";
  EXPECT_TRUE(isBattleShown());

  passTime(3);
  EXPECT_TRUE(widget("descPanel").isVisible());
  EXPECT_FALSE(widget("scene/bossPanel").isVisible());
}

TEST_F(WorldBossScreenTest, theOwnArmyStaysAtHomeWhenItMayNotAttack) {
  const struct {
    const char* reason;
    int bossState;
    Json fields;  // that tell the reason, if the boss's state doesn't
  } cases[] = {{"the boss has not come yet", WorldBossInfo::PREPARING, Json::object()},
               {"the server attacks for the player", WorldBossInfo::FIGHTING, {{"autoFight", 1}}},
               {"there is no team", WorldBossInfo::FIGHTING, {{"members", Json::array()}}},
               {"the boss is gone", WorldBossInfo::OVER, Json::object()},
               {"the team rests", WorldBossInfo::FIGHTING, {{"coldDownTime", 30}}}};
  openBoss();
  for (const auto& [reason, bossState, fields] : cases) {
    Json boss{{"rs", 0},
              {"activityId", 1},
              {"state", bossState},
              {"totalHp", 6},
              {"nowHp", 6},
              {"bossIcon", broadFigure},
              {"members", {{{"post", 1}, {"typeid", 101}, {"num", 50}}}}};
    boss.update(fields);
    receive(GET_BOSS, boss);

    tap("down/attackBtn");
    EXPECT_FALSE(proxy<WorldBossProxy>().isRequesting()) << reason;
  }
}

TEST_F(WorldBossScreenTest, noTeamIsPreparedForABossThatTheServerHasNotSent) {
  openBoss();
  auto isTeamShown = [this] { return screen(Modules::WorldBossModule).isShown<WorldBossTeamSetPanel>(); };

  announceBoss(0, ServerActivityInfo::CLOSED);
  tap("down/setBtn");
  EXPECT_FALSE(isTeamShown()) << "another boss is announced";

  Json snapshot = world_.player.snapshot();
  snapshot.erase("serverActivityInfo");
  logInAgain(snapshot);
  tap("down/setBtn");
  EXPECT_FALSE(isTeamShown()) << "there is none after a new login";
}

}  // namespace
