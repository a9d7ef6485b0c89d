// The military institute, where each arm climbs ranks and levels.
#include "game/proxy/city/military_proxy.h"

#include "game/proxy/city/city_test.h"
#include "game/receive.h"

namespace {

using testing::IsEmpty;

constexpr int kCavalry = SoldierDefine::SOLDIER_TYPE_CAVALRY, kInfantry = SoldierDefine::SOLDIER_TYPE_INFANTRY;
constexpr int kPikemen = SoldierDefine::SOLDIER_TYPE_PIKEMAN, kArchers = SoldierDefine::SOLDIER_TYPE_ARCHER;

class MilitaryTest : public CityTest {
 protected:
  MilitaryProxy& institute_ = proxy<MilitaryProxy>();
};

TEST_F(MilitaryTest, aNewRankKeepsWhatTheLastOneBrought) {
  constexpr int damage = SoldierDefine::POWER_damHurt;
  receive(LOGIN_SNAPSHOT, R"({"militaryInfo": [{"type": 3, "rank": 3, "level": 0}, {"type": 1, "rank": 1, "level": 0},
                                      {"type": 2, "rank": 6, "level": 20}, {"type": 4, "rank": 2, "level": 0}]})");
  auto bonusesOf = [](int arm, int rank, int level) {
    return MilitaryProxy::getAttriTableByConfigInfo(MilitaryProxy::getLevelConfigInfo(arm, level, rank));
  };

  EXPECT_THAT(institute_.getCurAttriTable(kCavalry), IsEmpty());
  EXPECT_EQ(institute_.getDiffAttriTable(kCavalry), bonusesOf(kCavalry, 1, 1));

  // The pikemen have risen to rank 3 after the last level of rank 2.
  auto last = bonusesOf(kPikemen, 2, 15);
  auto next = bonusesOf(kPikemen, 3, 1);
  EXPECT_EQ(institute_.getCurAttriTable(kPikemen), last);
  EXPECT_EQ(institute_.getDiffAttriTable(kPikemen)[damage], next[damage] - last[damage]);

  EXPECT_GT(institute_.getDiffAttriTable(kArchers).at(damage), 0) << "the first level of rank 2 adds damage, too";

  EXPECT_EQ(institute_.getNextLastCtrlByType(kCavalry), 2);
  EXPECT_EQ(institute_.getNextLastCtrlByType(kInfantry), 0) << "there is no higher rank";
  EXPECT_THAT(institute_.getDiffAttriTable(kInfantry), IsEmpty());
  EXPECT_EQ(institute_.getActionStateByType(kInfantry), MilitaryAction::RANK);
}

TEST_F(MilitaryTest, anArmRisesOnlyIfTheServerGrantsIt) {
  EventCounter changed(AppEvent::PROXY_MILITARY_UPDATE);

  receive(MilitaryProxy::LIGHT_MARK, R"({"rs": -1, "info": {"type": 2, "rank": 1, "level": 4}})");
  EXPECT_EQ(institute_.getMilitaryInfoByType(kInfantry).level, 0);

  receive(MilitaryProxy::LIGHT_MARK, R"({"rs": 0, "info": {"type": 2, "rank": 1, "level": 4}})");
  EXPECT_EQ(institute_.getMilitaryInfoByType(kInfantry).level, 4);
  EXPECT_EQ(changed.times, 1);
}

TEST_F(MilitaryTest, marksHaveThePicturesOfTheirRank) {
  struct Mark {
    int arm = 0, rank = 0, slot = 0;
    bool isLit = false;
  };
  auto pictureOf = [](const Mark& mark) {
    return MilitaryProxy::getStagePosImgId(mark.arm, mark.rank, mark.isLit, mark.slot);
  };
  EXPECT_EQ(pictureOf({.arm = kCavalry, .rank = 2, .slot = 1}), "120");

  // These ranks share their pictures, which come in two sizes.
  EXPECT_EQ(pictureOf({.arm = kCavalry, .rank = 4, .slot = 4, .isLit = true}), "14611");
  EXPECT_EQ(pictureOf({.arm = kCavalry, .rank = 4, .slot = 5, .isLit = true}), "14601");
  EXPECT_EQ(pictureOf({.arm = kPikemen, .rank = 6, .slot = 5}), "34610");
  EXPECT_EQ(pictureOf({.arm = kPikemen, .rank = 6, .slot = 6}), "34600");
}

}  // namespace
