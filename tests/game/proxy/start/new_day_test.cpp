// A new day and a new login against the stand-in server: both sides count anew, and a login tells what is true now.
#include "game/proxy/city/city_test.h"
#include "game/proxy/player/red_point_proxy.h"
#include "local_server/game_server.h"
#include "server/world.h"
#include "support/models.h"

namespace {

// What the player does. The test asks the server for it directly, so the client is sure of it only after the next
// login.
struct Act {
  int command;
  const char* request;
  int result = 0;  // the `rs` that a player who may do everything gets
};
constexpr int kWishGrows = -3;
constexpr Act kActs[] = {
    {RoleProxy::BUY_ENERGY, "{}"},
    {RoleProxy::BUY_CRUSADE_ENERGY, "{}"},
    {PromotionProxy::TAKE_PRESTIGE, R"({"type": 1})"},
    {PopularSupportProxy::REFRESH, "{}"},
    {ArenaProxy::TAKE_REWARD, "{}"},
    {ArenaProxy::BUY_CHALLENGE, "{}"},
    {DungeonProxy::BUY_TIMES, R"({"dungeoId": 1, "type": 2})"},
    {ConsigliereProxy::RECRUIT, R"({"type": 1, "num": 5})"},
    {ConsigliereProxy::RECRUIT, R"({"type": 2, "num": 1})"},
    {PubProxy::DRAW_AT_BANQUET, "{}"},
    {PubProxy::EXCHANGE, R"({"typeId": 1})"},
    {HeroProxy::ADVANCE_TREASURE, R"({"postId": 1, "treasurePostId": 0, "typeId": 1})", kWishGrows},
    {MapMilitaryProxy::RESET, "{}"},
    {LegionDonationProxy::DONATE_TO_HALL, R"({"power": 200})"},
    {LegionWelfareProxy::RAISE_OR_TAKE, R"({"type": 1})"},
    {LegionShopProxy::GET_SHOP_OR_EXCHANGE, R"({"opt": 1, "id": 1})"},
    {FriendProxy::BLESS_FRIENDS, R"({"playerIds": ["4294967396"]})"},
    {SmashEggProxy::SMASH, R"({"activityId": 850, "times": 2})"},
    {ConsortProxy::COURT, R"({"time": 1})"},
    {LuckTurntableProxy::SPIN, R"({"type": 1})"},
    {ActivityProxy::REDEEM_CODE, R"({"cdkey": "pay30"})"},
    {VipSupplyProxy::TAKE_GIFT, R"({"receiveDay": 2})"}};

// Where the login tells of a subject, and where the answer to the subject's own request tells the same.
struct Subject {
  const char* atLogin;
  int command;
  const char* answered;
};
constexpr Subject kSubjects[] = {{"/activitys", RegularActivities::BEGUN, "/activityInfo"},
                                 {"/actorInfo/backCount", LimitExpProxy::GET_STATE, "/backCount"},
                                 {"/actorInfo/fameState", PromotionProxy::ASK_PRESTIGE_STATE, "/state"},
                                 {"/actorInfo/fightCount", LimitExpProxy::GET_STATE, "/fightCount"},
                                 {"/actorInfo/tanbaoFrees/0", PubProxy::ASK_BANQUET, "/banquetInfo/banquetFreeTime"},
                                 {"/actorInfo/tanbaoFrees/1", PubProxy::ASK_FEAST, "/feastInfo/feastFreeTime"},
                                 {"/areaInfo", ArenaProxy::GET_INFO, "/areaInfo"},
                                 {"/buildingInfos", GameServer::BUILDINGS, "/buildingInfos"},
                                 {"/costInfos", ConsigliereProxy::PRICES_CHANGED, "/costInfos"},
                                 {"/dungeonInfos/dungeoExplore/0/count", DungeonProxy::GET_NEW_TIMES, "/info/0/times"},
                                 {"/friBleInfos/blessInfos", FriendProxy::ASK_FRIENDS, "/blessInfos"},
                                 {"/friBleInfos/friendInfos", FriendProxy::ASK_FRIENDS, "/friendInfos"},
                                 {"/giftBagDataInfo", GiftBagProxy::GET_PACKS, "/giftBagDataInfo"},
                                 {"/isCanGetWelf/isCanGetWelfInfo", LegionWelfareProxy::GET_WELFARE, "/iscangetWelf"},
                                 {"/legDunCurCount", DungeonXProxy::GET_CAMPAIGN, "/curCount"},
                                 {"/legionDungeonInfos", DungeonXProxy::GET_CAMPAIGN, "/dungeonInfos"},
                                 {"/legionTask", LegionTaskProxy::GET_TASKS, "/info"},
                                 {"/limitActivitys", LimitedActivities::BEGUN, "/activityInfo"},
                                 {"/mails", MailProxy::ASK_MAILS, "/mails"},
                                 {"/panelInfo", LegionWelfareProxy::GET_WELFARE, "/panelInfo"},
                                 {"/rankinfos", RankProxy::ASK_RANKS, "/rankListInfo"},
                                 {"/serverActivityInfo", BattleActivityProxy::ACTIVITIES_CHANGED, "/infos"},
                                 {"/skillInfos", SkillProxy::SKILLS_CHANGED, "/skillInfos"},
                                 {"/smashEggInfos", LimitedActivities::BEGUN, "/smashEggInfos"},
                                 {"/taskList/taskInfos", TaskProxy::ASK_TASKS, "/taskInfos"},
                                 {"/vipSupplyInfo", VipSupplyProxy::GET_SUPPLY, "/info"},
                                 {"/worldGlobalInfo/season", SeasonsProxy::GET_SEASON, "/season"},
                                 {"/worldGlobalInfo/worldLevel", SeasonsProxy::GET_WORLD_LEVEL, "/worldLevel"}};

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
    for (const auto& [type, num] : proxy<RedPointProxy>().getRedPointInfos())
      counts["toolbar " + std::to_string(int(type))] = num;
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
    const Json cities = ask(LordCityProxy::GET_CITIES);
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
  constexpr std::pair<int, const char*> daily[] = {{PromotionProxy::TAKE_PRESTIGE, R"({"type": 1})"},
                                                   {RoleProxy::BUY_ENERGY, "{}"},
                                                   {OpenServerGiftProxy::ASK_REEL, R"({"type": 1})"},
                                                   {RoleProxy::BUY_CRUSADE_ENERGY, "{}"},
                                                   {PopularSupportProxy::REFRESH, "{}"},
                                                   {DungeonProxy::BUY_TIMES, R"({"dungeoId": 1, "type": 2})"},
                                                   {PartsProxy::EXCHANGE_SPAR, R"({"typeId": 7})"},
                                                   {FriendProxy::BLESS_FRIENDS, R"({"playerIds": ["4294967396"]})"},
                                                   {ArenaProxy::BUY_CHALLENGE, "{}"},
                                                   {LegionShopProxy::GET_SHOP_OR_EXCHANGE, R"({"opt": 1, "id": 1})"},
                                                   {LegionDonationProxy::DONATE_TO_HALL, R"({"power": 200})"},
                                                   {LegionWelfareProxy::RAISE_OR_TAKE, R"({"type": 1})"},
                                                   {VIPBoxProxy::BUY_BOXES, R"({"type": 101, "num": 1})"},
                                                   {GeneralAndSoldierProxy::RECRUIT, R"({"times": 1})"},
                                                   {MartialTeachProxy::LEARN, R"({"type": 1, "times": 0})"},
                                                   {ConsortProxy::COURT, R"({"time": 1})"},
                                                   {BroadSealProxy::DRAW, R"({"time": 0})"},
                                                   {LionTurntableProxy::SPIN, R"({"draftType": 1})"},
                                                   {ConsigliereProxy::RECRUIT, R"({"type": 1, "num": 1})"},
                                                   {ConsigliereProxy::RECRUIT, R"({"type": 1, "num": 5})"},
                                                   {PubProxy::BUY_BANQUET_TOKEN, "{}"},
                                                   {PubProxy::EXCHANGE, R"({"typeId": 1})"},
                                                   {CityWarProxy::TRADE, R"({"townId": 1, "exchangeId": 1})"},
                                                   {MapMilitaryProxy::RESET, "{}"}};
  World world("veteran");
  constexpr int spar = 4301, searchToken = 4014, feastToken = 4042, tradeToken = 4402;
  for (int item : {spar, searchToken, feastToken, tradeToken}) world.player.add({GamePowerConfig::Item, item, 100'000});
  for (int attribute : {Power::POWER_gold, Power::POWER_food, Power::POWER_contribute, Power::POWER_jiuling})
    world.player.add(attribute, 10'000'000);

  for (auto [command, request] : daily) {
    SCOPED_TRACE(fmt::format("{} {}", command, request));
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
