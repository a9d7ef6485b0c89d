#include "game/proxy/army/army_test.h"
#include "game/proxy/player/talent_proxy.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

using enum TalentProxy::Command;

// Rows of WarBookTalent.
constexpr int kInfantryAttack = 101, kCavalryAttack = 102;
constexpr int kInfantryFirst = 201, kCavalryFirst = 202, kAllInTurn = 402;  // formations
constexpr int kEliteStrikes = 501, kEliteGuard = 502;                       // for all soldiers from grade 3 on

// Rows of ArmKindsConfig.
constexpr int kInfantry = 101, kInfantryGrade3 = 103, kCavalry = 201;

class TalentTest : public ArmyTest {
 protected:
  void logInWithTalents(const std::vector<TalentInfo>& learnt) {
    Json list = Json::array();
    for (const auto& [talent, level, state] : learnt)
      list.push_back({{"talentId", talent}, {"talentLv", level}, {"talentState", state}});
    logInWith({}, R"("talentInfo": )" + list.dump());
  }
  // The server's answer to a request that concerns this talent.
  static void grant(int request, int talent) { receive(request, Json{{"rs", 0}, {"talentId", talent}}); }
  int stateOf(int talent) const { return talents_.getTalentInfoById(talent)->talentState; }

  TalentProxy& talents_ = proxy<TalentProxy>();
};

TEST_F(TalentTest, aTalentMakesItsSoldiersStronger) {
  logInWithTalents({{kInfantryAttack, 2}, {kEliteStrikes, 1}, {kEliteGuard, 0}});
  EXPECT_THAT(talents_.getSoldierPowerMap(kInfantry), ElementsAre(Pair(Power::POWER_atkRate, 200)));
  EXPECT_THAT(talents_.getSoldierPowerMap(kInfantryGrade3),
              ElementsAre(Pair(Power::POWER_critRate, 50), Pair(Power::POWER_atkRate, 200)));
  EXPECT_THAT(talents_.getSoldierPowerMap(kCavalry), IsEmpty());
  constexpr bool isHeld = true;  // for soldiers whom the player doesn't have, talents don't count
  EXPECT_GT(power_.getPowerListValue(kInfantry, isHeld)[Power::POWER_atkRate],
            power_.getPowerListValue(kInfantry, !isHeld)[Power::POWER_atkRate]);

  grant(RAISE_TALENT, kInfantryAttack);
  grant(RAISE_TALENT, kCavalryAttack);
  EXPECT_EQ(talents_.getTalentInfoById(kInfantryAttack)->talentLv, 3);
  EXPECT_THAT(talents_.getSoldierPowerMap(kCavalry), ElementsAre(Pair(Power::POWER_atkRate, 100)));

  receive(RESET_TALENTS, R"({"rs": -1})");
  EXPECT_TRUE(talents_.getTalentInfoById(kInfantryAttack));
  receive(RESET_TALENTS, R"({"rs": 0})");
  EXPECT_THAT(talents_.getSoldierPowerMap(kInfantry), IsEmpty());
}

TEST_F(TalentTest, aClassHasAtMostOneFormationInUse) {
  logInWithTalents({{kAllInTurn, 1, TalentInfo::AT_REST}});

  grant(RAISE_TALENT, kInfantryFirst);
  grant(RAISE_TALENT, kCavalryFirst);
  EXPECT_EQ(stateOf(kInfantryFirst), TalentInfo::AT_REST);
  constexpr int byTheRules = 1, infantryFirst = 2;  // icons
  EXPECT_EQ(talents_.getCurSequenceIcon(), byTheRules);

  grant(USE_FORMATION, kCavalryFirst);
  grant(USE_FORMATION, kInfantryFirst);
  EXPECT_EQ(stateOf(kCavalryFirst), TalentInfo::AT_REST);
  EXPECT_EQ(stateOf(kInfantryFirst), TalentInfo::IN_USE);
  EXPECT_EQ(talents_.getCurSequenceIcon(), infantryFirst);
  EXPECT_EQ(stateOf(kAllInTurn), TalentInfo::AT_REST);
}

}  // namespace
