// The screen of the world boss: his health, the armies that run at him, and what keeps the player from sending his own.
#include "modules/war/world_boss/world_boss_panel.h"

#include "game/battle_type.h"
#include "game/modules/war.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "modules/module_test.h"
#include "modules/subjects.h"
#include "modules/war/world_boss/world_boss_team_set_panel.h"
#include "platform/scene/digit_label.h"

namespace {

TEST(BossBars, showTheOneThatHeIsLosing) {
  const struct {
    int64_t now;
    int left;
    double percent;
  } cases[] = {{6000, 6, 100}, {5500, 6, 50}, {4960, 5, 96}, {4030, 5, 3}, {1000, 1, 100}, {0, 0, 0}, {9000, 6, 100}};
  for (auto& c : cases) {
    BossBars bars = BossBars::of(c.now, 6000);
    EXPECT_EQ(bars.left, c.left) << c.now;
    EXPECT_NEAR(bars.percent, c.percent, 0.01) << c.now;
  }
  EXPECT_EQ(BossBars::of(5, 0).left, 0);
}

class WorldBossScreenTest : public ModuleTest {
 protected:
  WorldBossScreenTest() : ModuleTest(addWarModules) {}

  void meet(int bossState, int figure = 503) {
    open({});
    receive(310000, R"({"infos": [{"activityId": 1, "type": 201, "state": 1}]})");
    state_.openModule({Modules::WorldBossModule});
    passTime(2);
    Json info{{"rs", 0},
              {"activityId", 1},
              {"state", bossState},
              {"endTime", 30},  // he has almost got away
              {"endActivityTime", 400},
              {"totalHp", 6000},
              {"nowHp", 6000},
              {"name", "牛王"},
              {"bossIcon", figure},
              {"teamIcon", 101},
              {"members", {{{"post", 1}, {"typeid", 101}, {"num", 50}}}}};
    receive(320000, info.dump());
    passTime(0.1);
  }
  Node& widget(const std::string& path) {
    return state_.getModule(Modules::WorldBossModule.name)->getPanel<WorldBossPanel>().getPanelRoot().find(path);
  }
  void press(const std::string& path) {
    passTime(1);
    Taps::press(widget(path));
    passTime(0.05);
  }
  bool marches(const std::string& lane) { return widget("scene/" + lane).isVisible(); }
  std::vector<Rect> numbers() {  // of damage, where they are on the screen
    std::vector<Rect> all;
    for (auto& child : widget("scene/bossPanel").children())
      if (dynamic_cast<DigitLabel*>(child.get())) all.push_back(child->worldBox());
    return all;
  }
  static void hits(int count, const std::string& by = "关羽", int64_t damage = 70) {
    Json infos = Json::array();
    for (int i = 0; i < count; ++i) infos.push_back({{"icon", 101}, {"damage", damage + i}, {"name", by}});
    receive(320004, Json{{"myRank", 3}, {"nowHp", 5000}, {"infos", infos}}.dump());
  }
  static void report() { receive(50000, R"({"rc": 0, "battle": {"id": 9, "type": 7, "puppets": [], "rounds": []}})"); }
  bool isBattleShown() const { return state_.isModuleShow(Modules::BattleModule.name); }
};

TEST_F(WorldBossScreenTest, threeArmiesRunAndTheOthersLeaveNumbers) {
  meet(WorldBossInfo::FIGHTING);
  hits(5);
  EXPECT_TRUE(marches("Panel_1"));
  EXPECT_FALSE(marches("Panel_2"));
  passTime(0.5);
  EXPECT_TRUE(marches("Panel_2") && marches("Panel_3"));
  EXPECT_FALSE(marches("Panel_My"));
  EXPECT_EQ(numbers().size(), 2u);
  passTime(4);
  EXPECT_FALSE(marches("Panel_1"));
  hits(1, proxy<RoleProxy>().getRoleName());
  EXPECT_FALSE(marches("Panel_1")) << "the player's own army has a lane of its own";
}

TEST_F(WorldBossScreenTest, greatDamageIsSeenToItsLastFigure) {
  meet(WorldBossInfo::FIGHTING);
  hits(20, "吕布", 150'000'000);
  size_t seen = 0;
  for (int i = 0; i < 40; ++i) {
    passTime(0.1);
    for (const Rect& number : numbers()) {
      ++seen;
      EXPECT_LE(number.right(), 640);
    }
  }
  EXPECT_GT(seen, 17u);
}

TEST_F(WorldBossScreenTest, theBattleFollowsTheArmy) {
  meet(WorldBossInfo::FIGHTING);
  press("down/attackBtn");
  EXPECT_TRUE(marches("Panel_My"));
  report();
  passTime(0.5);
  EXPECT_FALSE(isBattleShown());
  passTime(3);
  EXPECT_TRUE(isBattleShown());
}

TEST_F(WorldBossScreenTest, anArmyWaitsUntilTheOneBeforeItHasArrived) {
  meet(WorldBossInfo::FIGHTING, 501);  // a slim one: the way to him is longer than the rest
  press("down/attackBtn");
  receive(320001, R"({"activityId": 1, "state": 2})");
  report();
  passTime(1.7);
  press("down/attackBtn");
  EXPECT_FALSE(proxy<WorldBossProxy>().isRequesting()) << "the battle of the second would take the place of the first";
  passTime(1);
  EXPECT_TRUE(isBattleShown());
}

TEST_F(WorldBossScreenTest, theBattleIsShownThoughTheBossDiesMeanwhile) {
  meet(WorldBossInfo::FIGHTING);
  press("down/attackBtn");
  report();
  receive(320005, R"({"activityId": 1, "isKill": 1, "killerName": ["关羽", "张飞"]})");
  passTime(0.5);
  EXPECT_EQ(widget("infoPanel").find<Text>("count").text(), "×0");  // while he falls
  EXPECT_TRUE(isBattleShown());
  passTime(3);
  EXPECT_TRUE(widget("descPanel").isVisible());
  EXPECT_FALSE(widget("scene/bossPanel").isVisible());
}

TEST_F(WorldBossScreenTest, whatKeepsAnArmyAtHome) {
  const struct {
    const char* what;
    int state;
    Json more;
  } cases[] = {{"he has not come yet", WorldBossInfo::PREPARING, {}},
               {"the server attacks for the player", WorldBossInfo::FIGHTING, {{"autoFight", 1}}},
               {"there is no team", WorldBossInfo::FIGHTING, {{"members", Json::array()}}},
               {"it rests", WorldBossInfo::FIGHTING, {{"coldDownTime", 30}}},
               {"he is gone", WorldBossInfo::OVER, {}}};
  meet(WorldBossInfo::FIGHTING);
  for (auto& c : cases) {
    Json info{{"rs", 0},
              {"activityId", 1},
              {"state", c.state},
              {"totalHp", 6},
              {"nowHp", 6},
              {"bossIcon", 503},
              {"members", {{{"post", 1}, {"typeid", 101}, {"num", 50}}}}};
    if (!c.more.is_null()) info.update(c.more);
    receive(320000, info.dump());
    press("down/attackBtn");
    EXPECT_FALSE(marches("Panel_My")) << c.what;
  }
}

TEST_F(WorldBossScreenTest, aBossWhomTheServerHasNotToldOfIsntMet) {
  meet(WorldBossInfo::FIGHTING);
  auto isTeamShown = [this] {
    press("down/setBtn");
    return state_.getModule(Modules::WorldBossModule.name)->getPanel<WorldBossTeamSetPanel>().isVisible();
  };
  receive(310000, R"({"infos": [{"type": 201}]})");
  EXPECT_FALSE(isTeamShown()) << "another boss is announced";
  Json snapshot = world_.player.snapshot();
  snapshot.erase("serverActivityInfo");
  logInAgain(snapshot);
  EXPECT_FALSE(isTeamShown()) << "there is none after a new login";
}

}  // namespace
