// A player leaves the game alone for a night, three days, a month, and comes back.
#include "game/building_config.h"
#include "game/game_power_config.h"
#include "game/global_config.h"
#include "game/proxy/player/task_proxy.h"
#include "game/stand_in/stand_in_test.h"

namespace {

using Power = PlayerPowerDefine;
using Types = BuildingTypeConfig;

constexpr int64_t kHour = 3600;
constexpr int64_t kDay = 24 * kHour;

struct Away {
  const char* account;
  int64_t seconds;
  size_t mostLetters;  // that he may find when he comes back
};
void PrintTo(const Away& away, std::ostream* out) { *out << away.account << ", " << away.seconds / kHour << " hours"; }

class AwayTest : public StandInTest, public testing::WithParamInterface<Away> {
 protected:
  AwayTest() : StandInTest(GetParam().account) {}

  static constexpr int barracksPlace = 2;
  CityBuilding* barracks() { return player_.find(Types::BARRACK, barracksPlace); }
  void train(int soldier, int num) {
    ask(BuildingProxy::PRODUCE,
        {{"buildingType", Types::BARRACK}, {"index", barracksPlace}, {"typeid", soldier}, {"num", num}});
  }
  static std::vector<std::string> titlesOfLetters(const Json& snapshot) {
    std::vector<std::string> titles;
    for (const Json& mail : snapshot["mails"]) titles.push_back(mail["title"]);
    return titles;
  }
};

TEST_P(AwayTest, theCityHasGoneOnAndFewLettersWait) {
  constexpr int levelAfterADay = 20;  // of a player who began yesterday
  player_.add(Power::POWER_level, std::max<int64_t>(0, levelAfterADay - player_.attr(Power::POWER_level)));
  if (!barracks()) player_.buildings.push_back({Types::BARRACK, barracksPlace, 1});
  for (int resource = Power::POWER_tael; resource <= Power::POWER_food; ++resource) player_.add(resource, 1'000'000);
  player_.add(Power::POWER_gold, GlobalConfig::autoBuildPrice);

  // The player orders soldiers, lets his city build by itself, and loses half of its prosperity.
  constexpr int infantry = 101, inEachOrder = 20;
  ask(LOGIN_SNAPSHOT);
  barracks()->orders.clear();
  for (int i = 0; i < 2; ++i) train(infantry, inEachOrder);
  ASSERT_EQ(barracks()->orders.size(), 2u);
  ASSERT_EQ(ask(BuildingProxy::BUY_AUTO_BUILD)["rs"], 0);
  player_.add(Power::POWER_boom, -player_.attr(Power::POWER_boom) / 2);

  const int64_t infantryBefore = player_.held(GamePowerConfig::Soldier, infantry);
  const int64_t builtBefore = player_.done(Player::BUILD);
  const int64_t prosperityBefore = player_.attr(Power::POWER_boom);
  const size_t lettersBefore = titlesOfLetters(ask(LOGIN_SNAPSHOT)).size();

  passTime(GetParam().seconds);
  const Json snapshot = ask(LOGIN_SNAPSHOT);

  EXPECT_GE(player_.held(GamePowerConfig::Soldier, infantry), infantryBefore + 2 * inEachOrder);
  EXPECT_GT(player_.done(Player::BUILD), builtBefore + 2) << "automatic building";
  EXPECT_GT(player_.attr(Power::POWER_boom), prosperityBefore + 250);
  EXPECT_GE(player_.attr(Power::POWER_energy), 20);
  const auto letters = titlesOfLetters(snapshot);
  EXPECT_LE(letters.size() - lettersBefore, GetParam().mostLetters) << testing::PrintToString(letters);
}

INSTANTIATE_TEST_SUITE_P(Players, AwayTest,
                         testing::Values(Away{"beginner", 14 * kHour, 2}, Away{"beginner", 3 * kDay, 2},
                                         Away{"beginner", 30 * kDay, 2}, Away{"player", 14 * kHour, 4},
                                         Away{"player", 3 * kDay, 4}, Away{"player", 30 * kDay, 8},
                                         Away{"veteran", 14 * kHour, 5}, Away{"veteran", 3 * kDay, 11},
                                         Away{"veteran", 30 * kDay, 18}));

class ReturnTest : public StandInTest {};

TEST_F(ReturnTest, oldDeedsAreNotTodaysAndYieldsDoNotPileUp) {
  const Json before = ask(LOGIN_SNAPSHOT);
  const Json& team = before["list"][0];
  EXPECT_EQ(team["load"], team["totalTime"]) << "a team that gathers brings as much as its bar promises";

  // The team comes home on the first of three days.
  passTime(3 * kDay);
  const Json after = ask(LOGIN_SNAPSHOT);
  EXPECT_EQ(player_.done(Player::GATHER), 1);
  EXPECT_EQ(after["militaryExploitInfo"]["value"], 0);
  constexpr int gatherOnTheMap = 208;  // a row of DayActiveConfig
  for (const Json& task : after["taskList"]["taskInfos"])
    if (task["tableType"] == TaskInfo::ACTIVITY && task["typeId"] == gatherOnTheMap) EXPECT_EQ(task["num"], 0);

  passTime(60 * kDay);
  int highest = 0;
  for (const Cast::Person* lord : world_.cast.all()) highest = std::max(highest, lord->level);
  EXPECT_LE(ask(LOGIN_SNAPSHOT)["worldGlobalInfo"]["worldLevel"], highest) << "no lord has risen as far as the world";

  // The player's legion has held this imperial city all the time, but what it yields doesn't pile up.
  constexpr int xuchang = 13, untilPeace = 400;
  constexpr int64_t yieldInAnHour = 300'000, mostHours = 12;
  passTime(untilPeace);
  const int64_t ironBefore = player_.attr(Power::POWER_iron);
  EXPECT_EQ(world_.ask(EmperorCityProxy::TAKE_CITY_REWARD, {{"cityId", xuchang}})["rs"], 0);
  EXPECT_EQ(player_.attr(Power::POWER_iron) - ironBefore, mostHours * yieldInAnHour);
}

}  // namespace
