// Generals and their equipment: what they are worth, and the whole way of each request to the stand-in server.
#include "game/proxy/army/army_test.h"
#include "game/proxy/gear/equip_proxy.h"

namespace {

using testing::ElementsAre;

class EquipTest : public ArmyTest {
 protected:
  // The first post wears the six pieces of a set but one, and a second sword; 夏侯婴 commands it.
  void begin() {
    logInWith({}, R"("equipinfos": [
        {"id": 1, "typeid": 41, "type": 1, "quality": 4, "level": 1, "position": 1, "upproperty": 12},
        {"id": 2, "typeid": 42, "type": 1, "quality": 4, "level": 1, "position": 1, "upproperty": 6},
        {"id": 3, "typeid": 43, "type": 1, "quality": 4, "level": 1, "position": 1, "upproperty": 4},
        {"id": 4, "typeid": 44, "type": 1, "quality": 4, "level": 1, "position": 1, "upproperty": 7},
        {"id": 5, "typeid": 45, "type": 1, "quality": 4, "level": 1, "position": 1, "upproperty": 5},
        {"id": 6, "typeid": 1, "type": 1, "quality": 1, "level": 3, "position": 0, "upproperty": 11},
        {"id": 7, "typeid": 46, "type": 1, "quality": 4, "level": 1, "position": 2, "upproperty": 11},
        {"id": 8, "typeid": 26, "type": 1, "quality": 3, "level": 1, "position": 0, "upproperty": 11},
        {"id": 9, "typeid": 92, "type": 2, "quality": 3, "level": 1, "position": 0}],
      "generalinfo": [
        {"generalId": 2, "generalLevel": 10, "position": 1, "potential": 19, "generalSoul": [
          {"id": 1, "generallevel": 3, "num": 3}, {"id": 4}, {"id": 5}]},
        {"generalId": 8, "generalLevel": 4, "position": 0}])");
  }
  std::vector<int64_t> ids(const std::vector<EquipInfo>& all) const {
    std::vector<int64_t> found;
    for (const EquipInfo& one : all) found.push_back(one.id);
    return found;
  }
  EquipProxy& equips_ = proxy<EquipProxy>();
};

TEST_F(EquipTest, aPostIsWorthWhatItWears) {
  begin();
  double piece = EquipProxy::getBonus(4, 1, 12);
  EXPECT_GT(piece, 0);
  // 夏侯婴 raises hits, anti-critical strikes and life by 5 %, his soul life by 19 x 3 hundredths of a percent.
  auto all = equips_.onGetSixAttrByPos(1);
  EXPECT_NEAR(all[4], piece + 0.05, 1e-9);
  EXPECT_NEAR(all[6], piece, 1e-9);
  EXPECT_NEAR(all[11], 0.0557, 1e-9);
  EXPECT_EQ(equips_.getTaozhuang(1)[0], 5);

  // The sixth piece comes: now the set counts, once.
  receive(THINGS_DELIVERED, R"({"equipinfos": [
    {"id": 7, "typeid": 46, "type": 1, "quality": 4, "level": 1, "position": 1, "upproperty": 11}]})");
  EXPECT_NEAR(equips_.onGetSixAttrByPos(1)[6], piece + 0.08, 1e-9);
  EXPECT_EQ(equips_.getTaozhuang(1), (std::array{6, 0, 0}));
  EXPECT_EQ(equips_.onGetSixAttrByPos(3)[12], 0);
}

TEST_F(EquipTest, listsWhatFitsInTheOrderOfUse) {
  begin();
  EXPECT_THAT(ids(equips_.getEquipAllHome()), ElementsAre(8, 6, 9));
  EXPECT_THAT(ids(equips_.getSoldierByAttr(11, 1)), ElementsAre(7, 8, 6));  // pieces that others wear come first
  EXPECT_EQ(EquipProxy::getEatenExp(*equips_.getSoldierById(9)), 1000);
  EXPECT_EQ(EquipProxy::getEatenExp(*equips_.getSoldierById(6)), EquipProxy::getLevelRow(1, 3).num("exp"));
}

TEST_F(EquipTest, deliveriesReplaceWhatIsHeld) {
  begin();
  EventCounter changed(AppEvent::PROXY_UPDATE_All_EQUIPS);
  EventCounter generals(AppEvent::PROXY_UPDATE_ALL_HERO);
  receive(THINGS_DELIVERED, R"({"equipinfos": [{"id": 8, "typeid": 0}, {"id": 99, "typeid": 0},
                                    {"id": 100, "typeid": 41, "upproperty": 47}],
                     "generals": [{"generalId": 8, "generalLevel": 5, "position": 2}, {"generalId": 20, "generalLevel": 1}]})");
  EXPECT_FALSE(equips_.isHasEquip(8));
  EXPECT_FALSE(equips_.isHasEquip(100)) << "it raises an attribute that nobody knows";
  EXPECT_EQ(equips_.getGeneralinfoByPos(2)->generalLevel, 5);
  EXPECT_FALSE(equips_.getInfoById(20));
  EXPECT_EQ(changed.times, 1);
  EXPECT_EQ(generals.times, 1);
}

// Whichever comes first, answer or delivery, a soul rises by one level.
TEST_F(EquipTest, aSoulRisesOnce) {
  const auto soul = [this] { return equips_.getInfoById(2)->generalSoul[0]; };
  begin();
  EXPECT_EQ(EquipProxy::getPointsLeft(*equips_.getInfoById(2)), 6);
  EXPECT_TRUE(equips_.raiseSoul(2, 1));
  EXPECT_FALSE(equips_.raiseSoul(2, 1));  // the first request has no answer yet
  receive(290004, R"({"rs": 0, "num": 19})");
  EXPECT_EQ(soul().generallevel, 4);
  EXPECT_EQ(soul().num, 4);

  EXPECT_TRUE(equips_.raiseSoul(2, 1));
  receive(THINGS_DELIVERED, R"({"generals": [{"generalId": 2, "generalLevel": 10, "position": 1, "potential": 19,
                                   "generalSoul": [{"id": 1, "generallevel": 5, "num": 5}]}]})");
  receive(290004, R"({"rs": 0, "num": 19})");
  EXPECT_EQ(soul().generallevel, 5);

  EXPECT_TRUE(equips_.raiseSoul(2, 1));
  receive(290004, R"({"rs": -2})");
  EXPECT_EQ(soul().generallevel, 5);
  EXPECT_TRUE(equips_.resetSouls(2));
  receive(290005, R"({"rs": 0})");
  EXPECT_EQ(EquipProxy::getPointsLeft(*equips_.getInfoById(2)), 9);
}

class EquipPlayTest : public CityTest {
 protected:
  EquipPlayTest() { server_.play("veteran"); }
  EquipProxy& equips_ = proxy<EquipProxy>();
};

TEST_F(EquipPlayTest, wearsExchangesAndStrengthens) {
  logIn();
  const EquipInfo sword = *equips_.getWorn(2, 12);
  EXPECT_TRUE(equips_.wearBest(2));
  passTime(0.3);
  for (int attribute : EquipProxy::ATTRIBUTES) EXPECT_TRUE(equips_.getWorn(2, attribute)) << attribute;
  EXPECT_EQ(equips_.getSoldierById(sword.id)->position, 2);  // the sword stays: no better one lies in the house

  EXPECT_TRUE(equips_.wear(sword, 1));  // takes the place of the dragon's sword
  passTime(0.3);
  EXPECT_EQ(equips_.getWorn(1, 12)->id, sword.id);
  EXPECT_TRUE(equips_.takeOff(sword.id));
  passTime(0.3);
  EXPECT_FALSE(equips_.getWorn(1, 12));

  int general = equips_.getGeneralinfoByPos(1)->generalId;
  EXPECT_TRUE(equips_.exchange(1, 5));  // nobody stands on the other post
  passTime(0.3);
  EXPECT_EQ(equips_.getInfoById(general)->position, 5);
  EXPECT_FALSE(equips_.getGeneralinfoByPos(1));
  EXPECT_TRUE(equips_.getSoldiersByPos(1).empty());

  EventCounter stronger(AppEvent::PROXY_EQUIP_STRENGTHENED);
  std::vector<int64_t> eaten;
  for (const EquipInfo& one : equips_.getEquipAllHome())
    if (one.id != sword.id) eaten.push_back(one.id);
  EXPECT_TRUE(equips_.strengthen(sword.id, eaten));
  passTime(0.3);
  EXPECT_EQ(stronger.times, 1);
  EXPECT_GT(equips_.getSoldierById(sword.id)->level, sword.level);
  EXPECT_EQ(equips_.getEquipAllHome().size(), 1);
}

// The client takes in new generals at a login alone, so the one for the next post has to be there already.
TEST_F(EquipPlayTest, forTheNextPostThereIsAGeneralAlready) {
  server_.play("settler");
  logIn();
  EXPECT_TRUE(EquipProxy::isOpen(1));
  EXPECT_FALSE(EquipProxy::isOpen(2));
  EXPECT_EQ(equips_.getGeneralInfoByStoreHouse().size(), 2u);
}

TEST_F(EquipPlayTest, leadsAndFeedsGenerals) {
  logIn();
  const GeneralInfo idle = equips_.getGeneralInfoByStoreHouse().front();
  EXPECT_TRUE(equips_.placeGeneral(idle.generalId, 1));
  EXPECT_FALSE(equips_.feedGeneral(idle.generalId, 3403));  // one request at a time: the first has no answer yet
  passTime(0.3);
  EXPECT_EQ(equips_.getGeneralinfoByPos(1)->generalId, idle.generalId);
  EXPECT_TRUE(equips_.feedGeneral(idle.generalId, 3403));
  passTime(0.3);
  EXPECT_GT(equips_.getInfoById(idle.generalId)->generalLevel, idle.generalLevel);
  EXPECT_GT(equips_.getInfoById(idle.generalId)->command, idle.command);

  EventCounter refused(AppEvent::PROXY_EQUIP_REFUSED);
  EXPECT_TRUE(equips_.feedGeneral(idle.generalId, 3405));  // the player has none of these
  passTime(0.3);
  EXPECT_EQ(refused.times, 1);
  EventCounter house(AppEvent::PROXY_EQUIP_HOUSE);
  EXPECT_TRUE(equips_.enlargeHouse());
  passTime(0.3);
  EXPECT_GT(house.last, 0);
  EXPECT_EQ(attribute(Power::POWER_EQUIPCOUNT), house.last);
}

}  // namespace
