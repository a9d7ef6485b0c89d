// Ordnance: parts that the soldiers of an arm wear, and the pieces that parts are made of.
#include "game/proxy/army/army_test.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/player/red_point_proxy.h"

namespace {

using testing::ElementsAre;

constexpr int kCavalry = SoldierDefine::SOLDIER_TYPE_CAVALRY, kInfantry = SoldierDefine::SOLDIER_TYPE_INFANTRY;

constexpr int kComponents = 4015, kIronFilings = 4018, kStones = 4019, kSpar = 4301;  // items
constexpr int kBluePieces = 112, kVioletPieces = 212, kOtherVioletPieces = 221;

class PartsTest : public ArmyTest {
 protected:
  PartsTest() { server_.play("veteran"); }  // at level 60

  std::vector<int> kindsInWarehouse() const {
    std::vector<int> kinds;
    for (const OrdnanceInfo& part : parts_.getOrdnanceUnEquipInfos()) kinds.push_back(part.typeid_);
    return kinds;
  }
  int held(int item) const { return bag_.getItemNumByType(item); }

  PartsProxy& parts_ = proxy<PartsProxy>();
};

TEST_F(PartsTest, wornPartsAddToTheirArmWhatTheTableSays) {
  logInWith({}, R"("odInfos": [
      {"id": 1, "typeid": 4101, "type": 1, "part": 1, "quality": 5, "strgthlv": 2, "remoulv": 1, "position": 1, "strength": 90},
      {"id": 2, "typeid": 4105, "type": 1, "part": 5, "quality": 5, "position": 1, "strength": 5},
      {"id": 3, "typeid": 4102, "type": 1, "part": 2, "quality": 5},
      {"id": 4, "typeid": 2108, "type": 1, "part": 8, "quality": 3},
      {"id": 5, "typeid": 4102, "type": 1, "part": 2, "quality": 5, "strength": 40}])");
  auto bonusesOf = [this](int64_t id) {
    std::string texts;
    for (const PartsBonus& bonus : PartsProxy::getBonuses(*parts_.getInfoById(id)))
      texts += bonus.shortName() + bonus.text() + " ";
    return texts;
  };
  EXPECT_EQ(bonusesOf(1), "生命20.25% ");
  EXPECT_EQ(bonusesOf(2), "生命1.5% 防护0.9 ");

  auto sums = parts_.getSoldierTypePowerMap(kCavalry);
  EXPECT_EQ(sums[SoldierDefine::POWER_hpMaxRate], 2025 + 150);
  EXPECT_EQ(sums[SoldierDefine::POWER_defend], 90);
  EXPECT_EQ(sums[SoldierDefine::POWER_atkRate], 0) << "the parts that raise attack lie in the warehouse";
  EXPECT_EQ(parts_.getStrength(kCavalry), 95);
  EXPECT_EQ(parts_.getSoldierTypePowerMap(kInfantry)[SoldierDefine::POWER_hpMaxRate], 0);

  EXPECT_TRUE(parts_.isFillable(kCavalry, 2));
  EXPECT_EQ(parts_.getRecommendedParts(kCavalry, 2)->id, 5) << "the stronger of two that are equally good";
  EXPECT_FALSE(parts_.isFillable(kCavalry, 1)) << "a part is worn there";
  EXPECT_FALSE(parts_.isFillable(kCavalry, 8)) << "this place opens at level 60";
}

TEST_F(PartsTest, eachPlaceHoldsOnePart) {
  constexpr int place = 6;
  constexpr int64_t better = 813, worse = 814, notOwned = 7;
  logIn();
  EventCounter changed(AppEvent::PARTS_UPDATE_INFO);
  EventCounter refused(AppEvent::PARTS_REFUSED);
  EXPECT_EQ(parts_.getRecommendedParts(kInfantry, place)->id, better);
  EXPECT_TRUE(parts_.ordnanceEquipedReq(better));
  EXPECT_FALSE(parts_.ordnanceEquipedReq(worse)) << "the first request has no answer yet";
  EXPECT_EQ(awaitMessage(), "军械已装配");
  EXPECT_EQ(changed.times, 1);
  EXPECT_EQ(parts_.getWorn(kInfantry, place)->id, better);
  EXPECT_EQ(proxy<RedPointProxy>().getRedPointNum(RedPointType::ORDNANCE), int(kindsInWarehouse().size()));

  parts_.ordnanceEquipedReq(worse);
  awaitMessage();
  EXPECT_EQ(parts_.getWorn(kInfantry, place)->id, worse);
  parts_.ordnanceUnwieldReq(worse);
  EXPECT_EQ(awaitMessage(), "军械已卸下");
  EXPECT_FALSE(parts_.getWorn(kInfantry, place));

  parts_.ordnanceEquipedReq(notOwned);
  EXPECT_EQ(awaitMessage(), "该军械无法装配");
  EXPECT_EQ(refused.times, 1);
  EXPECT_TRUE(parts_.ordnanceEquipedReq(better)) << "after a refusal the next request can go";
}

TEST_F(PartsTest, partsAreStrengthenedRemouldedAndEvolved) {
  constexpr int64_t first = 800, second = 801, third = 803;
  logIn();
  EventCounter tried(AppEvent::PROXY_PARTS_STRENG);
  const int64_t silverBefore = attribute(Power::POWER_tael);
  parts_.ordnanceStrengthenReq(first, 2);
  EXPECT_EQ(awaitMessage(), "强化成功");
  EXPECT_EQ(parts_.getInfoById(first)->strgthlv, 31);
  EXPECT_EQ(held(kStones), 10);
  EXPECT_LT(attribute(Power::POWER_tael), silverBefore);

  // Without stones an attempt may fail.
  for (int i = 0; i < 3 && tried.last.rs == 0; ++i) {
    parts_.ordnanceStrengthenReq(first, 0);
    awaitMessage();
  }
  EXPECT_EQ(tried.last.rs, PartsProxy::STRENGTHEN_FAILED);
  EXPECT_EQ(ui_->messages.back(), "强化失败，再接再厉");

  constexpr bool withDrawings = true, withoutDrawings = false;
  const int strengthenedBefore = parts_.getInfoById(second)->strgthlv;
  parts_.ordnanceRemouldReq(second, withDrawings);
  EXPECT_EQ(awaitMessage(), "改造成功");
  EXPECT_EQ(parts_.getInfoById(second)->remoulv, 4);
  EXPECT_EQ(parts_.getInfoById(second)->strgthlv, strengthenedBefore);
  parts_.ordnanceRemouldReq(third, withoutDrawings);
  awaitMessage();
  EXPECT_EQ(parts_.getInfoById(third)->strgthlv, 16 - 3);

  EventCounter evolved(AppEvent::PARTS_EVOLVED);
  const int componentsBefore = held(kComponents);
  parts_.ordnanceEvolveReq(first);
  EXPECT_EQ(awaitMessage(), "进化成功");
  EXPECT_FALSE(parts_.getInfoById(first));
  const OrdnanceInfo* better = parts_.getInfoById(evolved.last.into);
  ASSERT_TRUE(better);
  EXPECT_EQ(better->typeid_, 4201);
  EXPECT_EQ(parts_.getWorn(kInfantry, 1), better);
  EXPECT_EQ(held(kComponents), componentsBefore + 155);
}

TEST_F(PartsTest, piecesPartsAndSparAreTurnedIntoOtherThings) {
  logIn();
  parts_.pieceCompoundReq(kVioletPieces);  // takes a universal piece for one that is missing
  EXPECT_EQ(awaitMessage(), "合成成功");
  EXPECT_EQ(parts_.getPieceNumByID(kVioletPieces), 0);
  EXPECT_EQ(parts_.getPieceNumByID(PartsProxy::UNIVERSAL_PIECE), 1);
  EXPECT_THAT(kindsInWarehouse(), testing::Contains(3102));

  constexpr bool all = true, one = false;
  const int filingsBefore = held(kIronFilings);
  parts_.pieceResolveReq({kOtherVioletPieces}, one);
  EXPECT_EQ(awaitMessage(), "碎片分解成功");
  EXPECT_EQ(held(kIronFilings), filingsBefore + 300);
  parts_.pieceResolveReq({kOtherVioletPieces, kBluePieces}, all);
  awaitMessage();
  EXPECT_EQ(held(kIronFilings), filingsBefore + 7 * 300 + 4 * 100);

  constexpr int64_t unworn = 823, alsoUnworn = 824;
  parts_.ordnanceResolveReq({unworn, alsoUnworn});
  EXPECT_EQ(awaitMessage(), "军械分解成功");
  EXPECT_FALSE(parts_.getInfoById(alsoUnworn));

  constexpr int offer = 6;  // a component for 200 spar, three times a day
  EventCounter exchanged(AppEvent::PARTS_SPAR_CHANGE_INFO);
  const int sparBefore = held(kSpar);
  const int exchangesBefore = parts_.getSparExchangeTimeByID(offer);
  for (int i = 0; i < 4; ++i) {
    parts_.sparExchangeReq(offer);
    awaitMessage();
  }
  EXPECT_EQ(ui_->messages.back(), "今日兑换次数已用完");
  EXPECT_EQ(exchanged.times, 3);
  EXPECT_EQ(parts_.getSparExchangeTimeByID(offer), exchangesBefore + 3);
  EXPECT_EQ(held(kSpar), sparBefore - 3 * 200);
  parts_.resetCountSyncData();
  EXPECT_EQ(parts_.getSparExchangeTimeByID(offer), 0) << "a new day has begun";
}

// Deliveries that come between the answer and the part say nothing about it.
TEST_F(PartsTest, successIsToldOnceThePartHasArrived) {
  logInWith({}, R"("odInfos": [{"id": 1, "typeid": 4101, "type": 1, "part": 1, "quality": 5}])");
  parts_.ordnanceEquipedReq(1);
  receive(PartsProxy::EQUIP, R"({"rs": 0})");
  receive(THINGS_DELIVERED,
          R"({"odpInfos": [{"typeid": 112, "num": 3}], "odInfos": [{"id": 2, "typeid": 2101, "type": 1, "part": 1}]})");
  EXPECT_THAT(ui_->messages, ElementsAre());

  receive(THINGS_DELIVERED,
          R"({"odInfos": [{"id": 1, "typeid": 4101, "type": 1, "part": 1, "quality": 5, "position": 1}]})");
  EXPECT_THAT(ui_->messages, ElementsAre("军械已装配"));
}

}  // namespace
