// The stand-in server's armies on the road: what they meet, and who comes to the player's city.
#include "framework/config_data_manager.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/social/mail_report.h"
#include "game/proxy/world/scout_proxy.h"
#include "game/stand_in/stand_in_test.h"
#include "game/world_layout.h"
#include "server/modules/army/teams.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;

using enum MarchProxy::Command;

// Why a team isn't sent.
enum Refusal { NOBODY = -1, TOO_MANY_TEAMS = -3, NOT_THERE = -4, NO_FOOD = -6, TOO_WEAK = -7 };

constexpr int kInfantry = 101;    // a row of ArmKindsConfig
constexpr int kMoveOrder = 3311;  // the item that moves the city to a place of the player's choice

constexpr int kHour = 3600;

class RoadTest : public StandInTest {
 protected:
  explicit RoadTest(const std::string& account = "player") : StandInTest(account) {
    player_.add({Kind::Soldier, kInfantry, 5000});
    player_.add(Power::POWER_crusadeEnergy, 20);
  }

  // Sends the server a message and returns the result in its answer: 0 or a refusal.
  int tryTo(int command, const Json& request) { return ask(command, request)["rs"]; }

  int attack(WorldTile place, int num = 1000) {
    const Json soldiers{{"post", 1}, {"typeid", kInfantry}, {"num", num}};
    return tryTo(ATTACK_OR_GATHER, {{"team", Json::array({soldiers})}, {"x", place.x}, {"y", place.y}});
  }
  // The team of which the server has told last.
  Json& team() { return told_[TEAM_CHANGED]["taskTeamInfo"]; }
  void waitForArrival() { passTime(team()["totalTime"]); }
  int64_t countInfantry() const { return player_.held(Kind::Soldier, kInfantry); }

  Json& newMail() { return told_[MailProxy::MAILS_ARRIVED]["mails"][0]; }
  Json reportIn(const Json& mail) { return ask(MailProxy::READ_MAIL, {{"id", mail["id"]}})["info"]["infos"]; }

  // A resource point of the first level near home.
  WorldTile weakPoint() const {
    constexpr int reach = 15;
    const WorldTile home = player_.home();
    for (int x = home.x - reach; x < home.x + reach; ++x) {
      for (int y = home.y - reach; y < home.y + reach; ++y) {
        const bool isTaken = WorldLayout::isLockPos(x, y) || world_.cast.at({x, y});
        if (WorldLayout::getTileByPos(x, y).level == 1 && !isTaken) return {x, y};
      }
    }
    return {};
  }
  // Whether the map shows something there that isn't always there, such as a team that gathers.
  bool isMarkedOnMap(WorldTile at) {
    const Json tiles = ask(WorldProxy::GET_TILES, {{"x", at.x}, {"y", at.y}})["worldTileInfos"];
    return std::ranges::any_of(tiles, [at](const Json& tile) { return tile["x"] == at.x && tile["y"] == at.y; });
  }
};

TEST_F(RoadTest, aTeamFightsGathersAndComesHomeWithItsReport) {
  for (CityBuilding& building : player_.buildings) building.orders.clear();  // nobody is trained meanwhile
  const int64_t soldiersBefore = countInfantry();

  ASSERT_EQ(attack(weakPoint()), 0);
  EXPECT_EQ(countInfantry(), soldiersBefore - 1000);

  waitForArrival();
  const Json mail = newMail();
  EXPECT_EQ(mail["typeState"], 0);
  EXPECT_EQ(ask(LOGIN_SNAPSHOT)["mails"].back(), mail);
  const Json report = reportIn(mail);
  EXPECT_EQ(report["lostSerPanel"]["attackItem"]["lostInfo"][0]["allNum"], 1000);
  EXPECT_EQ(tryTo(BattleProxy::GET_STORED_FIGHT, {{"battleId", report["battleId"]}}), 0);
  EXPECT_EQ(told_[BattleProxy::FIGHT]["battle"]["id"], report["battleId"]);

  const Json gathering = team();
  ASSERT_EQ(gathering["type"], int(March::GATHER));
  EXPECT_TRUE(isMarkedOnMap(weakPoint()));

  const int resource = Power::POWER_tael - 1 + WorldLayout::getTileByPos(weakPoint().x, weakPoint().y).restype;
  const int64_t heldBefore = player_.attr(resource);
  const int64_t load = gathering["load"];
  passTime(load + 2 * kHour);
  EXPECT_EQ(told_[TEAM_GONE]["id"], gathering["id"]);
  EXPECT_FALSE(isMarkedOnMap(weakPoint())) << "the client would take it for somebody's";
  EXPECT_GE(player_.attr(resource), heldBefore + load);
  EXPECT_EQ(countInfantry() + player_.wounded[kInfantry], soldiersBefore);
}

TEST_F(RoadTest, onlyATeamThatBringsSomethingHomeHasGathered) {
  for (int secondsThere : {0, 60}) {
    ASSERT_EQ(attack(weakPoint()), 0);
    waitForArrival();
    passTime(secondsThere);
    ASSERT_EQ(tryTo(SPEED_UP_OR_CALL_HOME, {{"id", team()["id"]}}), 0);
    EXPECT_EQ(player_.done(Player::GATHER), secondsThere > 0);
  }
}

TEST_F(RoadTest, aTeamRobsAWeakPlayerAndLosesToAStrongOne) {
  const struct {
    const char* name;
    bool isWon;
  } enemies[] = {{"黄巾游勇", true}, {"关羽", false}};
  for (auto [name, isWon] : enemies) {
    SCOPED_TRACE(name);
    player_.add(Power::POWER_iron, 1'000'000'000);  // a full store: the city itself adds nothing
    const int64_t ironBefore = player_.attr(Power::POWER_iron);
    ASSERT_EQ(attack(world_.cast.find(name)->city, 2000), 0);
    EXPECT_EQ(team()["name"], name);

    passTime(kHour);
    EXPECT_EQ(newMail()["name"], name);
    EXPECT_EQ(newMail()["typeState"], isWon ? 0 : 1);
    EXPECT_EQ(player_.attr(Power::POWER_iron) >= ironBefore + 1000, isWon);
    EXPECT_TRUE(ask(LOGIN_SNAPSHOT)["list"].empty());
  }

  EXPECT_EQ(told_[ATTACKS_COUNTED]["times"], 2) << "these end the protection of his own city";
  EXPECT_GT(player_.wounded[kInfantry], 0);
}

TEST_F(RoadTest, aTeamTurnsBackFromAPlayerWhoIsAFellowByThen) {
  auto enemy =
      std::ranges::find_if(world_.cast.others(), [](const auto& person) { return person.legionName() == navy; });
  ASSERT_EQ(attack(enemy->city), 0);

  ASSERT_TRUE(applyToLegion(enemy->legion->id));
  ASSERT_TRUE(enemy->isIn(player_.legionName()));

  waitForArrival();
  EXPECT_EQ(team()["type"], int(March::RETURN));
  EXPECT_EQ(player_.done(Player::ATTACK_CITY), 0);
}

TEST_F(RoadTest, aLetterSaysWhyATeamComesBackFromRebelsWhoHaveGone) {
  constexpr int lastMinuteOfTheRaid = 960, way = 120;
  passTime(lastMinuteOfTheRaid);
  const Json rebels = ask(RebelsProxy::GET_RAID)["rebelArmyMobinfos"][0];
  ASSERT_EQ(attack({rebels["x"], rebels["y"]}), 0);

  told_.clear();
  passTime(way);
  EXPECT_EQ(newMail()["title"], "无功而返");
}

TEST_F(RoadTest, aMarchThatCannotBeIsRefused) {
  EXPECT_EQ(attack(player_.home()), NOT_THERE);
  EXPECT_EQ(attack(weakPoint(), 0), NOBODY);
  EXPECT_EQ(tryTo(ASK_MARCH_TIME, {{"x", -2'000'000'000}, {"y", 2'000'000'000}}), 0) << "far off the map";

  const int moreThanHalf = int(countInfantry() / 2) + 1;
  const Json twoPosts{{{"post", 1}, {"typeid", kInfantry}, {"num", moreThanHalf}},
                      {{"post", 2}, {"typeid", kInfantry}, {"num", moreThanHalf}}};
  EXPECT_EQ(tryTo(ATTACK_OR_GATHER, {{"team", twoPosts}, {"x", weakPoint().x}, {"y", weakPoint().y}}), NOBODY);

  const int vipLevel = int(player_.attr(Power::POWER_vipLevel));
  const int mostTeams = ConfigDataManager::find(ConfigData::VipDataConfig, {{"level", vipLevel}}).num("troopCount");
  for (int i = 0; i < mostTeams; ++i) ASSERT_EQ(attack(weakPoint(), 10), 0);
  EXPECT_EQ(attack(weakPoint(), 10), TOO_MANY_TEAMS);
}

TEST_F(RoadTest, aTeamEatsAndHasNothingToDoWhereAnotherOneGathers) {
  const int64_t foodBefore = player_.attr(Power::POWER_food);
  ASSERT_EQ(attack(weakPoint()), 0);
  EXPECT_EQ(player_.attr(Power::POWER_food), foodBefore - 1000);
  waitForArrival();
  ASSERT_EQ(team()["type"], int(March::GATHER));

  ASSERT_EQ(attack(weakPoint()), 0);
  waitForArrival();
  EXPECT_EQ(team()["type"], int(March::RETURN));

  player_.settle(Clock::now());
  setAttribute(Power::POWER_food, 999);
  EXPECT_EQ(attack(weakPoint()), NO_FOOD);
}

TEST_F(RoadTest, aTeamThatIsCalledBackTurnsWhereItIs) {
  ASSERT_EQ(attack(world_.cast.find("关羽")->city), 0);
  const Json out = team();
  const int wholeWay = out["totalTime"];

  passTime(wholeWay / 4);
  ASSERT_EQ(tryTo(RETREAT, {{"id", out["id"]}}), 0);
  const Json& back = team();
  EXPECT_EQ(back["startx"], out["x"]);
  EXPECT_EQ(back["totalTime"], wholeWay);
  EXPECT_EQ(back["alreadyTime"], wholeWay - wholeWay / 4);

  passTime(wholeWay / 4);
  EXPECT_EQ(told_[TEAM_GONE]["id"], out["id"]);
}

TEST_F(RoadTest, aBanditsCampMakesRoomForTheCity) {
  const Json camp = ask(LOGIN_SNAPSHOT)["banditDungeonInfos"][0];
  player_.add({Kind::Item, kMoveOrder, 1});

  ASSERT_EQ(tryTo(WorldProxy::MOVE_CITY, {{"x", camp["x"]}, {"y", camp["y"]}}), 0);

  for (const Json& other : told_[BanditDungeonProxy::CAMPS_CHANGED]["infos"])
    EXPECT_NE((WorldTile{other["x"], other["y"]}), (WorldTile{camp["x"], camp["y"]}));
  EXPECT_EQ(told_[BanditDungeonProxy::CAMPS_CHANGED]["infos"].size(), 3u);
}

// A team that is out when the city moves finds its way to the new place, as soon as it would have been at the old one.
TEST_F(RoadTest, aTeamComesHomeToACityThatHasMoved) {
  const int64_t soldiersBefore = countInfantry();
  ASSERT_EQ(attack(world_.cast.find("黄巾游勇")->city), 0);
  waitForArrival();
  ASSERT_EQ(team()["type"], int(March::RETURN));
  const int64_t wayHome = team()["totalTime"];

  passTime(10);
  player_.add({Kind::Item, kMoveOrder, 1});
  WorldTile newPlace{200, 60};
  while (!WorldLayout::isFree(newPlace.x, newPlace.y)) ++newPlace.x;
  told_.clear();
  ASSERT_EQ(tryTo(WorldProxy::MOVE_CITY, {{"x", newPlace.x}, {"y", newPlace.y}}), 0);
  EXPECT_EQ((WorldTile{team()["x"], team()["y"]}), newPlace);
  EXPECT_EQ(team()["totalTime"].get<int64_t>() - team()["alreadyTime"].get<int64_t>(), wayHome - 10);
  EXPECT_LT(countInfantry(), soldiersBefore - 900);

  passTime(wayHome - 10);
  EXPECT_GT(countInfantry(), soldiersBefore - 900);
}

TEST_F(RoadTest, aSearchFindsAResourcePointAgainOnceNobodyGathersThere) {
  auto findPoints = [this] {
    std::set<WorldTile> points;
    const Json found = searchAroundCity();
    for (const Json& place : found)
      if (place["type"] == WorldSearchInfo::RESOURCE) points.insert({place["x"], place["y"]});
    return points;
  };
  auto levelAt = [](WorldTile at) { return WorldLayout::getTileByPos(at.x, at.y).level; };
  const auto points = findPoints();
  const auto weakest = std::ranges::find(points, 1, levelAt);
  ASSERT_NE(weakest, points.end());

  ASSERT_EQ(attack(*weakest, 10), 0);
  waitForArrival();
  ASSERT_EQ(team()["type"], int(March::GATHER));
  EXPECT_FALSE(findPoints().contains(*weakest));

  ASSERT_EQ(tryTo(SPEED_UP_OR_CALL_HOME, {{"id", team()["id"]}}), 0);
  EXPECT_TRUE(findPoints().contains(*weakest));
}

// An attack on his city lands two minutes after this player's world begins.
class VeteransRoadTest : public RoadTest {
 protected:
  static constexpr int untilAttack = 120;
  VeteransRoadTest() : RoadTest("veteran") {}
};

TEST_F(VeteransRoadTest, isLeftAloneForAWhileAfterAnAttack) {
  passTime(untilAttack / 2);
  const Json attack = ask(LOGIN_SNAPSHOT)["infos"][0];
  EXPECT_EQ(attack["time"], untilAttack / 2);

  passTime(untilAttack / 2);
  EXPECT_EQ(told_[ATTACK_ENDED]["key"], attack["key"]);
  EXPECT_EQ(newMail()["mailType"], int(MailReportInfos::DEFENCE));

  passTime(3 * kHour);
  EXPECT_FALSE(told_.contains(ATTACKS_CHANGED));
  for (int hours = 0; hours < 8 && !told_.contains(ATTACKS_CHANGED); ++hours) passTime(kHour);
  const Cast::Person* next = world_.cast.find(told_[ATTACKS_CHANGED]["infos"][0]["name"]);
  EXPECT_NE(next->name, attack["name"]);
  EXPECT_LT(next->capacity, player_.attr(Power::POWER_highestCapacity));

  auto countAttacks = [this] {
    const Json mails = ask(LOGIN_SNAPSHOT)["mails"];
    return std::ranges::count_if(
        mails, [](const Json& mail) { return mail.value("mailType", 0) == MailReportInfos::DEFENCE; });
  };
  const auto before = countAttacks();
  passTime(12 * kHour);
  EXPECT_EQ(countAttacks(), before + 1) << "half a day unseen brings one more";
}

// The guest weakens the enemy for the player's own team.
TEST_F(VeteransRoadTest, isDefendedByTheChosenGuestFirst) {
  constexpr int guest = 3;  // the id of a team in the player's file
  ASSERT_EQ(tryTo(CHOOSE_DEFENDER, {{"id", std::to_string(guest)}}), 0);
  passTime(untilAttack);

  const Json mails = ask(LOGIN_SNAPSHOT)["mails"];
  const Json first = reportIn(mails[mails.size() - 2])["lostSerPanel"];
  const Json second = reportIn(mails.back())["lostSerPanel"];
  EXPECT_EQ(first["defentItem"]["name"], "关羽");
  EXPECT_EQ(second["defentItem"]["name"], "赵云");
  EXPECT_LT(second["attackItem"]["teamCapacity"], first["attackItem"]["teamCapacity"]);
  EXPECT_EQ(told_[TEAM_GONE]["id"], guest) << "he has lost all his men";
}

TEST_F(VeteransRoadTest, losesWhatTheWarehouseDoesNotProtect) {
  const int64_t safe = player_.attr(Power::POWER_warehouse_Yield);
  setAttribute(Power::POWER_iron, safe + 100'000);
  const int64_t silverBefore = player_.attr(Power::POWER_tael);
  const int64_t prosperityBefore = player_.attr(Power::POWER_boom);
  const Json nobody = Json::array();
  keepTeam(player_, SavedTeam::DEFENCE, nobody);

  passTime(untilAttack);

  EXPECT_EQ(player_.attr(Power::POWER_iron), safe);
  EXPECT_GE(player_.attr(Power::POWER_tael), silverBefore);
  EXPECT_LT(player_.attr(Power::POWER_boom), prosperityBefore);
}

TEST_F(VeteransRoadTest, needsSomeStrengthAgainstATown) {
  constexpr int guiyang = 2;
  Row town = ConfigDataManager::find(ConfigData::TownWarConfig, guiyang);
  const WorldTile place{town.num("dataX"), town.num("dataY")};
  ASSERT_EQ(tryTo(CityWarProxy::DECLARE_WAR, {{"townId", guiyang}}), 0);

  // Any hero or treasure at a post would make even a few men strong enough.
  for (auto [kind, post] : {std::pair{Kind::Hero, "heroPosition"}, {Kind::HeroTreasure, "postId"}}) {
    for (const auto& [id, record] : std::map(player_.holdings.all(kind)))
      (*player_.holdings.change(kind, id))[post] = 0;
  }
  EXPECT_EQ(attack(place, 10), TOO_WEAK);
  EXPECT_EQ(attack(place, 5000), 0);
}

// The player can pay in silver even for the best soldiers of a lost battle.
TEST_F(VeteransRoadTest, hearsOfTheWoundedAtOnceAndWhatTheyCost) {
  passTime(untilAttack);
  const Json wounded = told_[SoldierProxy::WOUNDED_CHANGED]["soldiers"];
  ASSERT_GT(wounded.size(), 2u);
  EXPECT_EQ(ask(LOGIN_SNAPSHOT)["soldiers"], wounded);
  const int64_t goldBefore = player_.attr(Power::POWER_gold);
  const int64_t silverBefore = player_.attr(Power::POWER_tael);

  constexpr int forGold = 1, forSilver = 2;
  ASSERT_EQ(tryTo(SoldierProxy::HEAL, {{"typeid", wounded[0]["typeid"]}, {"type", forGold}}), 0);
  EXPECT_EQ(player_.attr(Power::POWER_gold), goldBefore - wounded[0]["repairMoney"].get<int64_t>());

  constexpr int allKinds = 0;
  int64_t priceOfTheOthers = 0;
  for (size_t i = 1; i < wounded.size(); ++i) priceOfTheOthers += wounded[i]["repairCrys"].get<int64_t>();
  ASSERT_EQ(tryTo(SoldierProxy::HEAL, {{"typeid", allKinds}, {"type", forSilver}}), 0);
  EXPECT_EQ(player_.attr(Power::POWER_tael), silverBefore - priceOfTheOthers);
  EXPECT_TRUE(ask(LOGIN_SNAPSHOT)["soldiers"].empty());
}

TEST_F(VeteransRoadTest, isSafeUnderATruceUntilHeAttacksHimself) {
  constexpr int truce = 3121;  // a row of ItemConfig
  constexpr int underTruce = Power::POWER_notFightState;
  player_.boost({.item = truce, .attribute = underTruce, .value = 1}, 4 * kHour);

  passTime(untilAttack);
  EXPECT_TRUE(told_.contains(ATTACK_ENDED));
  EXPECT_FALSE(told_.contains(MailProxy::MAILS_ARRIVED));

  EXPECT_EQ(attack(weakPoint(), 10), 0);
  EXPECT_GT(player_.attr(underTruce), 0) << "the guards of a resource point are nobody's";

  EXPECT_EQ(attack(world_.cast.find("黄巾游勇")->city, 10), 0);
  EXPECT_EQ(player_.attr(underTruce), 0);
  for (const Json& boost : told_[ItemBuffProxy::BUFFS_CHANGED]["itemBuffInfo"]) EXPECT_NE(boost["powerId"], underTruce);
}

class NewcomersRoadTest : public RoadTest {
 protected:
  NewcomersRoadTest() : RoadTest("beginner") {}
};

// A day and two hours he is left alone, as long as he attacks nobody himself.
TEST_F(NewcomersRoadTest, isAttackedOnceHisProtectionIsOver) {
  constexpr int protectedHours = 26;
  player_.add(Power::POWER_highestCapacity, 100'000);
  for (int hours = 0; hours < protectedHours; ++hours) passTime(kHour);
  EXPECT_FALSE(told_.contains(ATTACKS_CHANGED));

  for (int hours = 0; hours < 4 && !told_.contains(MailProxy::MAILS_ARRIVED); ++hours) passTime(kHour);
  EXPECT_EQ(newMail()["title"], "城中无人驻守") << "he is warned in time to set a team for the defence";
  EXPECT_FALSE(told_.contains(ATTACKS_CHANGED));

  for (int hours = 0; hours < 6 && newMail()["mailType"] != int(MailReportInfos::DEFENCE); ++hours) passTime(kHour);
  EXPECT_TRUE(told_.contains(ATTACKS_CHANGED));
  const Json report = reportIn(newMail());
  EXPECT_FALSE(report.contains("haveBattle"));
  EXPECT_GT(report["lostSerPanel"]["attackItem"]["teamCapacity"], 0);
  EXPECT_EQ(report["lostSerPanel"]["defentItem"]["teamCapacity"], 0);
}

}  // namespace
