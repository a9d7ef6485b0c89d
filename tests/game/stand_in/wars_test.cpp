// The stand-in server's wars as attackers, defenders and onlookers meet them, from the first day to the prizes.
#include "framework/config_data_manager.h"
#include "game/stand_in/stand_in_test.h"
#include "game/world_layout.h"
#include "server/modules/army/men.h"
#include "server/modules/war/towns.h"

namespace {

using Kind = GamePowerConfig;
using Power = PlayerPowerDefine;

constexpr int kXiangyang = 1, kTaiyuan = 2;  // lord cities; the player's legion holds the first one
constexpr int kInfantryGrade7 = 107;         // a kind of soldiers
constexpr int kMinute = 60, kHour = 3600;
constexpr int kLordCitiesAtWar = 601, kLegionsAtWar = 261, kImperialWar = 721;  // seconds from the world's beginning
constexpr int kUntilNextWar = 840;  // seconds from the opening of a war to the next one of its kind

class WarsTest : public StandInTest {
 protected:
  explicit WarsTest(const std::string& account = "veteran") : StandInTest(account) {
    player_.add({Kind::Soldier, kInfantryGrade7, 100'000});
    player_.add(Power::POWER_gold, 100'000);
    player_.add(Power::POWER_crusadeEnergy, 20);
  }
  size_t countLetters(const std::string& about) {
    const Json mails = ask(MailProxy::ASK_MAILS).at("mails");
    return size_t(std::ranges::count_if(mails, [&about](const Json& mail) {
      return mail["title"].get<std::string>().find(about) != std::string::npos;
    }));
  }

  // Attacks the boss, the wall or a defender of Taiyuan, as the command says. Returns the result: 0 is granted.
  int attackTaiyuan(int command, const Json& more = Json::object()) {
    Json request{{"cityId", kTaiyuan}, {"infos", fullTeam(kInfantryGrade7, 1000)}};
    request.update(more);
    buyOffRest();
    return ask(command, request)["rs"];
  }
  void buyOffRest() {  // after the last attack
    constexpr int ofAttack = 0;
    ask(LordCityBattleProxy::BUY_OFF_REST, {{"cityId", kTaiyuan}, {"type", ofAttack}});
  }
  Json hostOfTaiyuan() { return ask(LordCityProxy::GET_CITY, {{"cityId", kTaiyuan}})["host"]; }
  void takeTaiyuan() {
    for (int i = 0; i < 30 && hostOfTaiyuan()["hostLegion"] != player_.info["legionName"]; ++i) {
      const bool isWallHit = attackTaiyuan(LordCityBattleProxy::ATTACK_WALL) == 0;
      if (!isWallHit) attackTaiyuan(LordCityBattleProxy::ATTACK_BOSS);  // he has to fall first
    }
  }

  void moveCityNear(Row place) {
    player_.info["worldTileX"] = place.num("dataX") + 3;
    player_.info["worldTileY"] = place.num("dataY");
  }
  // Returns the result: 0 is granted.
  int sendTeamTo(Row place, int menAtEachPost) {
    const Json team = fullTeam(kInfantryGrade7, menAtEachPost);
    return ask(MarchProxy::ATTACK_OR_GATHER,
               {{"team", team}, {"x", place.num("dataX")}, {"y", place.num("dataY")}})["rs"];
  }
};

// ---- lord cities

TEST_F(WarsTest, aLordCanDetainInhabitantsOfHisCityUntilHeLosesIt) {
  auto skillsLeft = [this] { return ask(LOGIN_SNAPSHOT)["citySkillInfos"]; };
  EXPECT_EQ(skillsLeft(), Json::parse(R"([{"typeId": 1, "leesNum": 2}])"));
  passTime(kLordCitiesAtWar);
  takeTaiyuan();
  EXPECT_EQ(skillsLeft()[1], Json::parse(R"({"typeId": 2, "leesNum": 5})"));

  auto inhabitantOf = [this](int city) -> const Cast::Person& {
    for (const Cast::Person& person : world_.cast.afar())
      if (WorldLayout::getLordCityIdByPos(person.city.x, person.city.y) == city) return person;
    return world_.cast.others()[0];
  };
  auto detain = [this](const Cast::Person& who) {  // returns the result: 0 is granted
    constexpr int skillOfTaiyuan = 2;
    return ask(LordCityBattleProxy::USE_SKILL, {{"typeId", skillOfTaiyuan}, {"targetPlayerId", who.playerId}})["rs"]
        .get<int>();
  };
  EXPECT_NE(detain(inhabitantOf(kXiangyang)), 0);
  EXPECT_EQ(skillsLeft()[1]["leesNum"], 5);

  const Cast::Person& neighbour = inhabitantOf(kTaiyuan);
  EXPECT_EQ(detain(neighbour), 0);
  EXPECT_EQ(skillsLeft()[1]["leesNum"], 4);

  auto isDetained = [&] {
    const Json tiles = ask(WorldProxy::GET_TILES, {{"x", neighbour.city.x}, {"y", neighbour.city.y}})["worldTileInfos"];
    return std::ranges::any_of(tiles, [&](const Json& tile) {
      return tile.contains("buildingInfo") && tile["buildingInfo"]["playerId"] == neighbour.playerId &&
             tile["buildingInfo"].value("banMove", 0) == 1;
    });
  };
  EXPECT_TRUE(isDetained());
  passTime(12 * kHour);  // by then others have taken the city
  EXPECT_FALSE(isDetained());
  EXPECT_TRUE(skillsLeft().empty());
}

TEST_F(WarsTest, whoeverFoughtForALordCityIsPaidForHisLegionsPlace) {
  passTime(kLordCitiesAtWar);
  ASSERT_EQ(attackTaiyuan(LordCityBattleProxy::ATTACK_BOSS), 0);
  passTimeInSteps(120);  // the boss has fallen by then

  constexpr int player = 2;
  const Json defenders = ask(LordCityBattleProxy::GET_DEFENDERS, {{"cityId", kTaiyuan}})["defenderInfoes"];
  ASSERT_EQ(defenders[0]["type"], player);
  const std::string defenderId = std::to_string(defenders[0]["id"].get<int64_t>());
  ASSERT_EQ(attackTaiyuan(LordCityBattleProxy::ATTACK_PLAYER, {{"playerId", defenderId}}), 0);

  // The player's own fights stay, however many others there are, and can be seen again.
  passTimeInSteps(170);
  const Json reports = ask(LordCityAffairsProxy::GET_OWN_REPORTS, {{"cityId", kTaiyuan}})["reports"];
  ASSERT_EQ(reports.size(), 2u);
  for (const Json& report : reports)
    EXPECT_EQ(ask(BattleProxy::GET_STORED_FIGHT, {{"battleId", report["battleId"]}})["rs"], 0);

  EXPECT_EQ(countLetters("郡城争夺排名"), 0u);
  passTimeInSteps(20);
  EXPECT_EQ(countLetters("郡城争夺排名"), 1u);
  passTime(kUntilNextWar);  // the next war is fought without him
  EXPECT_EQ(countLetters("郡城争夺排名"), 1u);
}

TEST_F(WarsTest, aBossKeepsTheHealthThatAFightHasLeftHim) {
  passTime(kLordCitiesAtWar);
  auto healthOfBoss = [this] { return hostOfTaiyuan()["bossNowHp"].get<int64_t>(); };
  auto attackAndMeasureDamage = [&](int menAtEachPost) {
    const int64_t before = healthOfBoss();
    EXPECT_EQ(attackTaiyuan(LordCityBattleProxy::ATTACK_BOSS, {{"infos", fullTeam(kInfantryGrade7, menAtEachPost)}}),
              0);
    return before - healthOfBoss();
  };
  const int64_t damageOfFew = attackAndMeasureDamage(1);
  const int64_t damageOfMany = attackAndMeasureDamage(1000);
  EXPECT_LT(damageOfFew, damageOfMany);

  // The client shows the health of a boss who stands alone in his place.
  constexpr int lastOnTheLeft = 20, placeOfBoss = 25;
  const int64_t health = healthOfBoss();
  const Json attack{{"cityId", kTaiyuan}, {"infos", fullTeam(kInfantryGrade7, 1000)}};
  buyOffRest();
  Json guards = Json::array();
  ask(LordCityBattleProxy::ATTACK_BOSS, attack);
  for (const Json& puppet : told_[BattleProxy::FIGHT]["battle"]["puppets"])
    if (puppet["attr"]["index"] > lastOnTheLeft) guards.push_back(puppet["attr"]);
  ASSERT_EQ(guards.size(), 1u);
  EXPECT_EQ(guards[0]["index"], placeOfBoss);
  EXPECT_EQ(guards[0]["hp"], health);
}

TEST_F(WarsTest, aDefenderOfALordCityIsRankedWithTheFightsOfHisTeam) {
  passTime(kLordCitiesAtWar);
  ASSERT_EQ(ask(LordCityBattleProxy::SET_DEFENCE_TEAM,
                {{"cityId", kXiangyang}, {"members", fullTeam(kInfantryGrade7, 15'000)}})["rs"],
            0);
  passTimeInSteps(230);  // longer than its boss stands
  const size_t fights = ask(LordCityAffairsProxy::GET_OWN_REPORTS, {{"cityId", kXiangyang}})["reports"].size();
  ASSERT_GT(fights, 0u);

  auto fightsIn = [this](int ranking, const std::string& name) {  // null: the name isn't listed
    const Json ranks = ask(ranking, {{"cityId", kXiangyang}})["ranks"];
    const Json* rank = ranks.lookUp("name", name);
    return rank ? rank->at("times") : Json();
  };
  EXPECT_EQ(fightsIn(LordCityAffairsProxy::GET_PLAYER_RANKS, player_.info["name"]), fights);
  EXPECT_EQ(fightsIn(LordCityAffairsProxy::GET_LEGION_RANKS, player_.info["legionName"]), fights);
}

// The same enemies attack the same team, with and without inspiration.
TEST_F(WarsTest, inspirationHelpsDefenders) {
  auto countDefeats = [](bool isInspired, int men) {
    World world("veteran");
    world.player.add({Kind::Soldier, kInfantryGrade7, 100'000});
    world.player.add(Power::POWER_gold, 100'000);
    auto askWorld = [&world](int command, const Json& request) {
      return world.handle(command, request).front().second;
    };
    Clock::step(kLordCitiesAtWar);
    world.poll();

    constexpr int highest = 5;
    for (int level = 0; isInspired && level < highest; ++level) {
      for (int inspiration : {4, 5, 6, 7})  // rows of InspireConfig
        EXPECT_EQ(askWorld(LordCityAffairsProxy::BUY_BUFF, {{"cityId", kXiangyang}, {"inspireId", inspiration}})["rs"],
                  0);
    }
    EXPECT_EQ(askWorld(LordCityBattleProxy::SET_DEFENCE_TEAM,
                       {{"cityId", kXiangyang}, {"members", fullTeam(kInfantryGrade7, men)}})["rs"],
              0);
    Clock::step(200);
    world.poll();

    constexpr int lost = 1;
    const Json reports = askWorld(LordCityAffairsProxy::GET_OWN_REPORTS, {{"cityId", kXiangyang}})["reports"];
    return std::ranges::count(reports, Json(lost), [](const Json& report) { return report["result"]; });
  };
  int64_t without = 0, with = 0;
  for (int men : {200, 250, 300, 350}) {
    without += countDefeats(false, men);
    with += countDefeats(true, men);
  }
  EXPECT_LT(with, without);
}

class OnlookersWarsTest : public WarsTest {
 protected:
  OnlookersWarsTest() : WarsTest("player") {}  // a player without a legion
};

TEST_F(OnlookersWarsTest, aPlayerWhoOnlyWatchesPaysNothingAndIsPaidNothing) {
  passTime(kLordCitiesAtWar);
  const int64_t goldBefore = player_.attr(Power::POWER_gold);
  EXPECT_EQ(ask(LordCityBattleProxy::GET_PLAYER_INFO, {{"cityId", kTaiyuan}})["infos"]["participate"], 0);
  EXPECT_NE(ask(LordCityAffairsProxy::BUY_BUFF, {{"cityId", kTaiyuan}, {"inspireId", 4}})["rs"], 0);
  EXPECT_NE(
      ask(LordCityBattleProxy::ATTACK_BOSS, {{"cityId", kTaiyuan}, {"infos", fullTeam(kInfantryGrade7, 1000)}})["rs"],
      0);
  EXPECT_EQ(player_.attr(Power::POWER_gold), goldBefore);
  EXPECT_EQ(ask(LegionWarProxy::ENTER_FIELD)["rs"], 0) << "the field can still be seen when the legions' war is over";

  passTime(kUntilNextWar);
  for (const char* war : {"郡城争夺", "同盟混战", "皇城争霸"}) EXPECT_EQ(countLetters(war), 0u) << war;
}

// ---- the war of the legions

TEST_F(WarsTest, theWarOfTheLegionsHasAWinnerAndRanksTheOthersByHowLongTheyLast) {
  constexpr int signUpOpen = 130;  // seconds from the world's beginning
  passTime(signUpOpen);
  const Json signUp{{"type", 0}, {"fightInfos", fullTeam(kInfantryGrade7, 1000)}, {"fightTeamCapacity", "900000"}};
  ASSERT_EQ(ask(LegionWarProxy::SIGN_UP_OR_OFF, signUp)["rs"], 0);
  passTime(kLegionsAtWar - signUpOpen);

  ask(LegionWarProxy::ENTER_FIELD);  // from now on the player hears of each fight
  std::vector<Json> reports;
  Json progress;
  for (int second = 0; second < 125; ++second) {
    Clock::step(1);
    for (const auto& [command, message] : world_.poll()) {
      if (command == LegionWarProxy::REPORT_CAME) reports.push_back(message["reportInfos"]);
      if (command == LegionWarProxy::ROUND_CHANGED) progress = message["combatProgress"];
    }
  }
  const Json ranks = ask(LegionWarProxy::GET_LEGION_RANKS);
  EXPECT_EQ(ask(LegionWarProxy::ENTER_FIELD)["combatProgress"], progress);
  EXPECT_EQ(progress["showState"], 1) << "no next round";
  EXPECT_EQ(progress["totalRound"], progress["allRound"]);

  ASSERT_FALSE(reports.empty());
  ASSERT_TRUE(reports.back().contains("winnerLegionInfo"));
  std::map<std::string, int> places{{reports.back()["winnerLegionInfo"]["legionName"], 1}};
  std::set<int> percentLeft;  // of each team's men
  for (const Json& report : reports) {
    if (report.contains("eliminateInfo"))
      places[report["eliminateInfo"]["legionName"]] = report["eliminateInfo"]["rank"];
    for (const char* side : {"attackTeam", "defendTeam"})
      percentLeft.insert(report["fightInfo"][side]["percent"].get<int>());
  }
  ASSERT_EQ(ranks["memberInfos"].size(), world_.cast.warring().size());
  for (const Json& legion : ranks["memberInfos"]) EXPECT_EQ(legion["rank"], places[legion["name"]]) << legion["name"];
  EXPECT_GT(percentLeft.size(), 5u) << "not everybody has the same part of his men left";
  EXPECT_EQ(countLetters("同盟混战同盟战绩"), 1u);
}

TEST_F(WarsTest, aPlayerWhoHasNotSignedUpIsNotCountedAmongHisLegionsFighters) {
  passTimeInSteps(kLegionsAtWar + 60);
  const size_t fellows = world_.cast.othersOf(player_.info["legionName"]).size();
  EXPECT_EQ(ask(LegionWarProxy::GET_LEGION_RANKS)["myInfos"]["memberNum"], fellows);
}

// ---- imperial cities

// The player has to beat one defender after the other. Whoever wants the camp next has to beat the player's team.
TEST_F(WarsTest, aCampOfTheImperialWarIsTakenFromAllItsDefendersAndCanBeLostAgain) {
  constexpr int campOfLuoyang = 9;
  Row camp = ConfigDataManager::find(ConfigData::EmperorWarConfig, campOfLuoyang);
  auto state = [this] { return ask(EmperorCityProxy::GET_CITY, {{"cityId", campOfLuoyang}}); };
  auto isLegionThere = [&] { return state()["defLegionName"] == player_.info["legionName"]; };
  moveCityNear(camp);
  passTime(kImperialWar);
  ASSERT_EQ(state()["defTeamList"].size(), 2u);

  ASSERT_EQ(sendTeamTo(camp, 3000), 0);
  for (int second = 0; second < 60 && !isLegionThere(); ++second) passTime(1);
  EXPECT_TRUE(isLegionThere());
  const Json fights = ask(EmperorCityProxy::GET_REPORTS)["cityFightInfoList"];
  EXPECT_EQ(std::ranges::count(fights, player_.info["name"], [](const Json& fight) { return fight["ourSideName"]; }),
            2);
  EXPECT_NE(state()["cityInfo"]["legionName"], player_.info["legionName"]) << "it has to be occupied wholly";
  EXPECT_GT(state()["integralSpeed"], 0);
  EXPECT_EQ(state()["defTeamList"][0]["name"], player_.info["name"]);

  constexpr int newLegionName = 3351;  // an item
  player_.add({Kind::Item, newLegionName, 1});
  ASSERT_EQ(ask(ItemProxy::USE_ITEM_WITH_NAME, {{"typeId", newLegionName}, {"name", "新盟"}})["rs"], 0);
  EXPECT_TRUE(isLegionThere());
  EXPECT_GT(ask(EmperorCityProxy::GET_RANKS)["personRankList"].size(), 0);

  passTimeInSteps(30);
  EXPECT_EQ(state()["cityInfo"]["legionName"], player_.info["legionName"]);

  // Hardly anybody is left of the player's team.
  for (Json& team : player_.part(MARCHES))
    for (Json& slot : team["fightInfos"]) slot["num"] = 1;
  for (int second = 0; second < 330 && isLegionThere(); ++second) passTime(1);
  ASSERT_FALSE(isLegionThere());
  EXPECT_LT(state()["integralSpeed"], 0) << "what his legion had of it falls back";
  EXPECT_EQ(player_.done(Player::TAKE_IMPERIAL_CITY), 0);
}

TEST_F(WarsTest, partHoursOfAnImperialCitysYieldAreKeptUntilTheNextTime) {
  constexpr int xuchang = 13;
  constexpr int minutesADay = 24 * 60;
  constexpr int64_t ironAnHour = 300'000;
  // Waits for this time of day, fetches the yield and returns for how many hours it was.
  auto fetchAt = [this](int hour, int minute) {
    const time_t now = time_t(world_.now());
    const std::tm date = *std::localtime(&now);
    const int minutesUntil = hour * 60 + minute - date.tm_hour * 60 - date.tm_min;
    passTime(kMinute * ((minutesUntil + minutesADay) % minutesADay));  // below 0: that time comes tomorrow

    const int64_t ironBefore = player_.attr(Power::POWER_iron);
    bool isFetched = false;
    for (int i = 0; i < 10 && !isFetched; ++i) {
      isFetched = ask(EmperorCityProxy::TAKE_CITY_REWARD, {{"cityId", xuchang}})["rs"] == 0;
      if (!isFetched) passTime(kMinute);  // it may be fought for
    }
    return (player_.attr(Power::POWER_iron) - ironBefore) / ironAnHour;
  };
  passTime(kImperialWar + 420);
  fetchAt(10, 20);
  const int64_t hoursUntilEvening = fetchAt(18, 5);
  EXPECT_GE(hoursUntilEvening + fetchAt(22, 0), 11);
}

// ---- towns

// A town falls when nobody but the player's fellows defends it.
TEST_F(WarsTest, aTownIsHeldByTheTeamThatDefendsIt) {
  constexpr int yuzhang = 5;
  Row town = ConfigDataManager::find(ConfigData::TownWarConfig, yuzhang);
  const std::string legion = player_.info["legionName"];
  ASSERT_EQ(world_.shared.of<Towns>().holderOf(yuzhang), legion);

  moveCityNear(town);
  ASSERT_EQ(sendTeamTo(town, 15'000), 0);
  passTime(kHour + 1);
  EXPECT_EQ(world_.shared.of<Towns>().holderOf(yuzhang), legion);
  EXPECT_EQ(countLetters(std::string(town.text("stateName"))), 1u);

  const Json report = ask(CityWarProxy::GET_BATTLE_REPORT, {{"townId", yuzhang}});
  const Json& defender = report["townFightInfoList"][0]["defendTeam"];
  EXPECT_EQ(report["winLegionName"], legion);
  EXPECT_EQ(defender["playerName"], player_.info["name"]);
  EXPECT_EQ(defender["teamId"], player_.part(MARCHES).back()["id"]) << "the player's page finds his team by this id";

  player_.rename("赵子龙");
  const Json laterReport = ask(CityWarProxy::GET_BATTLE_REPORT, {{"townId", yuzhang}});
  EXPECT_EQ(laterReport["townFightInfoList"][0]["defendTeam"]["playerName"], "赵子龙");
}

// The player has declared a war and sends nobody: his fellows fight it out, and he can read how it went.
TEST_F(WarsTest, aDeclaredWarHasAnEnd) {
  constexpr int guiyang = 2;
  ASSERT_EQ(ask(CityWarProxy::DECLARE_WAR, {{"townId", guiyang}})["rs"], 0);
  passTime(kHour + 1);
  Row town = ConfigDataManager::find(ConfigData::TownWarConfig, guiyang);
  EXPECT_EQ(countLetters(std::string(town.text("stateName"))), 1u);

  const Json report = ask(CityWarProxy::GET_BATTLE_REPORT, {{"townId", guiyang}});
  EXPECT_EQ(report["rs"], 0);
  EXPECT_FALSE(report["townFightInfoList"].empty());
  EXPECT_EQ(report["winLegionName"], world_.shared.of<Towns>().holderOf(guiyang));
}

TEST_F(WarsTest, onlyALeaderDeclaresWarAndOnlyOnOthersTownsAtPeace) {
  constexpr int lingling = 1, guiyang = 2;  // the player's legion holds the first one
  constexpr int notLeader = -4, notOpen = -5;
  EXPECT_EQ(ask(CityWarProxy::DECLARE_WAR, {{"townId", lingling}})["rs"], notOpen);
  EXPECT_EQ(ask(CityWarProxy::DECLARE_WAR, {{"townId", guiyang}})["rs"], 0);
  EXPECT_EQ(ask(CityWarProxy::DECLARE_WAR, {{"townId", guiyang}})["rs"], notOpen);

  constexpr int handsOver = 2;
  const Json members = ask(LegionProxy::GET_OWN_LEGION)["memberInfos"];
  for (const Json& member : members) {
    if (member["id"] == player_.info["playerId"]) continue;
    ask(LegionProxy::CHANGE_MEMBER, {{"id", member["id"]}, {"type", handsOver}});
    break;
  }
  EXPECT_EQ(ask(CityWarProxy::DECLARE_WAR, {{"townId", guiyang}})["rs"], notLeader);
}

// ---- the arena, and what deeds bring

// Others challenge each other and the player, and his saved team defends his place.
TEST_F(WarsTest, othersFightInTheArena) {
  auto rivals = [this] { return ask(LOGIN_SNAPSHOT)["areaInfo"]["fightInfos"]; };
  auto countDefences = [this] {
    constexpr int defence = 2;
    const Json reports = ask(ArenaProxy::GET_REPORTS)["perInfos"];
    return std::ranges::count(reports, Json(defence), [](const Json& report) { return report["type"]; });
  };
  const Json rivalsBefore = rivals();
  const auto defencesBefore = countDefences();
  for (size_t i = 0; i <= world_.cast.others().size(); ++i) passTime(kHour / 2);
  EXPECT_NE(rivals(), rivalsBefore);
  EXPECT_EQ(countDefences(), defencesBefore + 1);
}

TEST_F(WarsTest, theArenasNewestReportsAreFirst) {
  passTime(kHour / 2);  // the reports from before that time are written when he looks
  const Json reports = ask(ArenaProxy::GET_REPORTS)["allInfos"];
  auto timeOf = [](const Json& report) { return report["time"].get<int64_t>(); };
  EXPECT_TRUE(std::ranges::is_sorted(reports, std::greater(), timeOf));
  EXPECT_LE(world_.now() - timeOf(reports[0]), kHour / 2);
}

TEST_F(WarsTest, conquestsAndContestsBringPrestigeAndBeatenBanditsRaiseTheYields) {
  letConsequencesFollow();
  auto prestigeFor = [this](Player::Deed deed) {
    const int64_t before = player_.attr(Power::POWER_prestige);
    player_.did(deed);
    letConsequencesFollow();
    return player_.attr(Power::POWER_prestige) - before;
  };
  EXPECT_GT(prestigeFor(Player::TAKE_TOWN), 0);
  EXPECT_GT(prestigeFor(Player::FIGHT_BOSS), 0);
  EXPECT_EQ(prestigeFor(Player::FIGHT_BOSS), 0) << "once a day";

  const int64_t yieldBefore = player_.attr(Power::POWER_tael_Yield);
  passTime(100);  // by then the last camp has rested
  const Json camps = ask(LOGIN_SNAPSHOT)["banditDungeonInfos"];
  for (const Json& camp : camps)
    EXPECT_EQ(ask(BanditDungeonProxy::ATTACK, {{"id", camp["id"]}, {"infos", fullTeam(kInfantryGrade7, 3000)}})["rs"],
              0);
  letConsequencesFollow();
  EXPECT_GT(player_.attr(Power::POWER_tael_Yield), yieldBefore);
}

}  // namespace
