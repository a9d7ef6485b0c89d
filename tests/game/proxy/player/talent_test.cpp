#include "game/proxy/army/army_test.h"
#include "game/proxy/player/talent_proxy.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class TalentTest : public ArmyTest {
 protected:
  TalentProxy& talents_ = proxy<TalentProxy>();
};

TEST_F(TalentTest, makesItsSoldiersStronger) {
  logInWith({}, R"("talentInfo": [{"talentId": 101, "talentLv": 2}, {"talentId": 501, "talentLv": 1},
                              {"talentId": 502, "talentLv": 0}])");
  EXPECT_THAT(talents_.getSoldierPowerMap(101), ElementsAre(Pair(12, 200)));  // 砺刃: all 刀兵
  EXPECT_THAT(talents_.getSoldierPowerMap(103),
              ElementsAre(Pair(6, 50), Pair(12, 200)));  // 精锐: from the third tier on
  EXPECT_THAT(talents_.getSoldierPowerMap(201), IsEmpty());
  EXPECT_GT(power_.getPowerListValue(101)[12], power_.getPowerListValue(101, false)[12]);

  receive(390001, R"({"rs": 0, "talentId": 101})");
  receive(390001, R"({"rs": 0, "talentId": 102})");
  EXPECT_EQ(talents_.getTalentInfoById(101)->talentLv, 3);
  EXPECT_THAT(talents_.getSoldierPowerMap(201), ElementsAre(Pair(12, 100)));

  receive(390002, R"({"rs": -1})");
  EXPECT_TRUE(talents_.getTalentInfoById(101));
  receive(390002, R"({"rs": 0})");
  EXPECT_THAT(talents_.getSoldierPowerMap(101), IsEmpty());
}

TEST_F(TalentTest, hasOneFormationInUseInEachClass) {
  logInWith({}, R"("talentInfo": [{"talentId": 402, "talentLv": 1, "talentState": 1}])");
  receive(390001, R"({"rs": 0, "talentId": 201})");
  receive(390001, R"({"rs": 0, "talentId": 202})");
  EXPECT_EQ(talents_.getTalentInfoById(201)->talentState, TalentInfo::AT_REST);
  EXPECT_EQ(talents_.getCurSequenceIcon(), 1);
  receive(390003, R"({"rs": 0, "talentId": 201})");
  EXPECT_EQ(talents_.getTalentInfoById(202)->talentState, TalentInfo::AT_REST);
  EXPECT_EQ(talents_.getTalentInfoById(201)->talentState, TalentInfo::IN_USE);
  EXPECT_EQ(talents_.getCurSequenceIcon(), 2);  // the formation in use lets 刀兵 strike first
  EXPECT_EQ(talents_.getTalentInfoById(402)->talentState, TalentInfo::AT_REST);
}

}  // namespace
