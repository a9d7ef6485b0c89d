// The stand-in server's wars, as who attacks, who defends and who looks on meets them, from the first day to the prizes.
#include "framework/config_data_manager.h"
#include "game/proxy/army/march_proxy.h"
#include "game/stand_in/stand_in_test.h"
#include "game/world_layout.h"
#include "server/modules/army/men.h"
#include "server/modules/war/towns.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;
constexpr int kTaiyuan = 2;
constexpr int kLordCitiesAtWar = 601, kLegionsAtWar = 261, kImperialWar = 721;  // seconds from the world's beginning

class WarsTest : public StandInTest {
 protected:
  explicit WarsTest(const std::string& account = "veteran") : StandInTest(account) {
    player_.add({Kind::Soldier, 107, 100'000});
    player_.add(Power::POWER_gold, 100'000);
    player_.add(Power::POWER_crusadeEnergy, 20);
  }
  void live(int seconds) {
    for (; seconds > 0; --seconds) passTime(1);
  }
  std::vector<std::string> letters(const std::string& about) {
    std::vector<std::string> titles;
    const Json all = ask(160000);
    for (const Json& mail : all["mails"])
      if (std::string title = mail["title"]; title.find(about) != std::string::npos) titles.push_back(title);
    return titles;
  }
  int storm(int command, const Json& more = Json::object()) {
    Json request{{"cityId", kTaiyuan}, {"infos", fullTeam(107, 1000)}};
    request.update(more);
    ask(360024, {{"cityId", kTaiyuan}, {"type", 0}});  // ends the rest after the last attack
    return ask(command, request)["rs"];
  }
  void takeTaiyuan() {
    for (int i = 0; i < 30 && ask(360011, {{"cityId", kTaiyuan}})["host"]["hostLegion"] != player_.info["legionName"];
         ++i)
      if (storm(360022) != 0) storm(360021);
  }
  Json skills() { return ask(LOGIN_SNAPSHOT)["citySkillInfos"]; }
  const Cast::Person& whoLivesIn(int area) {
    for (const Cast::Person& one : world_.cast.afar())
      if (WorldLayout::getLordCityIdByPos(one.city.x, one.city.y) == area) return one;
    return world_.cast.others()[0];
  }
};

TEST_F(WarsTest, whoTakesALordCityHasItsSkillForItsOwnPeopleUntilHeLosesIt) {
  EXPECT_EQ(skills(), Json::parse(R"([{"typeId": 1, "leesNum": 2}])"));
  passTime(kLordCitiesAtWar);
  takeTaiyuan();
  EXPECT_EQ(skills()[1], Json::parse(R"({"typeId": 2, "leesNum": 5})"));

  auto use = [this](const Cast::Person& who) {
    return ask(360051, {{"typeId", 2}, {"targetPlayerId", who.playerId}})["rs"].get<int>();
  };
  const Cast::Person& neighbour = whoLivesIn(kTaiyuan);
  EXPECT_NE(use(whoLivesIn(1)), 0);
  EXPECT_EQ(skills()[1]["leesNum"], 5);
  EXPECT_EQ(use(neighbour), 0);
  EXPECT_EQ(skills()[1]["leesNum"], 4);
  auto isHeld = [&] {
    const Json tiles = ask(80000, {{"x", neighbour.city.x}, {"y", neighbour.city.y}})["worldTileInfos"];
    return std::ranges::any_of(tiles, [&](const Json& tile) {
      return tile.contains("buildingInfo") && tile["buildingInfo"]["playerId"] == neighbour.playerId &&
             tile["buildingInfo"].value("banMove", 0) == 1;
    });
  };
  EXPECT_TRUE(isHeld());
  passTime(12 * 3600);  // by then others have taken the city
  EXPECT_FALSE(isHeld());
  EXPECT_TRUE(skills().empty());
}

TEST_F(WarsTest, whoHasFoughtForALordCityIsPaidByHisLegionsPlace) {
  passTime(kLordCitiesAtWar);
  ASSERT_EQ(storm(360021), 0);
  live(120);  // the boss has fallen by then
  const Json defenders = ask(360020, {{"cityId", kTaiyuan}})["defenderInfoes"];
  ASSERT_EQ(defenders[0]["type"], 2);
  const Json other{{"playerId", std::to_string(defenders[0]["id"].get<int64_t>())}};
  ASSERT_EQ(storm(360023, other), 0);
  // The player's own fights stay, however many others there are, and can be seen again.
  live(170);
  const Json own = ask(360025, {{"cityId", kTaiyuan}})["reports"];
  ASSERT_EQ(own.size(), 2u);
  for (const Json& report : own) EXPECT_EQ(ask(160005, {{"battleId", report["battleId"]}})["rs"], 0);
  EXPECT_TRUE(letters("郡城争夺排名").empty());
  live(20);
  EXPECT_EQ(letters("郡城争夺排名").size(), 1u);
  passTime(840);  // the next war is fought without him
  EXPECT_EQ(letters("郡城争夺排名").size(), 1u);
}

TEST_F(WarsTest, anAttackDoesWhatItsFightHasDone) {
  passTime(kLordCitiesAtWar);
  auto boss = [this] { return ask(360011, {{"cityId", kTaiyuan}})["host"]["bossNowHp"].get<int64_t>(); };
  auto damageOf = [&](int men) {
    const int64_t before = boss();
    EXPECT_EQ(storm(360021, {{"infos", fullTeam(107, men)}}), 0);
    return before - boss();
  };
  const int64_t lost = damageOf(1);
  const int64_t won = damageOf(1000);
  EXPECT_LT(lost, won);

  // The client shows the health of a boss who stands alone in his place.
  const int64_t health = boss();
  const Json attack{{"cityId", kTaiyuan}, {"infos", fullTeam(107, 1000)}};
  ask(360024, {{"cityId", kTaiyuan}, {"type", 0}});
  Json guards = Json::array();
  for (const auto& [command, message] : world_.handle(360021, attack)) {
    for (const Json& one : command == 50000 ? message["battle"]["puppets"] : Json::array())
      if (one["attr"]["index"] > 20) guards.push_back(one["attr"]);
  }
  ASSERT_EQ(guards.size(), 1u);
  EXPECT_EQ(guards[0]["index"], 25);
  EXPECT_EQ(guards[0]["hp"], health);
}

TEST_F(WarsTest, whoDefendsALordCityIsRankedWithTheFightsOfHisTeam) {
  constexpr int own = 1;
  passTime(kLordCitiesAtWar);
  ASSERT_EQ(ask(360014, {{"cityId", own}, {"members", fullTeam(107, 15'000)}})["rs"], 0);
  live(230);  // longer than its boss stands
  const size_t fights = ask(360025, {{"cityId", own}})["reports"].size();
  ASSERT_GT(fights, 0u);
  auto timesOf = [&](int ranking, const char* name) {
    const Json ranks = ask(ranking, {{"cityId", own}})["ranks"];
    auto row = std::ranges::find(ranks, player_.info[name], [](const Json& one) { return one["name"]; });
    return row == ranks.end() ? Json() : (*row)["times"];
  };
  EXPECT_EQ(timesOf(360032, "name"), fights);
  EXPECT_EQ(timesOf(360033, "legionName"), fights);
}

// The same enemies attack the same team, with and without inspiration.
TEST_F(WarsTest, inspirationHelpsWhoDefends) {
  constexpr int own = 1;
  auto defeats = [&](bool isInspired, int men) {
    World other("veteran");
    other.player.add({Kind::Soldier, 107, 100'000});
    other.player.add(Power::POWER_gold, 100'000);
    auto say = [&other](int command, const Json& request) { return other.handle(command, request).front().second; };
    Clock::step(kLordCitiesAtWar);
    other.poll();
    for (int level = 0; isInspired && level < 5; ++level)
      for (int inspire : {4, 5, 6, 7}) EXPECT_EQ(say(360013, {{"cityId", own}, {"inspireId", inspire}})["rs"], 0);
    EXPECT_EQ(say(360014, {{"cityId", own}, {"members", fullTeam(107, men)}})["rs"], 0);
    Clock::step(200);
    other.poll();
    const Json reports = say(360025, {{"cityId", own}})["reports"];
    return std::ranges::count(reports, Json(1), [](const Json& report) { return report["result"]; });
  };
  int64_t without = 0, with = 0;
  for (int men : {200, 250, 300, 350}) {
    without += defeats(false, men);
    with += defeats(true, men);
  }
  EXPECT_LT(with, without);
}

class OnlookersWarsTest : public WarsTest {
 protected:
  OnlookersWarsTest() : WarsTest("player") {}  // a player without a legion
};

TEST_F(OnlookersWarsTest, whoOnlyWatchesPaysNothingAndIsPaidNothing) {
  passTime(kLordCitiesAtWar);
  const int64_t gold = player_.attr(Power::POWER_gold);
  EXPECT_EQ(ask(360042, {{"cityId", kTaiyuan}})["infos"]["participate"], 0);
  EXPECT_NE(ask(360013, {{"cityId", kTaiyuan}, {"inspireId", 4}})["rs"], 0);
  EXPECT_NE(ask(360021, {{"cityId", kTaiyuan}, {"infos", fullTeam(107, 1000)}})["rs"], 0);
  EXPECT_EQ(player_.attr(Power::POWER_gold), gold);
  EXPECT_EQ(ask(330005)["rs"], 0) << "the field can still be seen when the legions' war is over";
  passTime(840);
  for (const char* war : {"郡城争夺", "同盟混战", "皇城争霸"}) EXPECT_TRUE(letters(war).empty()) << war;
}

TEST_F(WarsTest, theWarOfTheLegionsHasAWinnerAndPlacesByWhoFellFirst) {
  passTime(130);
  ASSERT_EQ(ask(330003, {{"type", 0}, {"fightInfos", fullTeam(107, 1000)}, {"fightTeamCapacity", "900000"}})["rs"], 0);
  passTime(kLegionsAtWar - 130);
  ask(330005);  // the player looks on
  std::vector<Json> told;
  Json progress;
  for (int i = 0; i < 125; ++i) {
    Clock::step(1);
    for (const auto& [command, message] : world_.poll()) {
      if (command == 330006) told.push_back(message["reportInfos"]);
      if (command == 330101) progress = message["combatProgress"];
    }
  }
  const Json ranks = ask(330008);
  const Json field = ask(330005);
  EXPECT_EQ(field["combatProgress"], progress);
  EXPECT_EQ(progress["showState"], 1) << "no next round";
  EXPECT_EQ(progress["totalRound"], progress["allRound"]);
  ASSERT_FALSE(told.empty());
  ASSERT_TRUE(told.back().contains("winnerLegionInfo"));
  std::map<std::string, int> places{{told.back()["winnerLegionInfo"]["legionName"], 1}};
  std::set<int> left;
  for (const Json& report : told) {
    if (report.contains("eliminateInfo"))
      places[report["eliminateInfo"]["legionName"]] = report["eliminateInfo"]["rank"];
    for (const char* side : {"attackTeam", "defendTeam"}) left.insert(report["fightInfo"][side]["percent"].get<int>());
  }
  ASSERT_EQ(ranks["memberInfos"].size(), world_.cast.warring().size());
  for (const Json& legion : ranks["memberInfos"]) EXPECT_EQ(legion["rank"], places[legion["name"]]) << legion["name"];
  EXPECT_GT(left.size(), 5u) << "not everybody has the same part of his men left";
  EXPECT_EQ(letters("同盟混战同盟战绩").size(), 1u);
}

TEST_F(WarsTest, whoHasNotSignedUpIsntCountedAmongHisLegionsFighters) {
  live(kLegionsAtWar + 60);
  EXPECT_EQ(ask(330008)["myInfos"]["memberNum"], world_.cast.othersOf(player_.info["legionName"]).size());
}

// One defender after the other is to be beaten; the player's own team is, too, by whoever wants the camp next.
TEST_F(WarsTest, aCampOfTheImperialWarIsTakenFromAllItsDefendersAndCanBeLostAgain) {
  constexpr int camp = 9;
  Row row = ConfigDataManager::find(ConfigData::EmperorWarConfig, camp);
  player_.info["worldTileX"] = row.num("dataX") + 3;
  player_.info["worldTileY"] = row.num("dataY");
  auto state = [&] { return ask(550000, {{"cityId", camp}}); };
  auto send = [&](int men) {
    return ask(80001, {{"team", fullTeam(107, men)}, {"x", row.num("dataX")}, {"y", row.num("dataY")}})["rs"]
        .get<int>();
  };
  passTime(kImperialWar);
  ASSERT_EQ(state()["defTeamList"].size(), 2u);
  ASSERT_EQ(send(3000), 0);
  for (int i = 0; i < 60 && state()["defLegionName"] != player_.info["legionName"]; ++i) passTime(1);
  EXPECT_EQ(state()["defLegionName"], player_.info["legionName"]);
  EXPECT_NE(state()["cityInfo"]["legionName"], player_.info["legionName"]) << "it has to be occupied wholly";
  EXPECT_GT(state()["integralSpeed"], 0);
  EXPECT_EQ(state()["defTeamList"][0]["name"], player_.info["name"]);
  constexpr int newName = 3351;
  player_.add({Kind::Item, newName, 1});
  ASSERT_EQ(ask(90004, {{"typeId", newName}, {"name", "新盟"}})["rs"], 0);
  EXPECT_EQ(state()["defLegionName"], player_.info["legionName"]);
  const int64_t merits = ask(550003)["personRankList"].size();
  EXPECT_GT(merits, 0);
  live(30);
  EXPECT_EQ(state()["cityInfo"]["legionName"], player_.info["legionName"]);
  for (Json& team : player_.part(MARCHES))  // hardly anybody is left of the player's team
    for (Json& slot : team["fightInfos"]) slot["num"] = 1;
  bool fell = false;
  for (int i = 0; i < 330 && !fell; ++i) {
    passTime(1);
    fell = state()["defLegionName"] != player_.info["legionName"];
  }
  ASSERT_TRUE(fell);
  EXPECT_LT(state()["integralSpeed"], 0) << "what his legion had of it falls back";
  EXPECT_EQ(player_.done(Player::TAKE_IMPERIAL_CITY), 0);
}

TEST_F(WarsTest, partHoursOfAnImperialCitysYieldAreKeptUntilTheNextTime) {
  constexpr int city = 13;
  constexpr int minute = 60;
  constexpr int day = 24 * 60;
  constexpr int64_t anHour = 300'000;
  auto hoursFetchedAt = [&](int hour, int past) {
    const time_t now = time_t(world_.now());
    const std::tm date = *std::localtime(&now);
    passTime(minute * ((hour * 60 + past - date.tm_hour * 60 - date.tm_min + day) % day));
    const int64_t had = player_.attr(Power::POWER_iron);
    for (int i = 0; i < 10 && ask(551001, {{"cityId", city}})["rs"] != 0; ++i)
      passTime(minute);  // it may be fought for
    return (player_.attr(Power::POWER_iron) - had) / anHour;
  };
  passTime(kImperialWar + 420);
  hoursFetchedAt(10, 20);
  EXPECT_GE(hoursFetchedAt(18, 5) + hoursFetchedAt(22, 0), 11);
}

// A town falls when nobody but the player's fellows defends it.
TEST_F(WarsTest, aTownIsHeldByWhoDefendsIt) {
  constexpr int town = 5, hour = 3600;
  Row row = ConfigDataManager::find(ConfigData::TownWarConfig, town);
  const std::string own = player_.info["legionName"];
  ASSERT_EQ(world_.shared.of<Towns>().holderOf(town), own);
  player_.info["worldTileX"] = row.num("dataX") + 3;
  player_.info["worldTileY"] = row.num("dataY");
  ASSERT_EQ(ask(80001, {{"team", fullTeam(107, 15'000)}, {"x", row.num("dataX")}, {"y", row.num("dataY")}})["rs"], 0);
  passTime(hour + 1);
  EXPECT_EQ(world_.shared.of<Towns>().holderOf(town), own);
  EXPECT_EQ(letters(std::string(row.text("stateName"))).size(), 1u);
  const Json report = ask(470002, {{"townId", town}});
  EXPECT_EQ(report["winLegionName"], own);
  const Json& defender = report["townFightInfoList"][0]["defendTeam"];
  EXPECT_EQ(defender["playerName"], player_.info["name"]);
  EXPECT_EQ(defender["teamId"], player_.part(MARCHES).back()["id"]) << "the player's page finds his team by this id";
  player_.rename("赵子龙");
  EXPECT_EQ(ask(470002, {{"townId", town}})["townFightInfoList"][0]["defendTeam"]["playerName"], "赵子龙");
}

// The player has declared a war and sends nobody: his fellows fight it out, and he can read how it went.
TEST_F(WarsTest, aDeclaredWarHasAnEnd) {
  constexpr int town = 2, hour = 3600;
  const std::string place(ConfigDataManager::find(ConfigData::TownWarConfig, town).text("stateName"));
  ASSERT_EQ(ask(470100, {{"townId", town}})["rs"], 0);
  passTime(hour + 1);
  EXPECT_EQ(letters(place).size(), 1u);
  const Json report = ask(470002, {{"townId", town}});
  EXPECT_EQ(report["rs"], 0);
  EXPECT_FALSE(report["townFightInfoList"].empty());
  EXPECT_EQ(report["winLegionName"], world_.shared.of<Towns>().holderOf(town));
}

// Others challenge each other and him, and his saved team defends his place.
TEST_F(WarsTest, theArenaGoesOn) {
  constexpr int halfAnHour = 1800;
  auto rivals = [this] { return ask(LOGIN_SNAPSHOT)["areaInfo"]["fightInfos"]; };
  auto defences = [this] {
    constexpr int defence = 2;
    const Json own = ask(200100)["perInfos"];
    return std::ranges::count(own, Json(defence), [](const Json& report) { return report["type"]; });
  };
  const Json before = rivals();
  const auto known = defences();
  for (size_t i = 0; i <= world_.cast.others().size(); ++i) passTime(halfAnHour);
  EXPECT_NE(rivals(), before);
  EXPECT_EQ(defences(), known + 1);
}

TEST_F(WarsTest, theArenasNewestReportsAreFirst) {
  constexpr int halfAnHour = 1800;
  passTime(halfAnHour);  // the reports from before that time are written when he looks
  const Json all = ask(200100)["allInfos"];
  auto time = [](const Json& report) { return report["time"].get<int64_t>(); };
  EXPECT_TRUE(std::ranges::is_sorted(all, std::greater(), time));
  EXPECT_LE(world_.now() - time(all[0]), halfAnHour);
}

TEST_F(WarsTest, onlyALeaderDeclaresWarAndOnlyOnOthersTownsAtPeace) {
  constexpr int town = 2, own = 1, notLeader = -4, notOpen = -5;
  EXPECT_EQ(ask(470100, {{"townId", own}})["rs"], notOpen);
  EXPECT_EQ(ask(470100, {{"townId", town}})["rs"], 0);
  EXPECT_EQ(ask(470100, {{"townId", town}})["rs"], notOpen);
  const std::string leader = player_.info["playerId"];
  const Json members = ask(220200)["memberInfos"];
  for (const Json& one : members) {
    if (one["id"] != leader) {
      ask(220201, {{"id", one["id"]}, {"type", 2}});  // he hands over
      break;
    }
  }
  EXPECT_EQ(ask(470100, {{"townId", town}})["rs"], notLeader);
}

TEST_F(WarsTest, conquestsAndContestsMakeANameAndTheCourtThanksForBandits) {
  ask(190000);
  int64_t prestige = player_.attr(Power::POWER_prestige);
  auto gained = [&] {
    ask(190000);
    return player_.attr(Power::POWER_prestige) - std::exchange(prestige, player_.attr(Power::POWER_prestige));
  };
  player_.did(Player::TAKE_TOWN);
  EXPECT_GT(gained(), 0);
  player_.did(Player::FIGHT_BOSS);
  EXPECT_GT(gained(), 0);
  player_.did(Player::FIGHT_BOSS);
  EXPECT_EQ(gained(), 0) << "once a day";

  const int64_t yield = player_.attr(Power::POWER_tael_Yield);
  passTime(100);  // by then the last camp has rested
  const Json camps = ask(LOGIN_SNAPSHOT)["banditDungeonInfos"];
  for (const Json& camp : camps) EXPECT_EQ(ask(340001, {{"id", camp["id"]}, {"infos", fullTeam(107, 3000)}})["rs"], 0);
  ask(190000);
  EXPECT_GT(player_.attr(Power::POWER_tael_Yield), yield);
}

}  // namespace
