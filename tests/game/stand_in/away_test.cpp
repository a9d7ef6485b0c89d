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
  size_t letters;  // the most that he may find
};
void PrintTo(const Away& away, std::ostream* out) { *out << away.account << ", " << away.seconds / kHour << " hours"; }

class AwayTest : public StandInTest, public testing::WithParamInterface<Away> {
 protected:
  AwayTest() : StandInTest(GetParam().account) {}
  static std::vector<std::string> lettersOf(const Json& snapshot) {
    std::vector<std::string> all;
    for (const Json& mail : snapshot["mails"]) all.push_back(mail["title"]);
    return all;
  }
  void order(const CityBuilding& building, int num) {
    ask(280006, {{"buildingType", building.type}, {"index", building.index}, {"typeid", 101}, {"num", num}});
  }
};

TEST_P(AwayTest, findsACityThatWentOnAndFewLetters) {
  constexpr int barracks = 2, firstMen = 101, each = 20;
  constexpr int grown = 20;  // a player who began yesterday has come so far
  player_.add(Power::POWER_level, std::max<int64_t>(0, grown - player_.attr(Power::POWER_level)));
  if (!player_.find(Types::BARRACK, barracks)) player_.buildings.push_back({Types::BARRACK, barracks, 1});
  for (int id = Power::POWER_tael; id <= Power::POWER_food; ++id) player_.add(id, 1'000'000);
  player_.add(Power::POWER_gold, GlobalConfig::autoBuildPrice);

  ask(LOGIN_SNAPSHOT);
  player_.find(Types::BARRACK, barracks)->orders.clear();
  for (int i = 0; i < 2; ++i) order(*player_.find(Types::BARRACK, barracks), each);
  ASSERT_EQ(player_.find(Types::BARRACK, barracks)->orders.size(), 2u);
  ASSERT_EQ(ask(280012)["rs"], 0);
  const int64_t men = player_.held(GamePowerConfig::Soldier, firstMen);
  const int64_t built = player_.done(Player::BUILD);
  player_.add(Power::POWER_boom, -player_.attr(Power::POWER_boom) / 2);
  const int64_t prosperity = player_.attr(Power::POWER_boom);
  const size_t before = lettersOf(ask(LOGIN_SNAPSHOT)).size();

  passTime(GetParam().seconds);
  const Json snapshot = ask(LOGIN_SNAPSHOT);
  EXPECT_GE(player_.held(GamePowerConfig::Soldier, firstMen), men + 2 * each);  // the orders of other men are done, too
  EXPECT_GT(player_.done(Player::BUILD), built + 2) << "automatic building";
  EXPECT_GT(player_.attr(Power::POWER_boom), prosperity + 250);
  EXPECT_GE(player_.attr(Power::POWER_energy), 20);
  const auto letters = lettersOf(snapshot);
  EXPECT_LE(letters.size() - before, GetParam().letters) << testing::PrintToString(letters);
}

// A team comes home on the first of three days. What it brings is as much as its bar had promised, and no deed of today.
TEST(ReturnTest, findsWhatIsTrueToday) {
  Clock::stepByHand(1'700'000'000);
  World world("veteran");
  auto login = [&world] { return world.handle(20000, Json::object()).front().second; };
  const Json before = logIn();
  const Json& team = before["list"][0];
  EXPECT_EQ(team["load"], team["totalTime"]);
  Clock::step(3 * kDay);
  world.poll();
  const Json after = logIn();
  EXPECT_EQ(world.player.done(Player::GATHER), 1);
  EXPECT_EQ(after["militaryExploitInfo"]["value"], 0);
  for (const Json& task : after["taskList"]["taskInfos"])
    if (task["tableType"] == TaskInfo::ACTIVITY && task["typeId"] == 208) EXPECT_EQ(task["num"], 0);

  Clock::step(60 * kDay);
  world.poll();
  int highest = 0;
  for (const Cast::Person* lord : world.cast.all()) highest = std::max(highest, lord->level);
  EXPECT_LE(logIn()["worldGlobalInfo"]["worldLevel"], highest);

  // His legion has held this imperial city all the time, but what it yields doesn't pile up.
  constexpr int city = 13, untilPeace = 400;
  constexpr int64_t anHour = 300'000, longest = 12;
  Clock::step(untilPeace);
  world.poll();
  const int64_t had = world.player.attr(PlayerPowerDefine::POWER_iron);
  EXPECT_EQ(world.ask(551001, {{"cityId", city}})["rs"], 0);
  EXPECT_EQ(world.player.attr(PlayerPowerDefine::POWER_iron) - had, longest * anHour);
  resetServices();
}

INSTANTIATE_TEST_SUITE_P(Players, AwayTest,
                         testing::Values(Away{"beginner", 14 * kHour, 2}, Away{"beginner", 3 * kDay, 2},
                                         Away{"beginner", 30 * kDay, 2}, Away{"player", 14 * kHour, 4},
                                         Away{"player", 3 * kDay, 4}, Away{"player", 30 * kDay, 8},
                                         Away{"veteran", 14 * kHour, 5}, Away{"veteran", 3 * kDay, 11},
                                         Away{"veteran", 30 * kDay, 18}));

}  // namespace
