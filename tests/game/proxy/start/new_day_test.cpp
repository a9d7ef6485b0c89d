// A new day and a new login against the stand-in server: both sides count anew, and a login tells what is true now.
#include "game/proxy/city/city_test.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "server/world.h"

namespace {

// What the player does. The test asks the server for it directly, so the client is sure of it only after the next
// login.
struct Act {
  int command;
  const char* request;
  int answer = 0;
};
constexpr Act kActs[] = {{20011, "{}"},  // energy
                         {20018, "{}"},
                         {20005, R"({"type": 1})"},  // prestige
                         {20600, "{}"},              // the people's gifts
                         {200005, "{}"},             // the arena
                         {200003, "{}"},
                         {60004, R"({"dungeoId": 1, "type": 2})"},
                         {260005, R"({"type": 1, "num": 5})"},  // advisers
                         {260005, R"({"type": 2, "num": 1})"},
                         {450004, "{}"},  // the tavern
                         {450008, R"({"typeId": 1})"},
                         {300006, R"({"postId": 1, "treasurePostId": 0, "typeId": 1})", -3},  // the wish grows
                         {530001, "{}"},                                                      // the map's exploits
                         {220008, R"({"power": 200})"},
                         {220013, R"({"type": 1})"},
                         {220002, R"({"opt": 1, "id": 1})"},
                         {170004, R"({"playerIds": ["4294967396"]})"},
                         {230030, R"({"activityId": 850, "times": 2})"},
                         {230041, R"({"time": 1})"},
                         {230057, R"({"type": 1})"},
                         {240000, R"({"cdkey": "pay30"})"},
                         {380001, R"({"receiveDay": 2})"}};

// Where the login tells of a subject, and where the answer to the subject's own request tells the same.
struct Subject {
  const char* atLogin;
  int command;
  const char* answered;
};
constexpr Subject kSubjects[] = {{"/activitys", 230010, "/activityInfo"},
                                 {"/actorInfo/backCount", 60100, "/backCount"},
                                 {"/actorInfo/fameState", 20010, "/state"},
                                 {"/actorInfo/fightCount", 60100, "/fightCount"},
                                 {"/actorInfo/tanbaoFrees/0", 450000, "/banquetInfo/banquetFreeTime"},
                                 {"/actorInfo/tanbaoFrees/1", 450001, "/feastInfo/feastFreeTime"},
                                 {"/areaInfo", 200000, "/areaInfo"},
                                 {"/buildingInfos", 100000, "/buildingInfos"},
                                 {"/costInfos", 260004, "/costInfos"},
                                 {"/dungeonInfos/dungeoExplore/0/count", 60106, "/info/0/times"},
                                 {"/friBleInfos/blessInfos", 170000, "/blessInfos"},
                                 {"/friBleInfos/friendInfos", 170000, "/friendInfos"},
                                 {"/giftBagDataInfo", 430001, "/giftBagDataInfo"},
                                 {"/isCanGetWelf/isCanGetWelfInfo", 220012, "/iscangetWelf"},
                                 {"/legDunCurCount", 270000, "/curCount"},
                                 {"/legionDungeonInfos", 270000, "/dungeonInfos"},
                                 {"/legionTask", 590000, "/info"},
                                 {"/limitActivitys", 230011, "/activityInfo"},
                                 {"/mails", 160000, "/mails"},
                                 {"/panelInfo", 220012, "/panelInfo"},
                                 {"/rankinfos", 210000, "/rankListInfo"},
                                 {"/serverActivityInfo", 310000, "/infos"},
                                 {"/skillInfos", 120000, "/skillInfos"},
                                 {"/smashEggInfos", 230011, "/smashEggInfos"},
                                 {"/taskList/taskInfos", 190000, "/taskInfos"},
                                 {"/vipSupplyInfo", 380000, "/info"},
                                 {"/worldGlobalInfo/season", 480002, "/season"},
                                 {"/worldGlobalInfo/worldLevel", 480000, "/worldLevel"}};

class NewDayTest : public CityTest, public testing::WithParamInterface<const char*> {
 protected:
  void SetUp() override {
    server_.meddle([this](int command, Json& message) {
      said_[command] = message;
      return StandInServer::passOn;
    });
    server_.play(GetParam());
    logIn();
  }
  // What the server answers to the player's request now. The client hears it with the next passTime().
  Json ask(int command, const std::string& request = "{}") {
    said_.erase(command);
    server_.ask(command, request);
    return said_[command];
  }
  static Json at(const Json& message, std::string_view place) {  // "/lines/0/name"; null: there is none
    if (place.empty()) return message;
    const std::string name(place.substr(1, place.find('/', 1) - 1));
    place.remove_prefix(1 + name.size());
    if (!message.is_array()) return at(message.value(name, Json()), place);
    const size_t index = std::stoul(name);
    return index < message.size() ? at(message[index], place) : Json();
  }
  static std::map<std::string, int> badges() {
    std::map<std::string, int> all;
    proxy<RedPointProxy>().setToolbarRedPonintInfo();  // as the city does when it is shown
    for (const RedPointInfo& badge : proxy<RedPointProxy>().getRedPointInfos())
      all["toolbar " + std::to_string(int(badge.type))] = badge.num;
    for (const LimitActivityInfo& activity : proxy<LimitedActivityProxy>().getLimitActivityInfo())
      all[activity.name] = proxy<RedPointProxy>().getRedPointById(activity.activityId);
    return all;
  }

 private:
  std::map<int, Json> said_;
};

TEST_P(NewDayTest, aLoginTellsWhatIsTrueNow) {
  passTime(960);  // a lord city was fought for
  for (auto [command, request, expected] : kActs) {
    Json answer = ask(command, request);
    if (GetParam() == std::string("veteran")) {  // the beginner may do less
      EXPECT_EQ(answer["rs"], expected) << command;
    }
  }
  passTime(5);  // friends who were blessed return it
  auto compare = [this](const char* when) {
    SCOPED_TRACE(when);
    auto known = badges();
    logIn();
    EXPECT_EQ(badges(), known) << "after a login";
    Json snapshot = ask(LOGIN_SNAPSHOT);
    for (const Subject& subject : kSubjects)
      EXPECT_EQ(at(snapshot, subject.atLogin), at(ask(subject.command), subject.answered)) << subject.atLogin;
    int rewards = 0;
    const Json cities = ask(360010);
    for (const Json& city : cities["cityInfos"]) rewards += city["rewardState"] == 1;
    EXPECT_EQ(at(snapshot, "/cityBattleReward"), rewards);
    passTime(0.5);
    EXPECT_EQ(badges(), known) << "after a look at everything";
  };
  logIn();
  compare("on the same day");
  server_.beginDay();
  passTime(0.5);
  compare("on the next day");
}

INSTANTIATE_TEST_SUITE_P(Players, NewDayTest, testing::Values("player", "veteran"));

// What gets dearer or is refused when it is repeated on one day is as before on the next.
TEST_F(CityTest, eachDayIsLikeTheOneBefore) {
  constexpr std::pair<int, const char*> daily[] = {{20005, R"({"type": 1})"},
                                                   {20011, "{}"},
                                                   {20016, R"({"type": 1})"},
                                                   {20018, "{}"},
                                                   {20600, "{}"},
                                                   {60004, R"({"dungeoId": 1, "type": 2})"},
                                                   {130110, R"({"typeId": 7})"},
                                                   {170004, R"({"playerIds": ["4294967396"]})"},
                                                   {200003, "{}"},
                                                   {220002, R"({"opt": 1, "id": 1})"},
                                                   {220008, R"({"power": 200})"},
                                                   {220013, R"({"type": 1})"},
                                                   {230014, R"({"type": 101, "num": 1})"},
                                                   {230024, R"({"times": 1})"},
                                                   {230032, R"({"type": 1, "times": 0})"},
                                                   {230041, R"({"time": 1})"},
                                                   {230042, R"({"time": 0})"},
                                                   {230045, R"({"draftType": 1})"},
                                                   {260005, R"({"type": 1, "num": 1})"},
                                                   {260005, R"({"type": 1, "num": 5})"},
                                                   {450002, "{}"},
                                                   {450008, R"({"typeId": 1})"},
                                                   {470009, R"({"townId": 1, "exchangeId": 1})"},
                                                   {530001, "{}"}};
  World world("veteran");
  for (int item : {4301, 4014, 4042, 4402}) world.player.add({GamePowerConfig::Item, item, 100'000});
  constexpr int forDrinks = 223;
  for (int attribute : {Power::POWER_gold, Power::POWER_food, Power::POWER_contribute, forDrinks})
    world.player.add(attribute, 10'000'000);
  for (auto [command, request] : daily) {
    SCOPED_TRACE(fmt::format("{} {}", command, request));
    auto act = [&] {
      int64_t gold = world.player.attr(Power::POWER_gold);
      Json answer = world.handle(command, Json::parse(request)).front().second;
      return std::pair{answer["rs"].get<int>(), std::max<int64_t>(0, gold - world.player.attr(Power::POWER_gold))};
    };
    world.beginDay();
    const auto first = act();
    EXPECT_EQ(first.first, 0);
    auto last = first;
    for (int times = 1; times < 200 && last == first; ++times) last = act();
    EXPECT_NE(last, first);
    world.beginDay();
    EXPECT_EQ(act(), first);
  }
}

}  // namespace
