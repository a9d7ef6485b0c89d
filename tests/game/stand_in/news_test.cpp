// What the stand-in server tells by itself.
#include <filesystem>
#include <ranges>
#include <regex>

#include "framework/config_data_manager.h"
#include "framework/schemas.h"
#include "game/stand_in/stand_in_test.h"
#include "platform/core/files.h"
#include "server/modules/social/news.h"
#include "support/folders.h"

namespace {

namespace fs = std::filesystem;
using Power = PlayerPowerDefine;
using testing::ElementsAre;

constexpr int kHour = 3600, kDay = 86'400;

class NewsTest : public StandInTest {
 protected:
  // Keeps all that the server says to the message; ask() returns only the answer.
  void send(int command, const Json& request = Json::object()) { keep(world_.handle(command, request)); }
  // The player is there, and hears what happens.
  void stayOnline(int64_t seconds) {
    constexpr int64_t step = 30;
    for (; seconds > 0; seconds -= step) {
      send(NetChannel::HEARTBEAT);
      Clock::step(double(step));
      keep(world_.poll());
    }
  }
  std::map<int, std::vector<Json>> heard_;  // by command

 private:
  void keep(const World::Messages& said) {
    for (const auto& [command, message] : said) heard_[command].push_back(message);
  }
};

TEST_F(NewsTest, anEveningBringsEveryKindOfNews) {
  constexpr int guiyang = 2, zangke = 24;
  send(LOGIN_SNAPSHOT);
  stayOnline(30);
  for (int town : {guiyang, zangke}) send(CityWarProxy::DECLARE_WAR, {{"townId", town}});
  player_.add(Power::POWER_militaryRank, 1);
  player_.add(Power::POWER_level, 10);
  player_.info["legionLevel"] = player_.info["legionLevel"].get<int>() + 1;
  stayOnline(2 * kHour);

  // A legion is dissolved, and its towns are free.
  for (const auto& react : world_.onLegionLeft) react("西凉铁骑", /*isGone*/ true);
  stayOnline(kHour / 2);

  std::map<int, int> timesTold;  // by rows of NoticeConfig
  int lines = 0;
  for (const Json& shared : heard_[ShareProxy::SHARE]) {
    if (shared["type"] != ChatShareType::GMNOTIFIER_TYPE) continue;
    ++timesTold[shared["noticeId"]];
    ++lines;
  }
  constexpr double mostAnHour = 30, hours = 2.5;
  EXPECT_LE(lines, mostAnHour * hours) << "more would drown what players say";

  // Nobody has the capital, and no lord city has another lord.
  const std::set<int> rare{int(News::CAPITAL_FREE), int(News::LORD_CITIES_HELD)};
  for (Row news : ConfigDataManager::table(ConfigData::NoticeConfig))
    EXPECT_TRUE(timesTold.contains(news.num("ID")) || rare.contains(news.num("ID"))) << news.place();

  EXPECT_TRUE(heard_[PalaceExamProxy::EXAM_BEGUN].empty()) << "the player takes part in no exam";
  EXPECT_FALSE(heard_[RedBagProxy::SHARES_CHANGED].empty());
}

TEST_F(NewsTest, paymentsLettersAndPicturesAreAnswered) {
  send(ActivityProxy::REDEEM_CODE, {{"cdkey", "pay30"}});
  ASSERT_EQ(heard_[SystemProxy::RECHARGE_BOOKED].size(), 1u);
  EXPECT_EQ(heard_[SystemProxy::RECHARGE_BOOKED][0]["amount"], 30);

  send(MailProxy::SEND_LETTER, {{"name", {"关羽"}}, {"title", "问安"}, {"context", "别来无恙？"}});
  EXPECT_TRUE(heard_[MailProxy::NEWS_ARRIVED].empty());
  stayOnline(60);
  EXPECT_EQ(heard_[MailProxy::NEWS_ARRIVED].size(), 1u);

  const int price = ConfigDataManager::find(ConfigData::CustomIconConfig, 1).num("price");
  player_.add(Power::POWER_gold, 10'000);
  player_.info["customHeadStatus"] = int(CustomHeadStatus::NORMAL);
  for (int picture = 0; picture < 3; ++picture) {
    const int64_t goldBefore = player_.attr(Power::POWER_gold);
    send(CustomHeadManager::TELL_UPLOADED);
    stayOnline(120);
    send(CustomHeadManager::TELL_UPLOADED);  // the same one again, as after a lost answer
    EXPECT_EQ(player_.attr(Power::POWER_gold), goldBefore - price);
    passTime(kDay);
  }
  std::vector<CustomHeadStatus> reviews;
  for (const Json& review : heard_[CustomHeadManager::REVIEWED])
    reviews.push_back(CustomHeadStatus(review["status"].get<int>()));
  using enum CustomHeadStatus;
  EXPECT_THAT(reviews, ElementsAre(FIRST_AUDIT, OWN, AGAIN_AUDIT, OWN, AGAIN_AUDIT, ONCE_OWN));
}

TEST_F(NewsTest, aLordInvitesTheLegionThatHasFoughtForHisCity) {
  constexpr int opens = 480, legionsGather = 130, lasts = 420;  // seconds
  constexpr int taiyuan = 2, jianye = 3;
  constexpr int infantry = 101;
  world_.cast.legionById(player_.info["legionId"])->leader = &world_.cast.self();
  stayOnline(opens + legionsGather);
  send(LordCityBattleProxy::ATTACK_BOSS, {{"cityId", taiyuan}, {"infos", fullTeam(infantry, 10)}});
  stayOnline(lasts);

  auto hostOf = [this](int city) { return ask(LordCityProxy::GET_CITY, {{"cityId", city}})["host"]; };
  ASSERT_EQ(heard_[LordCityAffairsProxy::INVITATION_CAME].size(), 1u);
  EXPECT_EQ(heard_[LordCityAffairsProxy::INVITATION_CAME][0]["cityId"], taiyuan);
  EXPECT_EQ(heard_[LordCityAffairsProxy::INVITATION_CAME][0]["legionName"], hostOf(taiyuan)["hostLegion"]);

  constexpr int yes = 1;
  EXPECT_NE(ask(LordCityAffairsProxy::ANSWER_INVITATION, {{"cityId", jianye}, {"result", yes}})["rs"], 0)
      << "this city has sent no invitation";
  EXPECT_EQ(ask(LordCityAffairsProxy::ANSWER_INVITATION, {{"cityId", taiyuan}, {"result", yes}})["rs"], 0);
  EXPECT_EQ(hostOf(jianye)["viceLegion"], "");
  EXPECT_EQ(hostOf(taiyuan)["viceLegion"], player_.info["legionName"]);
}

TEST_F(NewsTest, attacksDuringAnAbsenceAreToldOnce) {
  ask(LOGIN_SNAPSHOT);
  stayOnline(300);  // one is on its way already
  passTime(10 * kHour);
  EXPECT_GT(ask(LOGIN_SNAPSHOT)["attackTimes"], 0);
  passTime(1);
  EXPECT_EQ(ask(LOGIN_SNAPSHOT)["attackTimes"], 0);
}

class BeginnersNewsTest : public StandInTest {
 protected:
  BeginnersNewsTest() : StandInTest("beginner") {}
};

// The client shows the newcomer's gift by itself: always these four things.
TEST_F(BeginnersNewsTest, theGiftIsShownOnceAndInItsOwnWay) {
  constexpr int asWelcome = 58;  // a row of ShowControlConfig
  constexpr int farmingSupplies = 1001, buildingSupplies = 1010, trainingSupplies = 1019, searchToken = 4014;
  constexpr auto item = GamePowerConfig::Item;
  ask(LOGIN_SNAPSHOT);
  player_.gained.clear();

  int shows = 0;
  for (int i = 0; i < 2; ++i) {
    for (const auto& [command, message] : world_.handle(RoleProxy::TAKE_NEWCOMERS_GIFT, Json::object()))
      shows += command == THINGS_DELIVERED && message["gettype"] == asWelcome;
  }

  EXPECT_EQ(shows, 1);
  const std::vector<RewardItem> gift{
      {item, farmingSupplies, 1}, {item, buildingSupplies, 1}, {item, trainingSupplies, 1}, {item, searchToken, 3}};
  EXPECT_EQ(player_.gained, gift);
}

std::string sourcesIn(const std::string& folder) {
  std::string sources;
  for (const auto& file : fs::recursive_directory_iterator(inSource(folder)))
    if (file.path().extension() == ".cpp" || file.path().extension() == ".h") sources += Files::readFile(file.path());
  return sources;
}

// The names of all messages, as the client's models list them.
std::map<int, std::string> messageNames() {
  const std::string models = sourcesIn("src");
  const std::regex entry("\\b([A-Z][A-Z_]+) = (\\d{4,6})\\b");
  std::map<int, std::string> names;
  for (std::sregex_iterator found(models.begin(), models.end(), entry), end; found != end; ++found)
    names.emplace(std::stoi((*found)[2]), (*found)[1]);
  return names;
}

std::set<std::string> namesIn(const std::string& text) {
  const std::regex name("\\b[A-Z][A-Z_]+\\b");
  std::set<std::string> names;
  for (std::sregex_iterator found(text.begin(), text.end(), name), end; found != end; ++found)
    names.insert(found->str());
  return names;
}

std::set<int> numbersIn(const std::string& text) {
  const std::regex number("\\W(\\d{1,6})\\b");
  std::set<int> numbers;
  for (std::sregex_iterator found(text.begin(), text.end(), number), end; found != end; ++found)
    numbers.insert(std::stoi((*found)[1]));
  return numbers;
}

// What the client hears without having asked, and the ways in which it shows a delivery: some rule says each of them.
TEST(Pushes, areAllSentBySomeRule) {
  const std::string server = sourcesIn("tests/server");
  const std::set<std::string> said = namesIn(server);
  const std::map<int, std::string> names = messageNames();
  std::set<int> heard, asked;
  for (const Schemas::Use& use : Schemas::uses()) (use.way == Way::S2C ? heard : asked).insert(use.command);

  // There is no second client, and the login tells the talents.
  const std::set<std::string> neverSent{"OTHER_LOGIN",          "ENERGY_PRICE_CHANGED", "LEGION_LEADER_MOVED",
                                        "HONOUR_BUFFS_CHANGED", "HEADS_CHANGED",        "TEAMS_CHANGED",
                                        "CITY_MOVED_BY_SERVER", "APPLICATION_CHANGED",  "COINS_CHANGED",
                                        "ADVISERS_CHANGED",     "TALENTS_CHANGED",      "ARMS_CHANGED"};
  int pushes = 0;
  for (int command : heard) {
    if (asked.contains(command)) continue;
    ++pushes;
    const std::string& name = names.at(command);
    EXPECT_EQ(std::ranges::count(std::views::values(names), name), 1)
        << "a rule that says " << name << " may mean another message of this name";
    EXPECT_NE(said.contains(name), neverSent.contains(name)) << name;
  }
  EXPECT_GT(pushes, 50);

  constexpr int listThatWaits = 2, withoutResources = 5;  // rows of ShowControlConfig
  const std::set<int> neverShown{listThatWaits, withoutResources};
  const size_t begin = server.find("enum Shown {");
  ASSERT_NE(begin, server.npos);
  const std::set<int> shown = numbersIn(server.substr(begin, server.find('}', begin) - begin));
  for (Row way : ConfigDataManager::table(ConfigData::ShowControlConfig))
    EXPECT_NE(shown.contains(way.num("ID")), neverShown.contains(way.num("ID"))) << way.place();
}

}  // namespace
