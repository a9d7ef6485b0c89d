// Battles on the screen: every report comes to its end, whatever it holds.
#include "game/battle_type.h"
#include "game/modules/war.h"
#include "game/proxy/war/battle_proxy.h"
#include "modules/module_test.h"
#include "modules/war/battle/battle_panel.h"
#include "modules/war/battle/battle_result_panel.h"
#include "platform/core/scheduler.h"
#include "platform/scene/digit_label.h"
#include "platform/scene/pictures.h"
#include "server/fight.h"

namespace {

// Places on the field, by the camp and its post. Each camp has six posts for its troops.
enum Slot { LEFT_1 = 11, RIGHT_1 = 21, RIGHT_2, RIGHT_5 = 25, RIGHT_6 };

class BattleScreenTest : public ModuleTest {
 protected:
  // What a report is made of.
  static Json troop(int slot, int health, int soldiers = 10) {
    return {{"attr", {{"index", slot}, {"hp", health}, {"num", soldiers}, {"modelList", 101}}}};
  }
  static Json strike(int slot, int targetSlot, int damage, int skill = 101) {
    const Json blood{{"state", 1}, {"delta", damage}};
    const Json target{{"index", targetSlot}, {"num", 1}, {"bloods", Json::array({blood})}};
    return {{"index", slot}, {"skillId", skill}, {"targets", Json::array({target})}};
  }
  // A round in which nobody strikes, but the troop loses 100 health.
  static Json burn(int slot) {
    Json round{{"index", LEFT_1}, {"skillId", 0}};
    round["startRoleBuffs"] = {{{"index", slot}, {"attrMaps", {{{"key", RoleBuffs::Change::HP}, {"delta", -100}}}}}};
    return round;
  }
  static Json report(const Json& troops, const Json& rounds, int type = BattleType::level) {
    return {{"rc", 0}, {"battle", {{"id", 7}, {"type", type}, {"puppets", troops}, {"rounds", rounds}}}};
  }

  void showBattle(const Json& report) {
    receive(BattleProxy::FIGHT, report);
    passTime(1);  // the clouds have gone
  }
  void closeBattle() {
    state_.closeModule(Modules::BattleModule);
    passTime(0.5);
  }
  void waitForResult(int mostSeconds = 30) {
    for (int i = 0; i < mostSeconds && !isDecided(); ++i) passTime(1);
  }

  template <class P>
  P& panel() {
    return screen(Modules::BattleModule).getPanel<P>();
  }
  Node& field() { return panel<BattlePanel>().getPanelRoot(); }
  bool isDecided() { return panel<BattleResultPanel>().isOpen(); }
  std::string healthOf(BattleConst::BattleCamp camp) {
    return textOf(field(), "headPanel/hpTxt" + std::to_string(camp));
  }
  bool isStanding(int slot) { return field().find("field/mapPanel/indexPanel" + std::to_string(slot))->isVisible(); }
  // The places on the screen of all numbers that are seen below the node.
  static std::vector<Rect> seenNumbers(const Node& node) {
    std::vector<Rect> boxes;
    if (!node.isVisible()) return boxes;
    if (dynamic_cast<const DigitLabel*>(&node)) boxes.push_back(node.worldBox());
    for (const auto& child : node.children()) std::ranges::copy(seenNumbers(*child), std::back_inserter(boxes));
    return boxes;
  }
};

TEST_F(BattleScreenTest, aWholeFightEndsWithNoHealthLeftToTheLoser) {
  open({});
  constexpr int guardsOfChangan = 10301, guardsOfHulao = 10206;  // rows of MonsterGroupConfig
  constexpr int faZheng = 401;                                   // a row of CounsellorConfig
  FightOrder order{.type = BattleType::kill, .left = monsters(guardsOfChangan), .right = monsters(guardsOfHulao)};
  order.left.adviser = order.right.adviser = faZheng;
  FightResult result = fight(order);
  result.id = 7;

  showBattle(result.report());
  EXPECT_GT(Scheduler::timeScale(), 1);

  waitForResult(90);
  EXPECT_TRUE(isDecided());
  EXPECT_EQ(Scheduler::timeScale(), 1);
  EXPECT_EQ(healthOf(result.won ? BattleConst::Right : BattleConst::Left), "0");
}

// The clouds part half a second later, and nobody wants to see a black field between them.
TEST_F(BattleScreenTest, theGroundIsReadWhileTheCloudsDrawTogether) {
  open({});
  receive(BattleProxy::FIGHT, report({troop(LEFT_1, 100), troop(RIGHT_1, 100)}, Json::array()));
  passTime(0.3);
  EXPECT_TRUE(TextureCache::isReady("bg/battle/101/bg.webp"));
}

// Whatever a report leaves out or gets wrong costs a round at most.
TEST_F(BattleScreenTest, aFightComesToItsEndWhateverItsReportHolds) {
  open({});
  constexpr int unknownSkill = 999;
  const Json two{troop(LEFT_1, 100), troop(RIGHT_1, 100)};
  const struct {
    const char* what;
    Json report;
  } cases[] = {
      {"no troops", report(Json::array(), Json::array())},
      {"an empty slot",
       report({troop(LEFT_1, 100), troop(RIGHT_1, 100, 0)}, {strike(LEFT_1, RIGHT_1, 5), strike(RIGHT_1, LEFT_1, 5)})},
      {"slots that don't exist", report(two, {strike(LEFT_1, 77, 5), strike(35, RIGHT_1, 5)})},
      {"a fallen troop",
       report(two, {strike(LEFT_1, RIGHT_1, 500), strike(LEFT_1, RIGHT_1, 5), strike(RIGHT_1, LEFT_1, 5)})},
      {"an unknown skill", report(two, Json::array({strike(LEFT_1, RIGHT_1, 10, unknownSkill)}))},
      {"a troop that has burnt", report(two, {burn(RIGHT_1), strike(LEFT_1, RIGHT_1, 5), strike(LEFT_1, RIGHT_1, 5)})}};
  for (const auto& one : cases) {
    showBattle(one.report);
    waitForResult();
    EXPECT_TRUE(isDecided()) << one.what;
    closeBattle();
  }
}

TEST_F(BattleScreenTest, aTroopThatBurnsToDeathFalls) {
  open({});
  showBattle(report({troop(LEFT_1, 100), troop(RIGHT_1, 100), troop(RIGHT_2, 100)},
                    {burn(RIGHT_1), strike(LEFT_1, RIGHT_2, 5), strike(LEFT_1, RIGHT_2, 5)}));
  passTime(2);
  EXPECT_TRUE(isStanding(RIGHT_1));
  passTime(4);
  EXPECT_FALSE(isStanding(RIGHT_1));
  EXPECT_TRUE(isStanding(RIGHT_2));
}

TEST_F(BattleScreenTest, theHealthOfABossIsShownWithoutThatOfHisGuards) {
  open({});
  constexpr int guard = RIGHT_1, boss = RIGHT_5;
  showBattle(report({troop(LEFT_1, 100), troop(guard, 70), troop(boss, 500)},
                    {strike(LEFT_1, guard, 50), strike(LEFT_1, boss, 120)}, BattleType::lord_boss));
  EXPECT_EQ(healthOf(BattleConst::Right), "500");
  waitForResult();
  EXPECT_EQ(healthOf(BattleConst::Right), "380");
}

TEST_F(BattleScreenTest, largeNumbersReachNeitherEachOtherNorTheEdge) {
  open({});
  constexpr int health = 9'000'000;
  constexpr int damage = 7'654'321;
  Json troops = Json::array({troop(LEFT_1, 100)});
  Json strikeAtAll = strike(LEFT_1, RIGHT_1, damage);
  for (int slot = RIGHT_1; slot <= RIGHT_6; ++slot) {
    troops.push_back(troop(slot, health));
    if (slot > RIGHT_1) strikeAtAll["targets"].push_back(strike(LEFT_1, slot, damage)["targets"][0]);
  }
  showBattle(report(troops, Json::array({strikeAtAll})));

  size_t mostAtOnce = 0;
  for (int i = 0; i < 100 && !isDecided(); ++i) {
    passTime(0.1);
    const std::vector<Rect> numbers = seenNumbers(field());
    mostAtOnce = std::max(mostAtOnce, numbers.size());
    for (size_t one = 0; one < numbers.size(); ++one) {
      EXPECT_LE(numbers[one].right(), 640);
      for (size_t other = 0; other < one; ++other) EXPECT_FALSE(numbers[one].overlaps(numbers[other]));
    }
  }
  EXPECT_EQ(mostAtOnce, 6u);
}

TEST_F(BattleScreenTest, theSpeedEndsWithTheBattle) {
  open({});
  showBattle(report({troop(LEFT_1, 100), troop(RIGHT_1, 100)}, Json::array({strike(LEFT_1, RIGHT_1, 5)})));
  EXPECT_EQ(Scheduler::timeScale(), 1.6);
  state_.closeModule(Modules::BattleModule);
  EXPECT_EQ(Scheduler::timeScale(), 1);
}

TEST_F(BattleScreenTest, aPlayerWhoSkipsHisFightsStillSeesThoseOfOthers) {
  open({});
  Json skipped = report({troop(LEFT_1, 100), troop(RIGHT_1, 100)}, Json::array({strike(LEFT_1, RIGHT_1, 5)}));
  skipped["saveTraffic"] = 1;
  showBattle(skipped);
  EXPECT_TRUE(isDecided());
  EXPECT_FALSE(isStanding(LEFT_1));
  closeBattle();

  Json ofOthers = skipped;
  ofOthers["rc"] = 2;
  showBattle(ofOthers);
  passTime(1);
  EXPECT_TRUE(isStanding(LEFT_1));
  for (int i = 0; i < 30 && state_.isModuleShow(Modules::BattleModule); ++i) passTime(1);
  EXPECT_FALSE(state_.isModuleShow(Modules::BattleModule)) << "it closes by itself";
}

}  // namespace
