#include "game/proxy/city/military_proxy.h"

#include "game/proxy/city/city_test.h"
#include "game/receive.h"

namespace {

using testing::IsEmpty;

class MilitaryTest : public CityTest {
 protected:
  MilitaryProxy& institute_ = proxy<MilitaryProxy>();
};

TEST_F(MilitaryTest, aNewRankKeepsWhatTheLastOneBrought) {
  receive(LOGIN_SNAPSHOT, R"({"militaryInfo": [{"type": 3, "rank": 3, "level": 0}, {"type": 1, "rank": 1, "level": 0},
                                      {"type": 2, "rank": 6, "level": 20}, {"type": 4, "rank": 2, "level": 0}]})");
  EXPECT_THAT(institute_.getCurAttriTable(1), IsEmpty());
  EXPECT_EQ(institute_.getDiffAttriTable(1),
            institute_.getAttriTableByConfigInfo(institute_.getLevelConfigInfo(1, 1, 1)));

  auto last = institute_.getAttriTableByConfigInfo(institute_.getLevelConfigInfo(3, 15, 2));
  auto next = institute_.getAttriTableByConfigInfo(institute_.getLevelConfigInfo(3, 1, 3));
  EXPECT_EQ(institute_.getCurAttriTable(3), last);
  EXPECT_EQ(institute_.getDiffAttriTable(3)[44], next[44] - last[44]);

  EXPECT_GT(institute_.getDiffAttriTable(4).at(44), 0) << "the first level of rank 2 adds no damage";

  EXPECT_EQ(institute_.getNextLastCtrlByType(1), 2);
  EXPECT_EQ(institute_.getNextLastCtrlByType(2), 0);  // there is no higher rank
  EXPECT_THAT(institute_.getDiffAttriTable(2), IsEmpty());
  EXPECT_EQ(institute_.getActionStateByType(2), MilitaryAction::RANK);
}

TEST_F(MilitaryTest, takesTheServersAnswer) {
  EventCounter changed(AppEvent::PROXY_MILITARY_UPDATE);
  receive(510000, R"({"rs": -1, "info": {"type": 2, "rank": 1, "level": 4}})");
  EXPECT_EQ(institute_.getMilitaryInfoByType(2).level, 0);
  receive(510000, R"({"rs": 0, "info": {"type": 2, "rank": 1, "level": 4}})");
  EXPECT_EQ(institute_.getMilitaryInfoByType(2).level, 4);
  EXPECT_EQ(changed.times, 1);
}

TEST_F(MilitaryTest, namesTheMarksOfItsStage) {
  EXPECT_EQ(MilitaryProxy::getStagePosImgId(1, 2, false, 1), "120");
  EXPECT_EQ(MilitaryProxy::getStagePosImgId(1, 4, true, 4), "14611");
  EXPECT_EQ(MilitaryProxy::getStagePosImgId(1, 4, true, 5), "14601");
  EXPECT_EQ(MilitaryProxy::getStagePosImgId(3, 6, false, 5), "34610");
  EXPECT_EQ(MilitaryProxy::getStagePosImgId(3, 6, false, 6), "34600");
}

}  // namespace
