// Generals and their equipment: what they are worth, and the whole way of each request to the stand-in server.
#include "game/proxy/army/army_test.h"
#include "game/proxy/gear/equip_proxy.h"

namespace {

using testing::ElementsAre;

using enum EquipProxy::Command;

// ---- what the model works out

class EquipTest : public ArmyTest {
 protected:
  static constexpr int64_t plainArmour = 6, setArmour = 7, fineArmour = 8, voucher = 9;  // pieces by their id
  static constexpr int xiahouYing = 2, tianDan = 20;                                     // generals

  // 夏侯婴 commands the first post. He wears five of the six pieces of a set; the sixth is worn at the second post.
  void logInWithEquipment() {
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
  static std::vector<int64_t> idsOf(const std::vector<EquipInfo>& pieces) {
    std::vector<int64_t> ids;
    for (const EquipInfo& piece : pieces) ids.push_back(piece.id);
    return ids;
  }

  EquipProxy& equips_ = proxy<EquipProxy>();
};

TEST_F(EquipTest, aPostIsWorthWhatItWears) {
  logInWithEquipment();
  constexpr int quality = 4, level = 1;  // those of all worn pieces
  const double ofPiece = EquipProxy::getBonus(quality, level, Power::POWER_atkRate);
  EXPECT_GT(ofPiece, 0);

  // 夏侯婴 raises hits, anti-critical strikes and life by 5 %, his soul life by 19 x 3 hundredths of a percent.
  auto bonuses = equips_.onGetSixAttrByPos(1);
  EXPECT_NEAR(bonuses[Power::POWER_hitRate], ofPiece + 0.05, 1e-9);
  EXPECT_NEAR(bonuses[Power::POWER_critRate], ofPiece, 1e-9);
  EXPECT_NEAR(bonuses[Power::POWER_hpMaxRate], 0.0557, 1e-9);
  EXPECT_EQ(equips_.getTaozhuang(1)[0], 5) << "pieces of the first set";

  // The sixth piece comes: now the set counts, once.
  receive(THINGS_DELIVERED, R"({"equipinfos": [
    {"id": 7, "typeid": 46, "type": 1, "quality": 4, "level": 1, "position": 1, "upproperty": 11}]})");
  EXPECT_NEAR(equips_.onGetSixAttrByPos(1)[Power::POWER_critRate], ofPiece + 0.08, 1e-9);
  EXPECT_EQ(equips_.getTaozhuang(1), (std::array{6, 0, 0}));
  EXPECT_EQ(equips_.onGetSixAttrByPos(3)[Power::POWER_atkRate], 0);
}

TEST_F(EquipTest, piecesAreListedInTheOrderOfUse) {
  logInWithEquipment();
  EXPECT_THAT(idsOf(equips_.getEquipAllHome()), ElementsAre(fineArmour, plainArmour, voucher));
  EXPECT_THAT(idsOf(equips_.getSoldierByAttr(Power::POWER_hpMaxRate, 1)),
              ElementsAre(setArmour, fineArmour, plainArmour))
      << "pieces that other generals wear come first";

  EXPECT_EQ(EquipProxy::getEatenExp(*equips_.getSoldierById(voucher)), 1000);
  EXPECT_EQ(EquipProxy::getEatenExp(*equips_.getSoldierById(plainArmour)), EquipProxy::getLevelRow(1, 3).num("exp"));
}

TEST_F(EquipTest, deliveriesReplaceWhatIsHeld) {
  constexpr int64_t unknownPiece = 100;
  logInWithEquipment();
  EventCounter equipsChanged(AppEvent::PROXY_UPDATE_All_EQUIPS);
  EventCounter generalsChanged(AppEvent::PROXY_UPDATE_ALL_HERO);

  receive(THINGS_DELIVERED, R"({"equipinfos": [{"id": 8, "typeid": 0}, {"id": 99, "typeid": 0},
                                               {"id": 100, "typeid": 41, "upproperty": 47}],
                                "generals": [{"generalId": 8, "generalLevel": 5, "position": 2},
                                             {"generalId": 20, "generalLevel": 1}]})");

  EXPECT_FALSE(equips_.isHasEquip(fineArmour));
  EXPECT_FALSE(equips_.isHasEquip(unknownPiece)) << "it raises an attribute that this client doesn't know";
  EXPECT_EQ(equips_.getGeneralinfoByPos(2)->generalLevel, 5);
  EXPECT_FALSE(equips_.getInfoById(tianDan)) << "new generals come with the login alone";
  EXPECT_EQ(equipsChanged.times, 1);
  EXPECT_EQ(generalsChanged.times, 1);
}

// Whichever comes first, answer or delivery, a soul rises by one level.
TEST_F(EquipTest, aSoulRisesOnce) {
  constexpr int lifeSoul = 1;
  const auto soul = [this] { return equips_.getInfoById(xiahouYing)->generalSoul[0]; };
  logInWithEquipment();
  EXPECT_EQ(EquipProxy::getPointsLeft(*equips_.getInfoById(xiahouYing)), 6);

  EXPECT_TRUE(equips_.raiseSoul(xiahouYing, lifeSoul));
  EXPECT_FALSE(equips_.raiseSoul(xiahouYing, lifeSoul)) << "the first request has no answer yet";
  receive(RAISE_SOUL, R"({"rs": 0, "num": 19})");
  EXPECT_EQ(soul().generallevel, 4);
  EXPECT_EQ(soul().num, 4);

  EXPECT_TRUE(equips_.raiseSoul(xiahouYing, lifeSoul));
  receive(THINGS_DELIVERED, R"({"generals": [{"generalId": 2, "generalLevel": 10, "position": 1, "potential": 19,
                                              "generalSoul": [{"id": 1, "generallevel": 5, "num": 5}]}]})");
  receive(RAISE_SOUL, R"({"rs": 0, "num": 19})");
  EXPECT_EQ(soul().generallevel, 5);

  EXPECT_TRUE(equips_.raiseSoul(xiahouYing, lifeSoul));
  receive(RAISE_SOUL, R"({"rs": -2})");
  EXPECT_EQ(soul().generallevel, 5);

  EXPECT_TRUE(equips_.resetSouls(xiahouYing));
  receive(RESET_SOULS, R"({"rs": 0})");
  EXPECT_EQ(EquipProxy::getPointsLeft(*equips_.getInfoById(xiahouYing)), 9);
}

// ---- the whole way to the stand-in server

class EquipPlayTest : public CityTest {
 protected:
  EquipPlayTest() { server_.play("veteran"); }

  EquipProxy& equips_ = proxy<EquipProxy>();
};

TEST_F(EquipPlayTest, piecesAreWornExchangedAndStrengthened) {
  constexpr int attack = Power::POWER_atkRate;  // raised by swords
  logIn();
  const EquipInfo sword = *equips_.getWorn(2, attack);
  EXPECT_TRUE(equips_.wearBest(2));
  passTime(0.3);
  for (int attribute : EquipProxy::ATTRIBUTES) EXPECT_TRUE(equips_.getWorn(2, attribute)) << attribute;
  EXPECT_EQ(equips_.getSoldierById(sword.id)->position, 2) << "no better sword lies in the house";

  EXPECT_TRUE(equips_.wear(sword, 1));  // takes the place of another sword
  passTime(0.3);
  EXPECT_EQ(equips_.getWorn(1, attack)->id, sword.id);
  EXPECT_TRUE(equips_.takeOff(sword.id));
  passTime(0.3);
  EXPECT_FALSE(equips_.getWorn(1, attack));

  constexpr int emptyPost = 5;
  const int general = equips_.getGeneralinfoByPos(1)->generalId;
  EXPECT_TRUE(equips_.exchange(1, emptyPost));
  passTime(0.3);
  EXPECT_EQ(equips_.getInfoById(general)->position, emptyPost);
  EXPECT_FALSE(equips_.getGeneralinfoByPos(1));
  EXPECT_TRUE(equips_.getSoldiersByPos(1).empty());

  EventCounter strengthened(AppEvent::PROXY_EQUIP_STRENGTHENED);
  std::vector<int64_t> allOthers;
  for (const EquipInfo& piece : equips_.getEquipAllHome())
    if (piece.id != sword.id) allOthers.push_back(piece.id);
  EXPECT_TRUE(equips_.strengthen(sword.id, allOthers));
  passTime(0.3);
  EXPECT_EQ(strengthened.times, 1);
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

TEST_F(EquipPlayTest, generalsArePlacedAndFed) {
  constexpr int book = 3403, rarestBook = 3405;  // items that give generals experience
  logIn();
  const GeneralInfo idle = equips_.getGeneralInfoByStoreHouse().front();
  EXPECT_TRUE(equips_.placeGeneral(idle.generalId, 1));
  EXPECT_FALSE(equips_.feedGeneral(idle.generalId, book)) << "the first request has no answer yet";
  passTime(0.3);
  EXPECT_EQ(equips_.getGeneralinfoByPos(1)->generalId, idle.generalId);

  EXPECT_TRUE(equips_.feedGeneral(idle.generalId, book));
  passTime(0.3);
  EXPECT_GT(equips_.getInfoById(idle.generalId)->generalLevel, idle.generalLevel);
  EXPECT_GT(equips_.getInfoById(idle.generalId)->command, idle.command);

  EventCounter refused(AppEvent::PROXY_EQUIP_REFUSED);
  EXPECT_TRUE(equips_.feedGeneral(idle.generalId, rarestBook));
  passTime(0.3);
  EXPECT_EQ(refused.times, 1) << "the player has no such book";

  EventCounter enlarged(AppEvent::PROXY_EQUIP_HOUSE);
  EXPECT_TRUE(equips_.enlargeHouse());
  passTime(0.3);
  EXPECT_GT(enlarged.last, 0);
  EXPECT_EQ(attribute(Power::POWER_EQUIPCOUNT), enlarged.last);
}

}  // namespace
