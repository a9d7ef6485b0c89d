#include "game/proxy/army/army_test.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"

namespace {

using testing::ElementsAre;

class TreasureTest : public ArmyTest {
 protected:
  // 青釭剑 and 赤兔马 on the first place of the lineup, its slot for weapons at level 5; two more in the warehouse.
  void begin() {
    logInWith({}, R"("treasureInfos": [
        {"id": 1, "typeid": 101, "postId": 1, "baseInfo": [{"typeid": 1, "level": 3}]}, {"id": 2, "typeid": 201, "postId": 1},
        {"id": 3, "typeid": 101}, {"id": 4, "typeid": 106}],
      "treasurePieceInfos": [{"typeid": 101, "num": 7}],
      "bastPostInfos": [{"postId": 1, "treasurePostLevelInfo": [{"postId": 0, "level": 5}],
                         "treasurePostWishInfo": [{"postId": 0, "wish": 30}]}])",
              2);
  }
  std::vector<int64_t> order() const {
    std::vector<int64_t> ids;
    for (const TreasureInfo& one : treasures_.getAllTreasureInfosList()) ids.push_back(one.id);
    return ids;
  }
  HeroTreasureProxy& treasures_ = proxy<HeroTreasureProxy>();
};

TEST_F(TreasureTest, isStrongerInItsSlot) {
  begin();
  EXPECT_THAT(order(), ElementsAre(2, 1, 4, 3));
  EXPECT_EQ(treasures_.getBasalAttInfo(*treasures_.getTreasureInfoByDbId(3))[0].value, 640);
  EXPECT_EQ(treasures_.getBasalAttInfo(*treasures_.getTreasureInfoByDbId(1))[0].value, 640 + 5 * 64);
  auto sums = treasures_.getOnePostAddTreasureAttTable(1);
  EXPECT_EQ(sums[12], 600 + 5 * 100 + 3 * 100);
  EXPECT_EQ(treasures_.getPosTreasureFirstNum(1), 10);
  EXPECT_EQ(treasures_.getPosTreasureFight(2), 0);
  // life 7500, attack 960, critical strikes 9%, life 7.5% and attack 14% more; for two men
  EXPECT_NEAR(treasures_.getPosTreasureFight(1), 2 * (750 + 960 * 0.5 * 4.08 + 9 + 2150 * 0.08), 1e-6);

  const HeroInfo hero{.heroId = 1, .heroLv = 1};
  const auto bare = HeroProxy::getHeroAllAttr(hero);
  const auto armed = HeroProxy::getAttrsWithTreasures(hero, 1);
  EXPECT_NEAR(armed[3].base, bare[3].base * 1.14, 1e-6);  // attack
  EXPECT_EQ(armed[2].base, bare[2].base + 900);           // critical strikes

  EXPECT_EQ(HeroTreasureProxy::getMaterialPrice(*treasures_.getTreasureInfoByDbId(1)).num, 5);  // from level 3 to 4

  EXPECT_EQ(HeroTreasureProxy::handleBasalAttNum({4, 250}), "2%");
  EXPECT_EQ(HeroTreasureProxy::handleBasalAttNum({1, 250}), "250");
  EXPECT_EQ(HeroTreasureProxy::handleBasalAttNum({1, 75}, 50), "37.5");
}

TEST_F(TreasureTest, changesHandsByDeliveries) {
  begin();
  EXPECT_EQ(treasures_.getSlot(1, 0).wish, 30);
  treasures_.resetCountSyncData();
  EXPECT_EQ(treasures_.getSlot(1, 0).wish, 0);

  EXPECT_TRUE(treasures_.putOn(3, 2));
  EXPECT_FALSE(treasures_.takeOff(1));  // the first request has no answer yet
  receive(350000, R"({"rs": -1})");
  EXPECT_TRUE(treasures_.takeOff(1));
  receive(350000, R"({"rs": 0})");
  EXPECT_THAT(ui_->messages, ElementsAre("宝具已卸下"));
  EXPECT_EQ(treasures_.getWornTreasure(1, 0)->id, 1);  // the old one is worn until the delivery

  receive(THINGS_DELIVERED, R"({"treasureInfos": [{"id": 1, "typeid": -1}, {"id": 3, "typeid": 101, "postId": 2}],
                     "treasurePieceInfos": [{"typeid": 101, "num": -1}],
                     "postInfos": [{"postId": 2, "treasurePostLevelInfo": [{"postId": 0, "level": 1}]}]})");
  EXPECT_FALSE(treasures_.isHasTreasure(1));
  EXPECT_EQ(treasures_.getWornTreasure(2, 0)->id, 3);
  EXPECT_EQ(treasures_.getSlot(2, 0).level, 1);
  EXPECT_EQ(treasures_.getPieceNumByID(101), 0);
}

TEST_F(TreasureTest, oneFragmentOrAllOfAKindAreResolved) {
  server_.play("veteran");
  logIn();
  const int held = treasures_.getPieceNumByID(101);
  ASSERT_GT(held, 2);
  treasures_.resolvePieces({101}, false);
  passTime(0.1);
  EXPECT_EQ(treasures_.getPieceNumByID(101), held - 1);
  treasures_.resolvePieces({101}, true);
  passTime(0.1);
  EXPECT_EQ(treasures_.getPieceNumByID(101), 0);
}

}  // namespace
