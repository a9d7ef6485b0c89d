// A new day and a new login against the stand-in server: both sides count anew, and a login tells what is true now.
#include "game/proxy/city/city_test.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "server/world.h"

namespace {

enum Command {
  TAKE_PRESTIGE = 20005,
  BUY_ENERGY = 20011,
  ASK_REEL = 20016,
  BUY_CRUSADE_ENERGY = 20018,
  REFRESH_SUPPORT = 20600,
  BUY_ADVENTURE_TIMES = 60004,
  EXCHANGE_SPAR = 130110,
  BLESS_FRIENDS = 170004,
  BUY_ARENA_CHALLENGE = 200003,
  TAKE_ARENA_REWARD = 200005,
  GET_SHOP_OR_EXCHANGE = 220002,  // in the legion
  DONATE_TO_LEGION = 220008,
  TAKE_LEGION_WELFARE = 220013,
  BUY_VIP_BOXES = 230014,
  RECRUIT_CELESTIALS = 230024,
  SMASH_EGGS = 230030,
  LEARN_MARTIAL_ARTS = 230032,
  COURT = 230041,
  DRAW_SEAL_PIECES = 230042,
  SPIN_LION = 230045,
  SPIN_LUCK = 230057,
  REDEEM_CODE = 240000,
  RECRUIT_ADVISERS = 260005,
  ADVANCE_TREASURE = 300006,
  GET_LORD_CITIES = 360010,
  TAKE_VIP_GIFT = 380001,
  BUY_BANQUET_TOKEN = 450002,
  DRAW_AT_BANQUET = 450004,
  EXCHANGE_AT_TAVERN = 450008,
  TRADE_WITH_TOWN = 470009,
  RESET_EXPLOITS = 530001
};

// What the player does. The test asks the server for it directly, so the client is sure of it only after the next
// login.
struct Act {
  Command command;
  const char* request;
  int result = 0;  // the `rs` that a player who may do everything gets
};
constexpr int kWishGrows = -3;
constexpr Act kActs[] = {{BUY_ENERGY, "{}"},
                         {BUY_CRUSADE_ENERGY, "{}"},
                         {TAKE_PRESTIGE, R"({"type": 1})"},
                         {REFRESH_SUPPORT, "{}"},
                         {TAKE_ARENA_REWARD, "{}"},
                         {BUY_ARENA_CHALLENGE, "{}"},
                         {BUY_ADVENTURE_TIMES, R"({"dungeoId": 1, "type": 2})"},
                         {RECRUIT_ADVISERS, R"({"type": 1, "num": 5})"},
                         {RECRUIT_ADVISERS, R"({"type": 2, "num": 1})"},
                         {DRAW_AT_BANQUET, "{}"},
                         {EXCHANGE_AT_TAVERN, R"({"typeId": 1})"},
                         {ADVANCE_TREASURE, R"({"postId": 1, "treasurePostId": 0, "typeId": 1})", kWishGrows},
                         {RESET_EXPLOITS, "{}"},
                         {DONATE_TO_LEGION, R"({"power": 200})"},
                         {TAKE_LEGION_WELFARE, R"({"type": 1})"},
                         {GET_SHOP_OR_EXCHANGE, R"({"opt": 1, "id": 1})"},
                         {BLESS_FRIENDS, R"({"playerIds": ["4294967396"]})"},
                         {SMASH_EGGS, R"({"activityId": 850, "times": 2})"},
                         {COURT, R"({"time": 1})"},
                         {SPIN_LUCK, R"({"type": 1})"},
                         {REDEEM_CODE, R"({"cdkey": "pay30"})"},
                         {TAKE_VIP_GIFT, R"({"receiveDay": 2})"}};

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
      lastSaid_[command] = message;
      return StandInServer::passOn;
    });
    server_.play(GetParam());
    logIn();
  }

  // What the server answers to the player's request now. The client hears it with the next passTime().
  Json ask(int command, const std::string& request = "{}") {
    lastSaid_.erase(command);
    server_.ask(command, request);
    return lastSaid_[command];
  }
  static Json valueAt(const Json& message, std::string_view place) {  // "/lines/0/name"; null: there is none
    if (place.empty()) return message;
    const std::string name(place.substr(1, place.find('/', 1) - 1));
    place.remove_prefix(1 + name.size());
    if (!message.is_array()) return valueAt(message.value(name, Json()), place);

    const size_t index = std::stoul(name);
    return index < message.size() ? valueAt(message[index], place) : Json();
  }
  static std::map<std::string, int> countBadges() {
    std::map<std::string, int> counts;
    proxy<RedPointProxy>().setToolbarRedPonintInfo();  // as the city does when it is shown
    for (const RedPointInfo& badge : proxy<RedPointProxy>().getRedPointInfos())
      counts["toolbar " + std::to_string(int(badge.type))] = badge.num;
    for (const LimitActivityInfo& activity : proxy<LimitedActivityProxy>().getLimitActivityInfo())
      counts[activity.name] = proxy<RedPointProxy>().getRedPointById(activity.activityId);
    return counts;
  }

 private:
  std::map<int, Json> lastSaid_;  // by command
};

TEST_P(NewDayTest, aLoginTellsWhatIsTrueNow) {
  const bool mayDoEverything = GetParam() == std::string("veteran");
  passTime(960);  // a lord city was fought for
  for (auto [command, request, result] : kActs) {
    Json answer = ask(command, request);
    if (mayDoEverything) EXPECT_EQ(answer["rs"], result) << command;
  }
  passTime(5);  // friends who were blessed return it

  auto logInAndCompare = [this](const char* when) {
    SCOPED_TRACE(when);
    const auto badges = countBadges();
    logIn();
    EXPECT_EQ(countBadges(), badges) << "after a login";

    const Json snapshot = ask(LOGIN_SNAPSHOT);
    for (const auto& [atLogin, command, answered] : kSubjects)
      EXPECT_EQ(valueAt(snapshot, atLogin), valueAt(ask(command), answered)) << atLogin;

    constexpr int waits = 1;
    int rewards = 0;
    const Json cities = ask(GET_LORD_CITIES);
    for (const Json& city : cities["cityInfos"]) rewards += city["rewardState"] == waits;
    EXPECT_EQ(valueAt(snapshot, "/cityBattleReward"), rewards);

    passTime(0.5);
    EXPECT_EQ(countBadges(), badges) << "after a look at everything";
  };
  logIn();
  logInAndCompare("on the same day");

  server_.beginDay();
  passTime(0.5);
  logInAndCompare("on the next day");
}

INSTANTIATE_TEST_SUITE_P(Players, NewDayTest, testing::Values("player", "veteran"));

// Repeated on one day, these get dearer or are refused in the end. The next day begins like this one.
TEST_F(CityTest, eachDayIsLikeTheOneBefore) {
  constexpr std::pair<Command, const char*> daily[] = {{TAKE_PRESTIGE, R"({"type": 1})"},
                                                       {BUY_ENERGY, "{}"},
                                                       {ASK_REEL, R"({"type": 1})"},
                                                       {BUY_CRUSADE_ENERGY, "{}"},
                                                       {REFRESH_SUPPORT, "{}"},
                                                       {BUY_ADVENTURE_TIMES, R"({"dungeoId": 1, "type": 2})"},
                                                       {EXCHANGE_SPAR, R"({"typeId": 7})"},
                                                       {BLESS_FRIENDS, R"({"playerIds": ["4294967396"]})"},
                                                       {BUY_ARENA_CHALLENGE, "{}"},
                                                       {GET_SHOP_OR_EXCHANGE, R"({"opt": 1, "id": 1})"},
                                                       {DONATE_TO_LEGION, R"({"power": 200})"},
                                                       {TAKE_LEGION_WELFARE, R"({"type": 1})"},
                                                       {BUY_VIP_BOXES, R"({"type": 101, "num": 1})"},
                                                       {RECRUIT_CELESTIALS, R"({"times": 1})"},
                                                       {LEARN_MARTIAL_ARTS, R"({"type": 1, "times": 0})"},
                                                       {COURT, R"({"time": 1})"},
                                                       {DRAW_SEAL_PIECES, R"({"time": 0})"},
                                                       {SPIN_LION, R"({"draftType": 1})"},
                                                       {RECRUIT_ADVISERS, R"({"type": 1, "num": 1})"},
                                                       {RECRUIT_ADVISERS, R"({"type": 1, "num": 5})"},
                                                       {BUY_BANQUET_TOKEN, "{}"},
                                                       {EXCHANGE_AT_TAVERN, R"({"typeId": 1})"},
                                                       {TRADE_WITH_TOWN, R"({"townId": 1, "exchangeId": 1})"},
                                                       {RESET_EXPLOITS, "{}"}};
  World world("veteran");
  constexpr int spar = 4301, searchToken = 4014, feastToken = 4042, tradeToken = 4402;
  for (int item : {spar, searchToken, feastToken, tradeToken}) world.player.add({GamePowerConfig::Item, item, 100'000});
  for (int attribute : {Power::POWER_gold, Power::POWER_food, Power::POWER_contribute, Power::POWER_jiuling})
    world.player.add(attribute, 10'000'000);

  for (auto [command, request] : daily) {
    SCOPED_TRACE(fmt::format("{} {}", int(command), request));
    auto resultAndPrice = [&] {
      const int64_t goldBefore = world.player.attr(Power::POWER_gold);
      Json answer = world.handle(command, Json::parse(request)).front().second;
      const int64_t goldPaid = std::max<int64_t>(0, goldBefore - world.player.attr(Power::POWER_gold));
      return std::pair{answer["rs"].get<int>(), goldPaid};
    };

    world.beginDay();
    const auto first = resultAndPrice();
    EXPECT_EQ(first.first, 0);
    auto last = first;
    for (int times = 1; times < 200 && last == first; ++times) last = resultAndPrice();
    EXPECT_NE(last, first);

    world.beginDay();
    EXPECT_EQ(resultAndPrice(), first);
  }
}

}  // namespace
