#include "game/proxy/army/army_test.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

using testing::ElementsAre;

class PartsTest : public ArmyTest {
 protected:
  PartsTest() { server_.play("veteran"); }  // at level 60
  std::vector<int> kinds() const {
    std::vector<int> all;
    for (const OrdnanceInfo& part : parts_.getOrdnanceUnEquipInfos()) all.push_back(part.typeid_);
    return all;
  }
  int held(int item) const { return bag_.getItemNumByType(item); }
  PartsProxy& parts_ = proxy<PartsProxy>();
  static constexpr int FOOT = 2, HORSE = 1;
};

TEST_F(PartsTest, addsToItsArmWhatTheTableSays) {
  logInWith({}, R"("odInfos": [
      {"id": 1, "typeid": 4101, "type": 1, "part": 1, "quality": 5, "strgthlv": 2, "remoulv": 1, "position": 1, "strength": 90},
      {"id": 2, "typeid": 4105, "type": 1, "part": 5, "quality": 5, "position": 1, "strength": 5},
      {"id": 3, "typeid": 4102, "type": 1, "part": 2, "quality": 5},
      {"id": 4, "typeid": 2108, "type": 1, "part": 8, "quality": 3},
      {"id": 5, "typeid": 4102, "type": 1, "part": 2, "quality": 5, "strength": 40}])");
  auto texts = [](const OrdnanceInfo& part) {
    std::string all;
    for (const PartsBonus& bonus : PartsProxy::getBonuses(part)) all += bonus.shortName() + bonus.text() + " ";
    return all;
  };
  EXPECT_EQ(texts(*parts_.getInfoById(1)), "生命20.25% ");
  EXPECT_EQ(texts(*parts_.getInfoById(2)), "生命1.5% 防护0.9 ");
  auto sums = parts_.getSoldierTypePowerMap(HORSE);
  EXPECT_EQ(sums[SoldierDefine::POWER_hpMaxRate], 2025 + 150);
  EXPECT_EQ(sums[SoldierDefine::POWER_defend], 90);
  EXPECT_EQ(sums[SoldierDefine::POWER_atkRate], 0) << "one that lies in the warehouse";
  EXPECT_EQ(parts_.getStrength(HORSE), 95);
  EXPECT_EQ(parts_.getSoldierTypePowerMap(FOOT)[SoldierDefine::POWER_hpMaxRate], 0);

  EXPECT_TRUE(parts_.isFillable(HORSE, 2));
  EXPECT_EQ(parts_.getRecommendedParts(HORSE, 2)->id, 5) << "the stronger of two that are equally good";
  EXPECT_FALSE(parts_.isFillable(HORSE, 1)) << "worn";
  EXPECT_FALSE(parts_.isFillable(HORSE, 8)) << "open at level 60 alone";
}

TEST_F(PartsTest, isWornOnePieceAtATime) {
  logIn();
  EventCounter changed(AppEvent::PARTS_UPDATE_INFO);
  EventCounter refused(AppEvent::PARTS_REFUSED);
  EXPECT_EQ(parts_.getRecommendedParts(FOOT, 6)->id, 813);
  EXPECT_TRUE(parts_.ordnanceEquipedReq(813));
  EXPECT_FALSE(parts_.ordnanceEquipedReq(814)) << "the first one has no answer yet";
  EXPECT_EQ(awaitMessage(), "军械已装配");
  EXPECT_EQ(changed.times, 1);
  EXPECT_EQ(parts_.getWorn(FOOT, 6)->id, 813);
  EXPECT_EQ(proxy<RedPointProxy>().getRedPointNum(RedPointType::ORDNANCE), int(kinds().size()));

  parts_.ordnanceEquipedReq(814);
  awaitMessage();
  EXPECT_EQ(parts_.getWorn(FOOT, 6)->id, 814) << "in place of the other";
  parts_.ordnanceUnwieldReq(814);
  EXPECT_EQ(awaitMessage(), "军械已卸下");
  EXPECT_FALSE(parts_.getWorn(FOOT, 6));

  parts_.ordnanceEquipedReq(7);
  EXPECT_EQ(awaitMessage(), "该军械无法装配");
  EXPECT_EQ(refused.times, 1);
  EXPECT_TRUE(parts_.ordnanceEquipedReq(813)) << "a refusal frees the way";
}

TEST_F(PartsTest, isImproved) {
  logIn();
  EventCounter tried(AppEvent::PROXY_PARTS_STRENG);
  int64_t silver = attribute(Power::POWER_tael);
  parts_.ordnanceStrengthenReq(800, 2);
  EXPECT_EQ(awaitMessage(), "强化成功");
  EXPECT_EQ(parts_.getInfoById(800)->strgthlv, 31);
  EXPECT_EQ(held(4019), 10);
  EXPECT_LT(attribute(Power::POWER_tael), silver);
  for (int i = 0; i < 3 && tried.last.rs == 0; ++i) {
    parts_.ordnanceStrengthenReq(800, 0);
    awaitMessage();
  }
  EXPECT_EQ(tried.last.rs, PartsProxy::STRENGTHEN_FAILED);
  EXPECT_EQ(ui_->messages.back(), "强化失败，再接再厉");

  int level = parts_.getInfoById(801)->strgthlv;
  parts_.ordnanceRemouldReq(801, true);
  EXPECT_EQ(awaitMessage(), "改造成功");
  EXPECT_EQ(parts_.getInfoById(801)->remoulv, 4);
  EXPECT_EQ(parts_.getInfoById(801)->strgthlv, level) << "drawings keep its strength";
  parts_.ordnanceRemouldReq(803, false);
  awaitMessage();
  EXPECT_EQ(parts_.getInfoById(803)->strgthlv, 16 - 3);

  EventCounter evolved(AppEvent::PARTS_EVOLVED);
  int parts4015 = held(4015);
  parts_.ordnanceEvolveReq(800);
  EXPECT_EQ(awaitMessage(), "进化成功");
  EXPECT_FALSE(parts_.getInfoById(800));
  const OrdnanceInfo* better = parts_.getInfoById(evolved.last.into);
  ASSERT_TRUE(better);
  EXPECT_EQ(better->typeid_, 4201);
  EXPECT_EQ(parts_.getWorn(FOOT, 1), better);
  EXPECT_EQ(held(4015), parts4015 + 155);
}

TEST_F(PartsTest, isMadeOfPiecesAndResolved) {
  logIn();
  parts_.pieceCompoundReq(212);  // one piece is missing
  EXPECT_EQ(awaitMessage(), "合成成功");
  EXPECT_EQ(parts_.getPieceNumByID(212), 0);
  EXPECT_EQ(parts_.getPieceNumByID(PartsProxy::UNIVERSAL_PIECE), 1);
  EXPECT_THAT(kinds(), testing::Contains(3102));

  int filings = held(4018);
  parts_.pieceResolveReq({221}, false);
  EXPECT_EQ(awaitMessage(), "碎片分解成功");
  EXPECT_EQ(held(4018), filings + 300);
  parts_.pieceResolveReq({221, 112}, true);
  awaitMessage();
  EXPECT_EQ(held(4018), filings + 7 * 300 + 4 * 100);
  parts_.ordnanceResolveReq({823, 824});
  EXPECT_EQ(awaitMessage(), "军械分解成功");
  EXPECT_FALSE(parts_.getInfoById(824));

  EventCounter exchanged(AppEvent::PARTS_SPAR_CHANGE_INFO);
  int spar = held(4301);
  int used = parts_.getSparExchangeTimeByID(6);
  for (int i = 0; i < 4; ++i) {
    parts_.sparExchangeReq(6);
    awaitMessage();
  }
  EXPECT_EQ(ui_->messages.back(), "今日兑换次数已用完");
  EXPECT_EQ(exchanged.times, 3);
  EXPECT_EQ(parts_.getSparExchangeTimeByID(6), used + 3);
  EXPECT_EQ(held(4301), spar - 3 * 200);
  parts_.resetCountSyncData();
  EXPECT_EQ(parts_.getSparExchangeTimeByID(6), 0);
}

// Deliveries that come between the answer and the part say nothing about it.
TEST_F(PartsTest, isToldOnceItHasArrived) {
  logInWith({}, R"("odInfos": [{"id": 1, "typeid": 4101, "type": 1, "part": 1, "quality": 5}])");
  parts_.ordnanceEquipedReq(1);
  receive(130104, R"({"rs": 0})");
  receive(THINGS_DELIVERED,
          R"({"odpInfos": [{"typeid": 112, "num": 3}], "odInfos": [{"id": 2, "typeid": 2101, "type": 1, "part": 1}]})");
  EXPECT_THAT(ui_->messages, ElementsAre());
  receive(THINGS_DELIVERED,
          R"({"odInfos": [{"id": 1, "typeid": 4101, "type": 1, "part": 1, "quality": 5, "position": 1}]})");
  EXPECT_THAT(ui_->messages, ElementsAre("军械已装配"));
}

}  // namespace
