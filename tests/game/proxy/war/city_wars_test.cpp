// The wars over lord cities, towns and imperial cities, and the activities that open them.
#include "framework/config_data_manager.h"
#include "game/count_down_manager.h"
#include "game/modules/war.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/proxy/war/emperor_city_proxy.h"
#include "game/proxy/war/lord_city_affairs_proxy.h"
#include "game/proxy/war/lord_city_battle_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "game/receive.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class CityWarsTest : public CityTest {
 protected:
  CityWarsTest() {
    server_.play("veteran");  // a player who has a legion
    CountDownManager::init();
  }
  LordCityProxy& cities_ = proxy<LordCityProxy>();
  LordCityBattleProxy& battles_ = proxy<LordCityBattleProxy>();
  CityWarProxy& towns_ = proxy<CityWarProxy>();
  EmperorCityProxy& emperor_ = proxy<EmperorCityProxy>();

  void host(int cityId, int state, int prepares, int left, const std::string& legion = "魏") {
    receive(360011,
            fmt::format(R"({{"rs": 0, "host": {{"cityId": {}, "cityState": {}, "prepareTime": {}, "timeLeft": {},
                                    "hostLegion": "{}"}}}})",
                        cityId, state, prepares, left, legion));
  }
  void listCities(const std::vector<std::pair<int, int64_t>>& startsIn, const std::string& legion = "魏") {
    Json list = Json::array();
    for (auto [id, seconds] : startsIn)
      list.push_back({{"cityId", id}, {"cityState", 0}, {"startTime", Clock::now() + seconds}, {"legionName", legion}});
    receive(360010, Json{{"rs", 0}, {"cityInfos", list}}.dump());
  }
};

TEST_F(CityWarsTest, aLordCityGoesThroughItsWar) {
  logIn();
  for (int command : {360010, 360011}) server_.answer(command, "null");
  // The server is asked about the next war to come, not about one that has begun.
  listCities({{1, -10}, {2, 30}, {3, 40}});
  takeSentCommands();
  passTime(32);
  EXPECT_TRUE(server_.wasSent(360011, R"({"cityId": 2})"));
  EXPECT_THAT(takeSentCommands(), testing::Contains(360011).Times(1)) << "once, though no answer came";

  host(2, 1, 700, 0);
  EXPECT_EQ(cities_.getCityInfoById(2)->cityState, LordCityInfo::READY);
  EXPECT_EQ(cities_.getCityStateAndTime(2), (LordCityProxy::StateAndTime{LordCityInfo::TRUCE, 700}))
      << "its war isn't near yet";
  host(2, 1, 600, 0);
  EXPECT_EQ(cities_.getCityStateAndTime(2).state, LordCityInfo::READY);
  host(2, 1, 0, 5);
  EXPECT_EQ(cities_.getCityStateAndTime(2), (LordCityProxy::StateAndTime{LordCityInfo::BATTLE, 5}));
  EventCounter ended(AppEvent::PROXY_LORDCITY_BATTLE_END);
  passTime(7);
  EXPECT_EQ(ended.last, 2);
  EXPECT_TRUE(server_.wasSent(360011, R"({"cityId": 2})"));
}

// All lord cities are fought for at the same hour.
TEST_F(CityWarsTest, lordCitiesAtWarAreAllAskedAbout) {
  logIn();
  server_.answer(360011, R"({"rs": -1})");
  Json list = Json::array();
  for (int id = 1; id <= 4; ++id) list.push_back({{"cityId", id}, {"cityState", 3}, {"startTime", Clock::now()}});
  receive(360010, Json{{"rs", 0}, {"cityInfos", list}}.dump());
  passTime(0.3);
  for (int id = 1; id <= 4; ++id) EXPECT_TRUE(server_.wasSent(360011, Json{{"cityId", id}}.dump()));
  host(2, 1, 0, 600);
  // What was known of a war is forgotten with its countdown.
  EXPECT_EQ(cities_.getCityStateAndTime(2).state, LordCityInfo::BATTLE);
  GameProxys::onReconnect();
  EXPECT_FALSE(cities_.getCityHostById(2));
}

// The player hasn't asked what a war has come to, so he needn't hear that the server won't say.
TEST_F(CityWarsTest, refusalsOfWhatNobodyHasAskedAreNoNews) {
  for (int command : {330000, 360011, 550001, 550004}) server_.answer(command, R"({"rs": -1})");
  server_.answer(470000, R"({"rs": 0, "townInfo": {"townId": 2, "x": 124, "y": 49}, "nextStateTime": 1})");
  logIn();
  towns_.watchTown({124, 49});
  passTime(0.2);
  server_.answer(470000, R"({"rs": -1})");
  GameUi::current().openModule(Modules::WarlordsModule);
  receive(330000, R"({"rs": 0, "legionMelee": {"state": 1, "nextStateTime": 1}})");
  receive(550004, R"({"rs": 0, "cityStatus": 4, "nextStateTime": 1})");
  listCities({{1, 1}});
  cities_.askCity(2);
  cities_.askCity(3);
  takeSentCommands();
  passTime(4);
  EXPECT_THAT(takeSentCommands(), testing::IsSupersetOf({330000, 360011, 470000, 550004}));
  EXPECT_THAT(ui_->messages, IsEmpty());
}

// These answers don't name the city that they are about.
TEST_F(CityWarsTest, answersFindTheirCity) {
  logIn();
  for (int command : {360021, 360042}) server_.answer(command, "null");
  for (int city : {1, 2}) host(city, 1, 0, 600);
  battles_.attack(1, {.type = LordCityDefender::BOSS}, {});
  EXPECT_FALSE(battles_.attack(2, {.type = LordCityDefender::BOSS}, {}));
  receive(360021, R"({"rs": 0, "cd": 60, "hpNow": 900})");
  EXPECT_EQ(cities_.getCityHostById(1)->bossNowHp, 900);
  EXPECT_EQ(cities_.getCityHostById(2)->bossNowHp, 0);
  using Rest = LordCityBattleProxy::Rest;
  EXPECT_EQ(battles_.getRestRemainTime(Rest::ATTACK, 1), 60);
  EXPECT_EQ(battles_.getRestRemainTime(Rest::ATTACK, 2), 0);
  battles_.askPlayerInfo(1);
  receive(360042, R"({"rs": 0, "infos": {"attackTime": -5, "defendTime": 30}})");
  EXPECT_EQ(battles_.getRestRemainTime(Rest::ATTACK, 1), 0);
  EXPECT_EQ(battles_.getRestRemainTime(Rest::DEFENCE, 1), 30);
  EXPECT_FALSE(battles_.getPlayerInfo(1)->participate) << "the answer has left it out";
}

// All lord cities are fought for at once, and the player may have turned to another one before the answer comes.
TEST_F(CityWarsTest, newsOfAnotherCityLeavesThisOneAlone) {
  logIn();
  for (int command : {360020, 360032}) server_.answer(command, "null");
  auto who = [this](int city) {
    std::vector<std::string> names;
    for (const LordCityDefender& one : *battles_.getDefenderInfoMap(city)) names.push_back(one.name);
    return names;
  };
  EventCounter fallen(AppEvent::PROXY_LORDCITY_TEAMDIE);
  battles_.askDefenders(1);
  receive(360020, R"({"rs": 0, "defenderInfoes": [{"type": 2, "name": "a"}]})");
  receive(360044,
          Json{{"cityId", 2}, {"actionType", 0}, {"defenderInfoes", {{{"type", 2}, {"name", role_.getRoleName()}}}}}
              .dump());
  EXPECT_THAT(who(1), ElementsAre("a"));
  EXPECT_THAT(who(2), ElementsAre(role_.getRoleName()));
  EXPECT_EQ(fallen.last, 2);
  EXPECT_TRUE(battles_.getIsHaveTeam(2));
  EXPECT_FALSE(battles_.getIsHaveTeam(1));

  auto& affairs = proxy<LordCityAffairsProxy>();
  using Rank = LordCityAffairsProxy::Rank;
  affairs.askRank(Rank::PLAYERS, 1);
  receive(360032, R"({"rs": 0, "ranks": [{"rank": 1, "name": "a"}]})");
  affairs.askRank(Rank::PLAYERS, 1);
  affairs.askRank(Rank::PLAYERS, 2);
  receive(360032, R"({"rs": 0, "ranks": [{"rank": 1, "name": "late"}]})");
  EXPECT_FALSE(affairs.getRankMap(Rank::PLAYERS, 2));
  EXPECT_EQ(affairs.getRankMap(Rank::PLAYERS, 1)->at(1).name, "late");
  receive(360032, R"({"rs": 0, "ranks": [{"rank": 1, "name": "b"}]})");
  EXPECT_EQ(affairs.getRankMap(Rank::PLAYERS, 2)->at(1).name, "b");
}

// Only the lists tell which city has a reward, so they are asked for anew.
TEST_F(CityWarsTest, newRewardsAreAskedFor) {
  logIn();
  passTime(1);
  takeSentCommands();
  receive(360052, R"({"rewardNum": 1})");
  passTime(0.2);
  EXPECT_THAT(takeSentCommands(), testing::Contains(360010));
  receive(360052, R"({"rewardNum": 0})");
  passTime(0.2);
  EXPECT_THAT(takeSentCommands(), testing::Not(testing::Contains(360010)));

  // Who is at home hears of the imperial war only that it has begun, and that it is over.
  for (int state : {1, 0}) {
    receive(310000, Json{{"rs", 0}, {"infos", {{{"activityId", 7}, {"type", 207}, {"state", state}}}}}.dump());
    passTime(1.2);
    EXPECT_THAT(takeSentCommands(), testing::IsSupersetOf({550001, 550003}));
  }

  // The imperial cities yield something at six in the evening, which it soon will be where the server stands. The phone
  // may be there, or an hour further east.
  constexpr int64_t hour = 3600;
  const int64_t six = (Clock::now() / hour + 1) * hour;  // 23:00 in London
  for (auto [zone, next] : {std::pair{"HERE5", 18}, std::pair{"EAST4", 22}}) {
    setenv("TZ", zone, 1);
    tzset();
    CountDownManager::setServerTime(double(six - 3));
    passTime(1);
    takeSentCommands();
    EXPECT_EQ(EmperorCityProxy::getNextRewardHour(), next);
    passTime(5);
    EXPECT_EQ(EmperorCityProxy::getNextRewardHour(), 22);
    EXPECT_THAT(takeSentCommands(), testing::Contains(550001)) << zone;
  }
  unsetenv("TZ");
  tzset();
}

TEST_F(CityWarsTest, whoHoldsCitiesBringsFewerMen) {
  logIn();
  TeamSlots team{{.post = 1, .typeid_ = 101, .num = 7}, {.post = TeamSlot::ADVISER, .typeid_ = 3, .num = 1}};
  listCities({{1, 100}}, "");
  EXPECT_EQ(LordCityBattleProxy::getTroopCut(2).percentLeft, 100)
      << "a city of nobody is not that of a player without legion";
  std::string own = role_.getLegionName();
  ASSERT_FALSE(own.empty());
  listCities({{1, 100}, {3, 100}}, own);
  int cut = ConfigDataManager::find(ConfigData::CityBattleConfig, 2).num("secondDebuff");
  EXPECT_EQ(LordCityBattleProxy::getTroopCut(2).percentLeft, 100 - cut);
  TeamSlots fewer = LordCityBattleProxy::updateCommand(2, team);
  EXPECT_EQ(fewer[0].num, 7 * (100 - cut) / 100);
  EXPECT_EQ(fewer[1].num, 1);
}

TEST_F(CityWarsTest, votesAndRewardsAreCounted) {
  logIn();
  auto& affairs = proxy<LordCityAffairsProxy>();
  for (int command : {360015, 360017, 360018, 360031, 360032}) server_.answer(command, "null");
  affairs.askVotes(1);
  receive(360017, R"({"rs": 0, "voteInfos": [{"legionId": "7", "votes": 2}, {"legionId": "8", "votes": 5}]})");
  affairs.vote(1, 7);
  receive(360015, R"({"rs": 0})");
  EXPECT_EQ(affairs.getVote(1).legions->at(0).votes, 3);
  EXPECT_TRUE(affairs.getVote(1).hasReward());
  affairs.takeVoteReward(1);
  receive(360018, R"({"rs": 0})");
  EXPECT_FALSE(affairs.getVote(1).hasReward());
  affairs.vote(1, 8);
  affairs.askVotes(2);  // he hasn't voted in this city
  receive(360015, R"({"rs": 0})");
  EXPECT_EQ(affairs.getVote(2).legionId, 0);

  receive(360052, R"({"rewardNum": 1})");
  for (int i = 0; i < 2; ++i) {
    affairs.takeCityReward(1);
    receive(360031, R"({"rs": 0})");
    EXPECT_EQ(affairs.getCityRewardNum(), 0);
  }
  affairs.askRank(LordCityAffairsProxy::Rank::PLAYERS, 1);
  receive(360032, R"({"rs": 0, "ranks": [{"rank": 1, "name": "a"}, {"rank": 2, "name": "b"}]})");
  affairs.askRank(LordCityAffairsProxy::Rank::PLAYERS, 1);
  receive(360032, R"({"rs": 0, "ranks": [{"rank": 0, "name": "c"}, {"rank": 1, "name": "d"}]})");
  const auto& ranks = *affairs.getRankMap(LordCityAffairsProxy::Rank::PLAYERS, 1);
  EXPECT_EQ(ranks.size(), 1U);
  EXPECT_EQ(ranks.at(1).name, "d");
}

// The player may answer the second before the server has taken his first answer, and both may be lost with the link.
TEST_F(CityWarsTest, eachInvitationIsAnswered) {
  logIn();
  server_.answer(360048, "null");
  auto& affairs = proxy<LordCityAffairsProxy>();
  for (int city : {2, 3}) receive(360047, Json{{"cityId", city}, {"legionName", "魏"}}.dump());
  for (int city : {2, 3}) affairs.answerInvitation(city, true);
  passTime(0.1);
  for (int city : {2, 3}) EXPECT_TRUE(server_.wasSent(360048, Json{{"cityId", city}, {"result", 1}}.dump()));
  server_.drop();
  passTime(0.1);
  server_.answer(360048, R"({"rs": 0})");
  logIn();
  for (int city : {2, 3}) EXPECT_TRUE(affairs.getInvitation(city));
  affairs.answerInvitation(2, true);
  passTime(0.1);
  server_.drop();
  passTime(0.1);
  logIn();
  EXPECT_FALSE(affairs.getInvitation(2)) << "the server has heard of it";
}

// Some servers leave out that there is none, and while the boss of the next war stands, they name no other defender.
TEST_F(CityWarsTest, aDefenceEndsWithItsWar) {
  logIn();
  for (int command : {360011, 360042}) server_.answer(command, "null");
  auto defend = [this] {
    receive(360044, Json{{"cityId", 2}, {"defenderInfoes", {{{"type", 2}, {"name", role_.getRoleName()}}}}}.dump());
    EXPECT_TRUE(battles_.getIsHaveTeam(2));
  };
  host(2, 1, 0, 3);
  defend();
  passTime(5);
  EXPECT_FALSE(battles_.getIsHaveTeam(2));
  host(2, 1, 0, 3);
  defend();
  receive(360043, R"({"host": {"cityId": 2}})");  // mostly comes before the client has counted down
  EXPECT_FALSE(battles_.getIsHaveTeam(2));
  defend();
  logIn();  // the war may have ended meanwhile
  EXPECT_FALSE(battles_.getIsHaveTeam(2));
}

TEST_F(CityWarsTest, aNewLoginNamesNoOldPrice) {
  logIn();
  server_.answer(360041, "null");
  auto& affairs = proxy<LordCityAffairsProxy>();
  affairs.askBuffs(2);
  receive(360041, R"({"rs": 0, "infos": [{"id": 1, "level": 2}]})");
  ASSERT_TRUE(affairs.getBuffInfoMap(2));
  logIn();
  EXPECT_FALSE(affairs.getBuffInfoMap(2));
}

TEST_F(CityWarsTest, aTownStaysFreshWhileItIsLookedAt) {
  logIn();
  Row town = ConfigDataManager::find(ConfigData::TownWarConfig, 2);
  WorldTile at{town.num("dataX"), town.num("dataY")};
  towns_.watchTown(at);
  passTime(0.2);
  ASSERT_TRUE(towns_.getTown());
  EXPECT_EQ(towns_.getTown()->townInfo.townId, 2);
  towns_.declareWar();
  passTime(0.2);
  EXPECT_EQ(towns_.getTown()->townInfo.townStatus, TownInfo::AT_WAR);
  takeSentCommands();
  Clock::step(3600);
  passTime(2);
  EXPECT_TRUE(server_.wasSent(470000, Json(Json{{"x", at.x}, {"y", at.y}}).dump()));
  EXPECT_NE(towns_.getTown()->townInfo.townStatus, TownInfo::AT_WAR);

  // The offers of a town come with its id, though the answer names none.
  EventCounter offered(AppEvent::PROXY_WARCITY_TOWN_TRADE);
  server_.answer(470007, "null");
  towns_.askTradeOffers(5);
  towns_.askTradeOffers(1);
  receive(470007, R"({"rs": 0, "exchangeInfoList": [{"exchangeRatio": 90}]})");
  EXPECT_EQ(offered.last, 5);
  receive(470007, R"({"rs": 0})");
  EXPECT_EQ(offered.last, 1);

  towns_.declareWar();
  passTime(0.2);
  towns_.leaveTown();
  takeSentCommands();
  Clock::step(3600);
  passTime(2);
  EXPECT_FALSE(server_.wasSent(470000, "{}"));

  // An answer that comes after he has looked away brings no popup back.
  EventCounter shown(AppEvent::PROXY_WARCITY_UPDATE);
  towns_.declareWar();
  passTime(0.2);
  EXPECT_EQ(shown.times, 0);
}

TEST_F(CityWarsTest, noTeamSetsOutWithoutAWar) {
  logIn();
  auto& marches = proxy<MarchProxy>();
  Row town = ConfigDataManager::find(ConfigData::TownWarConfig, 2);
  const TeamOpen target{.target = TeamOpen::Target::TOWN, .tile = {town.num("dataX"), town.num("dataY")}};
  server_.give({{GamePowerConfig::Soldier, 101, 5000}});
  const TeamSlots team{{1, 101, 5000}};
  const int before = marches.getMarchCount();
  auto send = [&] {
    marches.attack(team, target.tile);
    proxy<WorldProxy>().requestTiles(target.tile);
    passTime(0.3);
  };
  send();
  EXPECT_FALSE(marches.isStillThere(target));
  EXPECT_EQ(marches.getMarchCount(), before) << "the server refuses, too";
  towns_.watchTown(target.tile);
  passTime(0.2);
  towns_.declareWar();
  passTime(0.2);
  send();
  EXPECT_TRUE(marches.isStillThere(target));
  EXPECT_EQ(marches.getMarchCount(), before + 1);
  Clock::step(3600);
  passTime(1);
  EXPECT_FALSE(marches.isStillThere(target));

  // The player may defend a town of his own legion at any time, until others have taken it.
  auto hold = [&](const std::string& legion) {
    Json info{{"townId", 2}, {"stateStatus", 1}, {"legionName", legion}};
    Json tile{{"x", target.tile.x}, {"y", target.tile.y}, {"tileType", 5}, {"townInfo", info}};
    receive(
        80000,
        Json{{"rs", 0}, {"x", target.tile.x}, {"y", target.tile.y}, {"worldTileInfos", Json::array({tile})}}.dump());
  };
  TeamOpen defence = target;
  defence.legionName = role_.getLegionName();
  hold(role_.getLegionName());
  EXPECT_TRUE(marches.isStillThere(defence));
  hold("魏");
  EXPECT_FALSE(marches.isStillThere(defence));
}

TEST_F(CityWarsTest, anImperialCityFollowsItsPushes) {
  logIn();
  emperor_.askCity(1);
  passTime(0.2);
  ASSERT_TRUE(emperor_.getCity());
  EventCounter changed(AppEvent::PROXY_EMPEROR_CITY_WARON_UPDATE);
  receive(551000, R"({"rs": 0, "cityId": 2, "cityStatus": 4})");
  EXPECT_EQ(changed.times, 0) << "another city";
  receive(551000,
          R"({"rs": 0, "cityId": 1, "cityStatus": 4, "integralSpeed": 20, "occupyNum": 2350, "legionName": "魏"})");
  EXPECT_EQ(changed.times, 1);
  passTime(2);
  EXPECT_EQ(emperor_.getOccupyNum(), 2390);
  passTime(2);
  EXPECT_EQ(emperor_.getOccupyNum(), 2400) << "that is all of the city";
}

TEST_F(CityWarsTest, activitiesCountWhatWaitsInThem) {
  logIn();
  auto& activities = proxy<BattleActivityProxy>();
  auto open = [](int id, int kind, int state) {
    receive(310000, Json{{"rs", 0}, {"infos", {{{"activityId", id}, {"type", kind}, {"state", state}}}}}.dump());
  };
  open(5, 205, 1);
  EXPECT_EQ(activities.getRedPointNum(5), 1) << "it is open";
  receive(360052, R"({"rewardNum": 3})");
  EXPECT_EQ(activities.getRedPointNum(5), 3);
  open(7, 207, 1);
  EXPECT_EQ(activities.getRedPointNum(7), 0);
  receive(550001, R"({"rs": 0, "cityStateInfoList": [{"cityInfo": {"cityId": 1}, "rewardState": 1},
          {"cityInfo": {"cityId": 2}, "rewardState": 2}, {"cityInfo": {"cityId": 99}, "rewardState": 1}]})");
  receive(550003, R"({"rs": 0, "rewardState": 1})");
  EXPECT_EQ(activities.getRedPointNum(7), 2) << "a place that the tables lack isn't shown";
  open(7, 207, 2);
  EXPECT_EQ(activities.getRedPointNum(7), 0);
  EXPECT_FALSE(activities.isUnlocked(ServerAction::EMPEROR_CITY));
  EXPECT_TRUE(activities.isUnlocked(ServerAction::LORDCITY_BATTLE)) << "an activity that a list leaves out stays";

  receive(310000, R"({"rs": 0, "infos": [{"activityId": 2, "type": 202, "realState": 2}]})");
  EXPECT_EQ(activities.getRedPointNum(2), 1);
  takeSentCommands();
  receive(220503, R"({"rs": 0})");
  passTime(1.2);
  EXPECT_TRUE(server_.wasSent(550001, "{}")) << "what cities yield was for his legion";
}

}  // namespace
