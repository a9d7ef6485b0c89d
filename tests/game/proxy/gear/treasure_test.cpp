// The treasures that heroes wear, and the slots that make them stronger.
#include "game/proxy/army/army_test.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"

namespace {

using testing::ElementsAre;

constexpr int kWeapon = 0;           // a slot; the other one is for horses
constexpr int kQinggangSword = 101;  // a kind of treasures, and of the fragments that make it

class TreasureTest : public ArmyTest {
 protected:
  // 青釭剑 and 赤兔马 on the first place of the lineup, its slot for weapons at level 5; two more in the warehouse. Each
  // post holds two men.
  void logInWithTreasures() {
    constexpr int men = 2;
    logInWith({}, R"("treasureInfos": [
        {"id": 1, "typeid": 101, "postId": 1, "baseInfo": [{"typeid": 1, "level": 3}]}, {"id": 2, "typeid": 201, "postId": 1},
        {"id": 3, "typeid": 101}, {"id": 4, "typeid": 106}],
      "treasurePieceInfos": [{"typeid": 101, "num": 7}],
      "bastPostInfos": [{"postId": 1, "treasurePostLevelInfo": [{"postId": 0, "level": 5}],
                         "treasurePostWishInfo": [{"postId": 0, "wish": 30}]}])",
              men);
  }

  HeroTreasureProxy& treasures_ = proxy<HeroTreasureProxy>();
};

TEST_F(TreasureTest, aTreasureIsStrongerInItsSlot) {
  constexpr int64_t wornSword = 1, wornHorse = 2, unwornSword = 3, unwornBlade = 4;
  logInWithTreasures();
  std::vector<int64_t> ids;
  for (const TreasureInfo& treasure : treasures_.getAllTreasureInfosList()) ids.push_back(treasure.id);
  EXPECT_THAT(ids, ElementsAre(wornHorse, wornSword, unwornBlade, unwornSword));

  auto ownAttribute = [this](int64_t id) {
    return treasures_.getBasalAttInfo(*treasures_.getTreasureInfoByDbId(id))[0].value;
  };
  EXPECT_EQ(ownAttribute(unwornSword), 640);
  EXPECT_EQ(ownAttribute(wornSword), 640 + 5 * 64);

  auto sums = treasures_.getOnePostAddTreasureAttTable(1);
  EXPECT_EQ(sums[SoldierDefine::POWER_atkRate], 600 + 5 * 100 + 3 * 100);
  EXPECT_EQ(treasures_.getPosTreasureFirstNum(1), 10);
  EXPECT_EQ(treasures_.getPosTreasureFight(2), 0);
  // Two men, each with 7500 life and 960 attack, 9 % critical strikes, 7.5 % more life and 14 % more attack.
  EXPECT_NEAR(treasures_.getPosTreasureFight(1), 2 * (750 + 960 * 0.5 * 4.08 + 9 + 2150 * 0.08), 1e-6);

  constexpr int criticalStrikes = 2, attack = 3;  // places in HeroProxy::Attrs
  const HeroInfo hero{.heroId = 1, .heroLv = 1};
  const auto bare = HeroProxy::getHeroAllAttr(hero);
  const auto armed = HeroProxy::getAttrsWithTreasures(hero, 1);
  EXPECT_NEAR(armed[attack].base, bare[attack].base * 1.14, 1e-6);
  EXPECT_EQ(armed[criticalStrikes].base, bare[criticalStrikes].base + 900);

  EXPECT_EQ(HeroTreasureProxy::getMaterialPrice(*treasures_.getTreasureInfoByDbId(wornSword)).num, 5)
      << "to raise its purified attribute from level 3 to 4";

  EXPECT_EQ(HeroTreasureProxy::handleBasalAttNum({SoldierDefine::POWER_hitRate, 250}), "2%");
  EXPECT_EQ(HeroTreasureProxy::handleBasalAttNum({SoldierDefine::POWER_hpMax, 250}), "250");
  EXPECT_EQ(HeroTreasureProxy::handleBasalAttNum({SoldierDefine::POWER_hpMax, 75}, 50), "37.5");
}

TEST_F(TreasureTest, treasuresChangeHandsByDeliveries) {
  constexpr int64_t worn = 1, unworn = 3;
  logInWithTreasures();
  EXPECT_EQ(treasures_.getSlot(1, kWeapon).wish, 30);
  treasures_.resetCountSyncData();
  EXPECT_EQ(treasures_.getSlot(1, kWeapon).wish, 0) << "wishes are forgotten overnight";

  EXPECT_TRUE(treasures_.putOn(unworn, 2));
  EXPECT_FALSE(treasures_.takeOff(worn)) << "the first request has no answer yet";
  receive(HeroTreasureProxy::PUT_ON, R"({"rs": -1})");
  EXPECT_TRUE(treasures_.takeOff(worn));
  receive(HeroTreasureProxy::PUT_ON, R"({"rs": 0})");
  EXPECT_THAT(ui_->messages, ElementsAre("宝具已卸下"));
  EXPECT_EQ(treasures_.getWornTreasure(1, kWeapon)->id, worn) << "until the delivery nothing changes";

  receive(THINGS_DELIVERED, R"({"treasureInfos": [{"id": 1, "typeid": -1}, {"id": 3, "typeid": 101, "postId": 2}],
                                "treasurePieceInfos": [{"typeid": 101, "num": -1}],
                                "postInfos": [{"postId": 2, "treasurePostLevelInfo": [{"postId": 0, "level": 1}]}]})");
  EXPECT_FALSE(treasures_.isHasTreasure(worn));
  EXPECT_EQ(treasures_.getWornTreasure(2, kWeapon)->id, unworn);
  EXPECT_EQ(treasures_.getSlot(2, kWeapon).level, 1);
  EXPECT_EQ(treasures_.getPieceNumByID(kQinggangSword), 0);
}

TEST_F(TreasureTest, oneFragmentOrAllOfAKindAreResolved) {
  constexpr bool one = false, all = true;
  server_.play("veteran");
  logIn();
  const int held = treasures_.getPieceNumByID(kQinggangSword);
  ASSERT_GT(held, 2);

  treasures_.resolvePieces({kQinggangSword}, one);
  passTime(0.1);
  EXPECT_EQ(treasures_.getPieceNumByID(kQinggangSword), held - 1);

  treasures_.resolvePieces({kQinggangSword}, all);
  passTime(0.1);
  EXPECT_EQ(treasures_.getPieceNumByID(kQinggangSword), 0);
}

}  // namespace
