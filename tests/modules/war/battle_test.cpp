// Battles on the screen: every report comes to its end, whatever it holds.
#include "game/battle_type.h"
#include "game/modules/war.h"
#include "game/proxy/war/battle_proxy.h"
#include "modules/module_test.h"
#include "modules/subjects.h"
#include "modules/war/battle/battle_panel.h"
#include "modules/war/battle/battle_result_panel.h"
#include "platform/core/scheduler.h"
#include "platform/scene/digit_label.h"
#include "platform/scene/pictures.h"
#include "server/fight.h"

namespace {

class BattleScreenTest : public ModuleTest {
 protected:
  BattleScreenTest() : ModuleTest(addWarModules) {}

  void show(const Json& report) {
    receive(50000, report.dump());
    passTime(1);  // the clouds have gone
  }
  static Json puppet(int index, int hp, int num = 10) {
    return {{"attr", {{"index", index}, {"hp", hp}, {"num", num}, {"modelList", 101}}}};
  }
  static Json report(Json puppets, Json rounds, int type = BattleType::level) {
    return {{"rc", 0}, {"battle", {{"id", 7}, {"type", type}, {"puppets", puppets}, {"rounds", rounds}}}};
  }
  static Json strike(int by, int at, int damage, int skill = 101) {
    Json blood{{"state", 1}, {"delta", damage}};
    return {{"index", by},
            {"skillId", skill},
            {"targets", {{{"index", at}, {"num", 1}, {"bloods", Json::array({blood})}}}}};
  }

  BasicPanel* panel(std::string_view name) {
    BasicModule* module = state_.getModule(Modules::BattleModule.name);
    return module ? module->getPanel(name) : nullptr;
  }
  bool isDecided() { return panel(BattleResultPanel::NAME)->isOpen(); }
  std::string health(int camp) {
    Text& text = panel(BattlePanel::NAME)->getPanelRoot().find("headPanel/hpTxt" + std::to_string(camp));
    return text.text();
  }
  static std::vector<Rect> numbers(const Node& n) {  // that are seen, where they are on the screen
    std::vector<Rect> all;
    if (!n.isVisible()) return all;
    if (dynamic_cast<const DigitLabel*>(&n)) all.push_back(n.worldBox());
    for (const auto& child : n.children()) std::ranges::copy(numbers(*child), std::back_inserter(all));
    return all;
  }
  bool stands(int slot) {
    return panel(BattlePanel::NAME)
        ->getPanelRoot()
        .find("field/mapPanel/indexPanel" + std::to_string(slot))
        ->isVisible();
  }
};

TEST_F(BattleScreenTest, aWholeFight) {
  open({});
  FightOrder order{.type = BattleType::kill, .left = monsters(10301), .right = monsters(10206)};
  order.left.adviser = order.right.adviser = 401;
  FightResult result = fight(order);
  result.id = 7;
  show(result.report());
  EXPECT_GT(Scheduler::timeScale(), 1);
  for (int seconds = 0; seconds < 90 && !isDecided(); ++seconds) passTime(1);
  EXPECT_TRUE(isDecided());
  EXPECT_EQ(Scheduler::timeScale(), 1);
  EXPECT_EQ(health(result.won ? 2 : 1), "0");
}

// The clouds part half a second later, and nobody wants to see a black field between them.
TEST_F(BattleScreenTest, theGroundIsReadWhileTheCloudsDrawTogether) {
  open({});
  receive(50000, report({puppet(11, 100), puppet(21, 100)}, Json::array()).dump());
  passTime(0.3);
  EXPECT_TRUE(TextureCache::isReady("bg/battle/101/bg.webp"));
}

// Whatever a report leaves out or gets wrong costs a round at most: the fight still comes to its end.
TEST_F(BattleScreenTest, nobodyIsWaitedForInVain) {
  open({});
  Json two{puppet(11, 100), puppet(21, 100)};
  Json skilless = strike(11, 21, 10, 999);
  Json burnt{{"index", 11}, {"skillId", 0}};
  burnt["startRoleBuffs"] = {{{"index", 21}, {"attrMaps", {{{"key", 2}, {"delta", -100}}}}}};
  const struct {
    const char* what;
    Json report;
  } cases[] = {{"nobody at all", report(Json::array(), Json::array())},
               {"an empty slot", report({puppet(11, 100), puppet(21, 100, 0)}, {strike(11, 21, 5), strike(21, 11, 5)})},
               {"a slot that doesn't exist", report(two, {strike(11, 77, 5), strike(35, 21, 5)})},
               {"who has fallen", report(two, {strike(11, 21, 500), strike(11, 21, 5), strike(21, 11, 5)})},
               {"an unknown skill", report(two, Json::array({skilless}))},
               {"fallen by fire", report(two, {burnt, strike(11, 21, 5), strike(11, 21, 5)})}};
  for (auto& c : cases) {
    show(c.report);
    for (int i = 0; i < 30 && !isDecided(); ++i) passTime(1);
    EXPECT_TRUE(isDecided()) << c.what;
    state_.closeModule({Modules::BattleModule});
    passTime(0.5);
  }
}

TEST_F(BattleScreenTest, whoHasBurntToDeathFalls) {
  open({});
  Json burnt{{"index", 11}, {"skillId", 0}};
  burnt["startRoleBuffs"] = {{{"index", 21}, {"attrMaps", {{{"key", 2}, {"delta", -100}}}}}};
  show(report({puppet(11, 100), puppet(21, 100), puppet(22, 100)}, {burnt, strike(11, 22, 5), strike(11, 22, 5)}));
  passTime(2);
  EXPECT_TRUE(stands(21));
  passTime(4);
  EXPECT_FALSE(stands(21));
  EXPECT_TRUE(stands(22));
}

TEST_F(BattleScreenTest, ofABossHeAloneCounts) {
  open({});
  show(report({puppet(11, 100), puppet(21, 70), puppet(25, 500)}, {strike(11, 21, 50), strike(11, 25, 120)},
              BattleType::lord_boss));
  EXPECT_EQ(health(2), "500");
  for (int i = 0; i < 30 && !isDecided(); ++i) passTime(1);
  EXPECT_EQ(health(2), "380");
}

TEST_F(BattleScreenTest, largeNumbersReachNeitherEachOtherNorTheEdge) {
  open({});
  constexpr int health = 9'000'000;
  constexpr int damage = 7'654'321;
  Json puppets = Json::array({puppet(11, 100)});
  Json round = strike(11, 21, damage);
  for (int slot = 21; slot <= 26; ++slot) {
    puppets.push_back(puppet(slot, health));
    if (slot > 21) round["targets"].push_back(strike(11, slot, damage)["targets"][0]);
  }
  show(report(puppets, Json::array({round})));
  size_t most = 0;
  for (int i = 0; i < 100 && !isDecided(); ++i) {
    passTime(0.1);
    const auto boxes = numbers(panel(BattlePanel::NAME)->getPanelRoot());
    most = std::max(most, boxes.size());
    for (size_t one = 0; one < boxes.size(); ++one) {
      EXPECT_LE(boxes[one].right(), 640);
      for (size_t other = 0; other < one; ++other) EXPECT_FALSE(boxes[one].overlaps(boxes[other]));
    }
  }
  EXPECT_EQ(most, 6u);
}

TEST_F(BattleScreenTest, theSpeedEndsWithTheBattle) {
  open({});
  show(report({puppet(11, 100), puppet(21, 100)}, Json::array({strike(11, 21, 5)})));
  EXPECT_EQ(Scheduler::timeScale(), 1.6);
  state_.closeModule({Modules::BattleModule});
  EXPECT_EQ(Scheduler::timeScale(), 1);
}

TEST_F(BattleScreenTest, oneThatNobodyWantsToWatch) {
  open({});
  Json skipped = report({puppet(11, 100), puppet(21, 100)}, Json::array({strike(11, 21, 5)}));
  skipped["saveTraffic"] = 1;
  show(skipped);
  EXPECT_TRUE(isDecided());
  EXPECT_FALSE(stands(11));
  state_.closeModule({Modules::BattleModule});
  passTime(0.5);
  skipped["rc"] = 2;  // this fight has to be seen, and closes by itself
  show(skipped);
  passTime(1);
  EXPECT_TRUE(stands(11));
  for (int i = 0; i < 30 && state_.isModuleShow(Modules::BattleModule.name); ++i) passTime(1);
  EXPECT_FALSE(state_.isModuleShow(Modules::BattleModule.name));
}

}  // namespace
