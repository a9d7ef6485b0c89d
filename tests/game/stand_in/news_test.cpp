// What the stand-in server tells by itself.
#include <filesystem>
#include <fstream>
#include <regex>

#include "framework/config_data_manager.h"
#include "framework/schemas.h"
#include "game/custom_head_manager.h"
#include "game/stand_in/stand_in_test.h"
#include "support/folders.h"

namespace {

namespace fs = std::filesystem;
using Power = PlayerPowerDefine;
using testing::ElementsAre;

class NewsTest : public StandInTest {
 protected:
  enum Push {
    DELIVERY = 20'007,
    PAID = 30'102,
    REVIEWED = 140'202,
    NEW_LETTER = 160'010,
    SHARES_LEFT = 230'029,
    SHOWN = 250'000,
    INVITED = 360'047,
    EXAM_BEGINS = 370'101
  };
  void say(int command, const Json& request = Json::object()) { hear(world_.handle(command, request)); }
  // The player is there, and hears what happens.
  void listen(int64_t seconds) {
    constexpr int64_t step = 30;
    for (; seconds > 0; seconds -= step) {
      say(8888);
      Clock::step(double(step));
      hear(world_.poll());
    }
  }
  void hear(const std::deque<std::pair<int, Json>>& said) {
    for (const auto& [command, message] : said) heard_[command].push_back(message);
  }
  std::map<int, std::vector<Json>> heard_;
};

TEST_F(NewsTest, anEveningIsToldInTheChat) {
  constexpr int hour = 3600, notice = 6, mostAnHour = 30;
  say(20000);
  listen(30);
  for (int town : {2, 24}) say(470100, {{"townId", town}});
  player_.add(Power::POWER_militaryRank, 1);
  player_.add(Power::POWER_level, 10);
  player_.info["legionLevel"] = player_.info["legionLevel"].get<int>() + 1;
  listen(2 * hour);
  for (const auto& learn : world_.onLegionLeft) learn("西凉铁骑", true);  // it is no more, and its towns are free
  listen(hour / 2);

  std::map<int, int> told;
  int lines = 0;
  for (const Json& one : heard_[SHOWN]) {
    if (one["type"] == notice) {
      ++told[one["noticeId"]];
      ++lines;
    }
  }
  EXPECT_LE(lines, 5 * mostAnHour / 2) << "more would drown what players say";
  const std::set<int> rare{2703, 6703};  // nobody has the capital, and no lord city has another lord
  for (Row row : ConfigDataManager::table(ConfigData::NoticeConfig))
    EXPECT_TRUE(told.contains(row.num("ID")) || rare.contains(row.num("ID"))) << row.place();
  EXPECT_TRUE(heard_[EXAM_BEGINS].empty()) << "the player takes part in no exam";
  EXPECT_FALSE(heard_[SHARES_LEFT].empty());
}

TEST_F(NewsTest, whatThePlayerDoesHasAnEcho) {
  say(240000, {{"cdkey", "pay30"}});
  ASSERT_EQ(heard_[PAID].size(), 1u);
  EXPECT_EQ(heard_[PAID][0]["amount"], 30);

  say(160003, {{"name", {"关羽"}}, {"title", "问安"}, {"context", "别来无恙？"}});
  EXPECT_TRUE(heard_[NEW_LETTER].empty());
  listen(60);
  EXPECT_EQ(heard_[NEW_LETTER].size(), 1u);

  constexpr int day = 86'400;
  const int price = ConfigDataManager::find(ConfigData::CustomIconConfig, 1).num("price");
  player_.add(Power::POWER_gold, 10'000);
  player_.info["customHeadStatus"] = int(CustomHeadStatus::NORMAL);
  for (int picture = 0; picture < 3; ++picture) {
    const int64_t gold = player_.attr(Power::POWER_gold);
    say(140201);
    listen(120);
    say(140201);  // the same one again, as after a lost answer
    EXPECT_EQ(player_.attr(Power::POWER_gold), gold - price);
    passTime(day);
  }
  std::vector<CustomHeadStatus> reviews;
  for (const Json& review : heard_[REVIEWED]) reviews.push_back(CustomHeadStatus(review["status"].get<int>()));
  using enum CustomHeadStatus;
  EXPECT_THAT(reviews, ElementsAre(FIRST_AUDIT, OWN, AGAIN_AUDIT, OWN, AGAIN_AUDIT, ONCE_OWN));
}

TEST_F(NewsTest, aLordInvitesWhoHasFoughtForHisCity) {
  constexpr int opens = 480, gathers = 130, lasts = 420, city = 2;
  world_.cast.legionById(player_.info["legionId"])->leader = &world_.cast.self();
  listen(opens + gathers);
  say(360021, {{"cityId", city}, {"infos", fullTeam(101, 10)}});
  listen(lasts);
  ASSERT_EQ(heard_[INVITED].size(), 1u);
  EXPECT_EQ(heard_[INVITED][0]["cityId"], city);
  auto host = [this](int of) { return ask(360011, {{"cityId", of}})["host"]; };
  EXPECT_EQ(heard_[INVITED][0]["legionName"], host(city)["hostLegion"]);
  constexpr int other = 3, yes = 1;
  EXPECT_NE(ask(360048, {{"cityId", other}, {"result", yes}})["rs"], 0) << "this city has sent no invitation";
  EXPECT_EQ(ask(360048, {{"cityId", city}, {"result", yes}})["rs"], 0);
  EXPECT_EQ(host(other)["viceLegion"], "");
  EXPECT_EQ(host(city)["viceLegion"], player_.info["legionName"]);
}

TEST_F(NewsTest, attacksWhileHeWasAwayAreToldOnce) {
  ask(LOGIN_SNAPSHOT);
  listen(300);  // one is on its way already
  passTime(10 * 3600);
  EXPECT_GT(ask(LOGIN_SNAPSHOT)["attackTimes"], 0);
  passTime(1);
  EXPECT_EQ(ask(LOGIN_SNAPSHOT)["attackTimes"], 0);
}

// The client shows the newcomer's gift by itself: always these four things.
TEST(NewsOfBeginners, theGiftHasItsOwnShow) {
  constexpr int delivery = 20'007, welcome = 58;
  constexpr auto item = GamePowerConfig::Item;
  const std::vector<RewardItem> things{{item, 1001, 1}, {item, 1010, 1}, {item, 1019, 1}, {item, 4014, 3}};
  Clock::stepByHand(1'700'000'000);
  World world("beginner");
  world.handle(20000, Json::object());
  world.player.gained.clear();
  int shows = 0;
  for (int i = 0; i < 2; ++i) {
    for (const auto& [command, message] : world.handle(20301, Json::object()))
      shows += command == delivery && message["gettype"] == welcome;
  }
  EXPECT_EQ(shows, 1);
  EXPECT_EQ(world.player.gained, things);
  resetServices();
}

std::string sourcesIn(const std::string& folder) {
  std::stringstream all;
  for (const auto& file : fs::recursive_directory_iterator(inSource(folder)))
    if (file.path().extension() == ".cpp" || file.path().extension() == ".h") all << std::ifstream(file.path()).rdbuf();
  return all.str();
}

std::set<int> numbersIn(const std::string& text) {
  const std::regex number("\\W(\\d{1,6})\\b");
  std::set<int> all;
  for (std::sregex_iterator one(text.begin(), text.end(), number), end; one != end; ++one)
    all.insert(std::stoi((*one)[1]));
  return all;
}

// What the client hears without having asked, and the ways in which it shows a delivery: some rule says each of them.
TEST(Pushes, areAllSentBySomeRule) {
  const std::string server = sourcesIn("tests/server");
  std::set<int> heard, asked;
  for (const Schemas::Use& use : Schemas::uses()) (use.way == Way::S2C ? heard : asked).insert(use.command);
  const std::set<int> said = numbersIn(server);
  const std::set<int> leftOut{9998,    // there is no second client
                              390000,  // the login tells the talents
                              20013,  20700, 20801, 20803, 80003, 80020, 220206, 230015, 260000, 510002};
  int pushes = 0;
  for (int command : heard) {
    if (asked.contains(command)) continue;
    ++pushes;
    EXPECT_NE(said.contains(command), leftOut.contains(command)) << command;
  }
  EXPECT_GT(pushes, 50);

  const std::set<int> unused{2, 5};  // a list that waits for a tap, and one without resources
  const size_t ways = server.find("enum Shown {");
  ASSERT_NE(ways, server.npos);
  const std::set<int> shown = numbersIn(server.substr(ways, server.find('}', ways) - ways));
  for (Row row : ConfigDataManager::table(ConfigData::ShowControlConfig))
    EXPECT_NE(shown.contains(row.num("ID")), unused.contains(row.num("ID"))) << row.place();
}

}  // namespace
