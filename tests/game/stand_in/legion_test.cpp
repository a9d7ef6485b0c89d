// The other players on the stand-in server: who they are, and what the members of a legion do for the player.
#include "game/stand_in/stand_in_test.h"

namespace {

class FellowsTest : public StandInTest {};

class LegionlessTest : public StandInTest {
 protected:
  LegionlessTest() : StandInTest("player") {}
};

// Help can be asked for, however the upgrade before it ended.
TEST_F(FellowsTest, canBeAskedForHelpWithEachUpgrade) {
  const Json place{{"buildingType", 6}, {"index", 7}};
  Json sooner = place;
  sooner["useType"] = 1;
  for (int end : {280004, 280003, 280004}) {
    Json begun = ask(280001, {{"type", 2}, {"buildingShortInfos", Json::array({place})}});
    ASSERT_EQ(begun["buildingShortInfos"][0]["rs"], 0);
    EXPECT_EQ(ask(280017, place)["rs"], 0);
    EXPECT_LT(ask(280017, place)["rs"], 0);
    EXPECT_EQ(ask(LOGIN_SNAPSHOT, Json::object())["helpInfos"], Json::array({place}));
    ASSERT_EQ(ask(end, sooner)["rs"], 0);
    EXPECT_TRUE(ask(LOGIN_SNAPSHOT, Json::object())["helpInfos"].empty());
  }
}

TEST_F(FellowsTest, haveDoneTogetherWhatTheLegionHasDoneToday) {
  constexpr int gold = 200, untilOthersGive = 200, exchanged = 1, worth = 3;
  const int64_t before = ask(220012)["panelInfo"]["activityValue"];
  ASSERT_EQ(ask(220002, {{"id", exchanged}, {"opt", 1}})["rs"], 0);
  const Json active = ask(220012);
  EXPECT_EQ(active["panelInfo"]["activityValue"], before + worth);
  EXPECT_EQ(active["menberInfo"].back()["name"], player_.info["name"]);
  EXPECT_EQ(active["menberInfo"].back()["activityvalue"], worth);

  ask(220008, {{"power", gold}});
  passTime(untilOthersGive);
  const Json today = ask(590000)["info"];
  int sum = 0;
  for (const Json& one : today["rankInfo"]) sum += one["performance"].get<int>();
  EXPECT_EQ(sum, today["dayNum"]);
  EXPECT_GT(today["dayNum"], today["myNum"]);
  EXPECT_GT(today["myNum"], 0);
}

// Everybody whose id an answer tells.
void collect(const Json& part, std::set<std::string>& ids) {
  if (part.is_object()) {
    for (const char* field : {"playerId", "id"}) {
      if (bool isPerson = *field == 'p' || (part.contains("capacity") && !part.contains("oomph"));
          isPerson && part.contains(field) && part[field].is_string())
        ids.insert(part[field].get<std::string>());
    }
    for (const auto& [name, inner] : part.items()) collect(inner, ids);
  } else if (part.is_array()) {
    for (const Json& inner : part) collect(inner, ids);
  }
}

TEST_F(FellowsTest, canBeLookedAtAndWrittenToWhereverTheyAreShown) {
  std::set<std::string> shown;
  for (int command : {20000, 20400, 80100, 160000, 170000, 200100, 210000, 210001, 220202, 220600})
    collect(ask(command), shown);
  shown.erase("0");
  shown.erase(player_.info["playerId"]);
  ASSERT_GT(shown.size(), 40u);
  for (const std::string& id : shown) {
    const Json card = ask(140001, {{"playerId", id}});
    ASSERT_EQ(card["rs"], 0) << id;
    Json letter =
        ask(160003, {{"name", Json::array({card["info"]["name"]})}, {"title", "问候"}, {"context", "别来无恙？"}});
    EXPECT_TRUE(letter["notGetNameList"].empty()) << card["info"]["name"];
  }
}

// Each legion has as many members as the list of legions says.
TEST_F(LegionlessTest, findsAllMembersWhenHeJoins) {
  int joined = 0;
  const Json legions = ask(220100)["shortInfos"];
  for (const Json& legion : legions) {
    if (ask(220102, {{"id", legion["id"]}, {"type", 1}}).value("type", 0) != 3) continue;
    ++joined;
    EXPECT_EQ(ask(220200)["memberInfos"].size(), legion["curNum"].get<size_t>() + 1) << legion["name"];
    EXPECT_EQ(ask(220600)["panelInfo"]["cangettael"], 0);
    EXPECT_EQ(ask(220201, {{"id", player_.info["playerId"]}, {"type", 3}})["rs"], 0);
  }
  EXPECT_GT(joined, 10);
  const Json later = ask(220100)["shortInfos"];
  for (size_t i = 0; i < legions.size(); ++i)
    for (const char* field : {"name", "curNum", "oomph"}) EXPECT_EQ(later[i][field], legions[i][field]);
}

TEST_F(LegionlessTest, findsALegionAsHeHasLeftIt) {
  auto enter = [&] {
    const Json found = ask(220104, {{"name", "江东水师"}});
    ask(220102, {{"id", found["infos"][0]["id"]}, {"type", 1}});
    return ask(220007)["armyInfo"]["allBuild"].get<int>();
  };
  int before = enter();
  player_.add(PlayerPowerDefine::POWER_gold, 100);
  int given = ask(220008, {{"power", 200}})["armyInfo"]["allBuild"];
  EXPECT_GT(given, before);
  ask(220201, {{"id", player_.info["playerId"]}, {"type", 3}});
  EXPECT_EQ(enter(), given);
}

// The others keep to the player's rules.
TEST_F(LegionlessTest, seesItsLeaderRaiseWhatTheMembersHavePaidFor) {
  ask(220102, {{"id", ask(220104, {{"name", "江东水师"}})["infos"][0]["id"]}, {"type", 1}});
  const int before = ask(220010)["techInfo"]["techLv"];
  constexpr int day = 86'400;
  for (int i = 0; i < 2; ++i) passTime(day);
  const Json sciences = ask(220010)["techInfo"];
  const Json hall = ask(220007)["armyInfo"];
  EXPECT_GT(sciences["techLv"], before);
  EXPECT_LT(hall["allBuild"], std::max(hall["buildNeed"], sciences["buildNeed"]));
}

TEST_F(FellowsTest, beginAWeekWithNothingDone) {
  for (int day = 0; day < 7; ++day) world_.beginDay();  // one of them is a Monday
  EXPECT_EQ(ask(590000)["info"]["rank"], 1);
}

TEST_F(FellowsTest, answerALetterToAllInTheirOwnTime) {
  Json all = Json::array();
  const Json members = ask(220200)["memberInfos"];
  for (const Json& one : members)
    if (one["name"] != player_.info["name"]) all.push_back(one["name"]);
  auto answers = [this] {
    const Json mails = ask(160000)["mails"];
    return std::ranges::count_if(mails, [](const Json& mail) { return mail["title"] == "复集合"; });
  };
  ask(160003, {{"name", all}, {"title", "集合"}, {"context", "今晚攻城"}});
  passTime(45);
  EXPECT_EQ(answers(), 1);
  passTime(3600);
  EXPECT_EQ(answers(), 3);
}

TEST_F(LegionlessTest, foundsOneThatHasNothingYetAndThatOthersJoin) {
  player_.add(PlayerPowerDefine::POWER_gold, 100);
  ASSERT_EQ(ask(220103, {{"name", "同心会"}, {"way", 1}, {"joinway", 2}})["rs"], 0);
  const Json hub = ask(220600);
  const Json trial = ask(270000);
  EXPECT_EQ(hub["memberInfos"].size(), 1u);
  EXPECT_EQ(hub["armyInfo"]["allBuild"], 0);
  EXPECT_EQ(hub["panelInfo"]["activityValue"], 0);
  EXPECT_EQ(trial["maxPassId"], 0);
  EXPECT_EQ(trial["dungeonInfos"][0]["curBoxCount"], 0);
  EXPECT_TRUE(ask(220016)["list"].empty());
  constexpr int day = 86400, salary = 305;
  passTime(day);
  const Json applications = ask(220202)["applyInfos"];
  ASSERT_FALSE(applications.empty());
  EXPECT_EQ(ask(220203, {{"id", applications[0]["id"]}, {"type", 1}})["rs"], 0);
  EXPECT_EQ(ask(220200)["memberInfos"].size(), 2u);
  passTime(day);
  EXPECT_EQ(player_.attr(salary), 0) << "its level opens no tasks yet";
}

}  // namespace
