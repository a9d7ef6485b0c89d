// The wars over lord cities, towns and imperial cities, and the activities that open them.
#include "framework/config_data_manager.h"
#include "framework/config_reload.h"
#include "game/count_down_manager.h"
#include "game/modules/war.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/city/city_test.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/proxy/war/emperor_city_proxy.h"
#include "game/proxy/war/legion_war_proxy.h"
#include "game/proxy/war/lord_city_affairs_proxy.h"
#include "game/proxy/war/lord_city_battle_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "game/receive.h"
#include "support/data_folder.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using enum CityWarProxy::Command;

constexpr int kXiangyang = 1, kTaiyuan = 2, kJianye = 3, kChengdu = 4;  // the lord cities
constexpr int kLingling = 1, kGuiyang = 2, kYuzhang = 5;                // towns
constexpr int kLegionWar = 2, kLordCityWar = 5, kImperialWar = 7;       // ids of activities
constexpr int kTownWarLasts = 3600;                                     // seconds

class CityWarsTest : public CityTest {
 protected:
  CityWarsTest() {
    server_.play("veteran");  // a player who has a legion
    CountDownManager::init();
  }

  // What the server tells of one lord city at war.
  static void tellOfWar(int city, int secondsToBattle, int secondsOfBattle) {
    const Json host{{"cityId", city},
                    {"cityState", 1},
                    {"prepareTime", secondsToBattle},
                    {"timeLeft", secondsOfBattle},
                    {"hostLegion", "魏"}};
    receive(LordCityProxy::GET_CITY, Json{{"rs", 0}, {"host", host}});
  }
  static void tellOfPreparation(int city, int seconds) { tellOfWar(city, seconds, 0); }
  static void tellOfBattle(int city, int seconds) { tellOfWar(city, 0, seconds); }
  // The list of lord cities: in how many seconds the war over each begins.
  static void tellOfNextWars(const std::vector<std::pair<int, int64_t>>& citiesAndSeconds,
                             const std::string& holder = "魏") {
    Json cities = Json::array();
    for (auto [city, seconds] : citiesAndSeconds) {
      cities.push_back({{"cityId", city},
                        {"cityState", LordCityInfo::TRUCE},
                        {"startTime", Clock::now() + seconds},
                        {"legionName", holder}});
    }
    receive(LordCityProxy::GET_CITIES, Json{{"rs", 0}, {"cityInfos", cities}});
  }

  static void tellOfActivity(int id, ServerAction kind, ServerActivityInfo::State state) {
    const Json activity{{"activityId", id}, {"type", kind}, {"state", state}};
    receive(BattleActivityProxy::ACTIVITIES_CHANGED, Json{{"rs", 0}, {"infos", Json::array({activity})}});
  }

  static WorldTile tileOfGuiyang() {
    const Row town = ConfigDataManager::find(ConfigData::TownWarConfig, kGuiyang);
    return {town.num("dataX"), town.num("dataY")};
  }

  LordCityProxy& cities_ = proxy<LordCityProxy>();
  LordCityBattleProxy& battles_ = proxy<LordCityBattleProxy>();
  LordCityAffairsProxy& affairs_ = proxy<LordCityAffairsProxy>();
  CityWarProxy& towns_ = proxy<CityWarProxy>();
  EmperorCityProxy& emperor_ = proxy<EmperorCityProxy>();
};

// ---- lord cities

TEST_F(CityWarsTest, aLordCityGoesThroughItsWar) {
  using StateAndTime = LordCityProxy::StateAndTime;
  logIn();
  server_.ignore({LordCityProxy::GET_CITIES, LordCityProxy::GET_CITY});

  // The server is asked about the next war to come, not about one that has begun.
  tellOfNextWars({{kXiangyang, -10}, {kTaiyuan, 30}, {kJianye, 40}});
  takeSentCommands();
  passTime(32);
  EXPECT_TRUE(server_.wasSent(LordCityProxy::GET_CITY, R"({"cityId": 2})"));
  EXPECT_THAT(takeSentCommands(), testing::Contains(LordCityProxy::GET_CITY).Times(1)) << "once, though no answer came";

  tellOfPreparation(kTaiyuan, 700);
  EXPECT_EQ(cities_.getCityInfoById(kTaiyuan)->cityState, LordCityInfo::READY);
  EXPECT_EQ(cities_.getCityStateAndTime(kTaiyuan), (StateAndTime{LordCityInfo::TRUCE, 700}))
      << "its war isn't near yet";
  tellOfPreparation(kTaiyuan, 600);
  EXPECT_EQ(cities_.getCityStateAndTime(kTaiyuan).state, LordCityInfo::READY);
  tellOfBattle(kTaiyuan, 5);
  EXPECT_EQ(cities_.getCityStateAndTime(kTaiyuan), (StateAndTime{LordCityInfo::BATTLE, 5}));

  EventCounter ended(AppEvent::PROXY_LORDCITY_BATTLE_END);
  passTime(7);
  EXPECT_EQ(ended.last, kTaiyuan);
  EXPECT_TRUE(server_.wasSent(LordCityProxy::GET_CITY, R"({"cityId": 2})"));
}

// All lord cities are fought for at the same hour.
TEST_F(CityWarsTest, lordCitiesAtWarAreAllAskedAbout) {
  constexpr int allCities[] = {kXiangyang, kTaiyuan, kJianye, kChengdu};
  logIn();
  server_.answer(LordCityProxy::GET_CITY, R"({"rs": -1})");
  Json list = Json::array();
  for (int city : allCities)
    list.push_back({{"cityId", city}, {"cityState", LordCityInfo::BATTLE}, {"startTime", Clock::now()}});
  receive(LordCityProxy::GET_CITIES, Json{{"rs", 0}, {"cityInfos", list}});
  passTime(0.3);
  for (int city : allCities) EXPECT_TRUE(server_.wasSent(LordCityProxy::GET_CITY, Json{{"cityId", city}}.dump()));

  // What was known of a war is forgotten with its countdown.
  tellOfBattle(kTaiyuan, 600);
  EXPECT_EQ(cities_.getCityStateAndTime(kTaiyuan).state, LordCityInfo::BATTLE);
  GameProxys::onReconnect();
  EXPECT_FALSE(cities_.getCityHostById(kTaiyuan));
}

// The player hasn't asked what a war has come to, so he needn't hear that the server won't say.
TEST_F(CityWarsTest, refusalsOfWhatNobodyHasAskedAreNoNews) {
  constexpr int refused[] = {LegionWarProxy::GET_STATUS, LordCityProxy::GET_CITY, EmperorCityProxy::GET_CITIES,
                             EmperorCityProxy::GET_WAR_STATE};
  for (int command : refused) server_.answer(command, R"({"rs": -1})");
  const auto [x, y] = tileOfGuiyang();
  const Json guiyang{{"townId", kGuiyang}, {"x", x}, {"y", y}};
  server_.answer(GET_TOWN, Json{{"rs", 0}, {"townInfo", guiyang}, {"nextStateTime", 1}}.dump());
  logIn();
  towns_.watchTown({x, y});
  passTime(0.2);
  server_.answer(GET_TOWN, R"({"rs": -1})");

  GameUi::current().openModule(Modules::WarlordsModule);
  receive(LegionWarProxy::GET_STATUS, R"({"rs": 0, "legionMelee": {"state": 1, "nextStateTime": 1}})");
  receive(EmperorCityProxy::GET_WAR_STATE, R"({"rs": 0, "cityStatus": 4, "nextStateTime": 1})");
  tellOfNextWars({{kXiangyang, 1}});
  cities_.askCity(kTaiyuan);
  cities_.askCity(kJianye);
  takeSentCommands();
  passTime(4);
  EXPECT_THAT(takeSentCommands(), testing::IsSupersetOf<int>({LegionWarProxy::GET_STATUS, LordCityProxy::GET_CITY,
                                                              GET_TOWN, EmperorCityProxy::GET_WAR_STATE}));
  EXPECT_THAT(ui_->messages, IsEmpty());
}

// These answers don't name the city that they are about.
TEST_F(CityWarsTest, answersFindTheirCity) {
  using Rest = LordCityBattleProxy::Rest;
  const LordCityDefender boss{.type = LordCityDefender::BOSS};
  logIn();
  server_.ignore({LordCityBattleProxy::ATTACK_BOSS, LordCityBattleProxy::GET_PLAYER_INFO});
  for (int city : {kXiangyang, kTaiyuan}) tellOfBattle(city, 600);

  battles_.attack(kXiangyang, boss, {});
  EXPECT_FALSE(battles_.attack(kTaiyuan, boss, {})) << "the first attack has no answer yet";
  receive(LordCityBattleProxy::ATTACK_BOSS, R"({"rs": 0, "cd": 60, "hpNow": 900})");
  EXPECT_EQ(cities_.getCityHostById(kXiangyang)->bossNowHp, 900);
  EXPECT_EQ(cities_.getCityHostById(kTaiyuan)->bossNowHp, 0);
  EXPECT_EQ(battles_.getRestRemainTime(Rest::ATTACK, kXiangyang), 60);
  EXPECT_EQ(battles_.getRestRemainTime(Rest::ATTACK, kTaiyuan), 0);

  battles_.askPlayerInfo(kXiangyang);
  receive(LordCityBattleProxy::GET_PLAYER_INFO, R"({"rs": 0, "infos": {"attackTime": -5, "defendTime": 30}})");
  EXPECT_EQ(battles_.getRestRemainTime(Rest::ATTACK, kXiangyang), 0);
  EXPECT_EQ(battles_.getRestRemainTime(Rest::DEFENCE, kXiangyang), 30);
  EXPECT_FALSE(battles_.getPlayerInfo(kXiangyang)->participate) << "the answer has left it out";
}

// All lord cities are fought for at once, and the player may have turned to another one before the answer comes.
TEST_F(CityWarsTest, newsOfAnotherCityLeavesThisOneAlone) {
  using Rank = LordCityAffairsProxy::Rank;
  logIn();
  server_.ignore({LordCityBattleProxy::GET_DEFENDERS, LordCityAffairsProxy::GET_PLAYER_RANKS});
  auto defendersOf = [this](int city) {
    std::vector<std::string> names;
    for (const LordCityDefender& defender : *battles_.getDefenderInfoMap(city)) names.push_back(defender.name);
    return names;
  };

  EventCounter teamFallen(AppEvent::PROXY_LORDCITY_TEAMDIE);
  battles_.askDefenders(kXiangyang);
  receive(LordCityBattleProxy::GET_DEFENDERS, R"({"rs": 0, "defenderInfoes": [{"type": 2, "name": "a"}]})");
  const Json self{{"type", LordCityDefender::PLAYER}, {"name", role_.getRoleName()}};
  receive(LordCityBattleProxy::DEFENDERS_CHANGED,
          Json{{"cityId", kTaiyuan}, {"actionType", 0}, {"defenderInfoes", Json::array({self})}});
  EXPECT_THAT(defendersOf(kXiangyang), ElementsAre("a"));
  EXPECT_THAT(defendersOf(kTaiyuan), ElementsAre(role_.getRoleName()));
  EXPECT_EQ(teamFallen.last, kTaiyuan);
  EXPECT_TRUE(battles_.getIsHaveTeam(kTaiyuan));
  EXPECT_FALSE(battles_.getIsHaveTeam(kXiangyang));

  affairs_.askRank(Rank::PLAYERS, kXiangyang);
  receive(LordCityAffairsProxy::GET_PLAYER_RANKS, R"({"rs": 0, "ranks": [{"rank": 1, "name": "a"}]})");
  affairs_.askRank(Rank::PLAYERS, kXiangyang);
  affairs_.askRank(Rank::PLAYERS, kTaiyuan);
  receive(LordCityAffairsProxy::GET_PLAYER_RANKS, R"({"rs": 0, "ranks": [{"rank": 1, "name": "late"}]})");
  EXPECT_FALSE(affairs_.getRankMap(Rank::PLAYERS, kTaiyuan));
  EXPECT_EQ(affairs_.getRankMap(Rank::PLAYERS, kXiangyang)->at(1).name, "late");
  receive(LordCityAffairsProxy::GET_PLAYER_RANKS, R"({"rs": 0, "ranks": [{"rank": 1, "name": "b"}]})");
  EXPECT_EQ(affairs_.getRankMap(Rank::PLAYERS, kTaiyuan)->at(1).name, "b");
}

// Only the lists tell which city has a reward, so they are asked for anew.
TEST_F(CityWarsTest, newRewardsAreAskedFor) {
  logIn();
  passTime(1);
  takeSentCommands();
  receive(LordCityAffairsProxy::REWARD_COUNT_CHANGED, R"({"rewardNum": 1})");
  passTime(0.2);
  EXPECT_THAT(takeSentCommands(), testing::Contains(LordCityProxy::GET_CITIES));
  receive(LordCityAffairsProxy::REWARD_COUNT_CHANGED, R"({"rewardNum": 0})");
  passTime(0.2);
  EXPECT_THAT(takeSentCommands(), testing::Not(testing::Contains(LordCityProxy::GET_CITIES)));

  // Who is at home hears of the imperial war only that it has begun, and that it is over.
  for (auto state : {ServerActivityInfo::OPEN, ServerActivityInfo::CLOSED}) {
    tellOfActivity(kImperialWar, ServerAction::EMPEROR_CITY, state);
    passTime(1.2);
    EXPECT_THAT(takeSentCommands(), testing::IsSupersetOf({EmperorCityProxy::GET_CITIES, EmperorCityProxy::GET_RANKS}));
  }

  // The imperial cities yield something at six in the evening, which it soon will be where the server stands. The phone
  // may be there, or an hour further east.
  constexpr int64_t hour = 3600;
  const int64_t six = (Clock::now() / hour + 1) * hour;  // 23:00 in London
  for (auto [zone, nextRewardHour] : {std::pair{"HERE5", 18}, std::pair{"EAST4", 22}}) {
    setenv("TZ", zone, 1);
    tzset();
    CountDownManager::setServerTime(double(six - 3));
    passTime(1);
    takeSentCommands();
    EXPECT_EQ(EmperorCityProxy::getNextRewardHour(), nextRewardHour);

    passTime(5);
    EXPECT_EQ(EmperorCityProxy::getNextRewardHour(), 22);
    EXPECT_THAT(takeSentCommands(), testing::Contains(EmperorCityProxy::GET_CITIES)) << zone;
  }
  unsetenv("TZ");
  tzset();
}

TEST_F(CityWarsTest, whoHoldsCitiesBringsFewerMen) {
  constexpr int infantry = 101, adviser = 3;
  const TeamSlots team{{.post = 1, .typeid_ = infantry, .num = 7},
                       {.post = TeamSlot::ADVISER, .typeid_ = adviser, .num = 1}};
  const DataFolder folder;
  const std::string tableName = "excelConfig/CityBattleConfig.json";
  std::string table = Files::read(tableName);  // the game's own one cuts no men
  table.replace(table.find("= 0", table.find("secondDebuff")), 3, "= 30");
  Files::writeFile(folder / tableName, table);
  Files::searchFirst(folder / "");
  readTableAgain(ConfigData::CityBattleConfig);
  logIn();
  tellOfNextWars({{kXiangyang, 100}}, "");
  EXPECT_EQ(LordCityBattleProxy::getTroopCut(kTaiyuan).percentLeft, 100)
      << "a city of nobody is not that of a player without legion";

  const std::string ownLegion = role_.getLegionName();
  ASSERT_FALSE(ownLegion.empty());
  tellOfNextWars({{kXiangyang, 100}, {kJianye, 100}}, ownLegion);
  EXPECT_EQ(LordCityBattleProxy::getTroopCut(kTaiyuan).percentLeft, 70);
  const TeamSlots cutTeam = LordCityBattleProxy::updateCommand(kTaiyuan, team);
  EXPECT_EQ(cutTeam[0].num, 4);
  EXPECT_EQ(cutTeam[1].num, 1);
}

TEST_F(CityWarsTest, votesAndRewardsAreCounted) {
  using Rank = LordCityAffairsProxy::Rank;
  constexpr int firstLegion = 7, secondLegion = 8;
  logIn();
  server_.ignore({LordCityAffairsProxy::VOTE, LordCityAffairsProxy::GET_VOTES, LordCityAffairsProxy::TAKE_VOTE_REWARD,
                  LordCityAffairsProxy::TAKE_CITY_REWARD, LordCityAffairsProxy::GET_PLAYER_RANKS});

  affairs_.askVotes(kXiangyang);
  receive(LordCityAffairsProxy::GET_VOTES,
          R"({"rs": 0, "voteInfos": [{"legionId": "7", "votes": 2}, {"legionId": "8", "votes": 5}]})");
  affairs_.vote(kXiangyang, firstLegion);
  receive(LordCityAffairsProxy::VOTE, R"({"rs": 0})");
  EXPECT_EQ(affairs_.getVote(kXiangyang).legions->at(0).votes, 3);
  EXPECT_TRUE(affairs_.getVote(kXiangyang).hasReward());
  affairs_.takeVoteReward(kXiangyang);
  receive(LordCityAffairsProxy::TAKE_VOTE_REWARD, R"({"rs": 0})");
  EXPECT_FALSE(affairs_.getVote(kXiangyang).hasReward());

  affairs_.vote(kXiangyang, secondLegion);
  affairs_.askVotes(kTaiyuan);
  receive(LordCityAffairsProxy::VOTE, R"({"rs": 0})");
  EXPECT_EQ(affairs_.getVote(kTaiyuan).legionId, 0) << "the player hasn't voted in this city";

  receive(LordCityAffairsProxy::REWARD_COUNT_CHANGED, R"({"rewardNum": 1})");
  for (int times = 0; times < 2; ++times) {
    affairs_.takeCityReward(kXiangyang);
    receive(LordCityAffairsProxy::TAKE_CITY_REWARD, R"({"rs": 0})");
    EXPECT_EQ(affairs_.getCityRewardNum(), 0);
  }

  affairs_.askRank(Rank::PLAYERS, kXiangyang);
  receive(LordCityAffairsProxy::GET_PLAYER_RANKS,
          R"({"rs": 0, "ranks": [{"rank": 1, "name": "a"}, {"rank": 2, "name": "b"}]})");
  affairs_.askRank(Rank::PLAYERS, kXiangyang);
  receive(LordCityAffairsProxy::GET_PLAYER_RANKS,
          R"({"rs": 0, "ranks": [{"rank": 0, "name": "c"}, {"rank": 1, "name": "d"}]})");
  const auto& ranks = *affairs_.getRankMap(Rank::PLAYERS, kXiangyang);
  EXPECT_EQ(ranks.size(), 1U);
  EXPECT_EQ(ranks.at(1).name, "d");
}

// The player may answer the second invitation before the server has heard his first answer, and the link may lose both.
TEST_F(CityWarsTest, eachInvitationIsAnswered) {
  constexpr int invitingCities[] = {kTaiyuan, kJianye};
  constexpr bool accepts = true;
  logIn();
  server_.ignore(LordCityAffairsProxy::ANSWER_INVITATION);
  for (int city : invitingCities)
    receive(LordCityAffairsProxy::INVITATION_CAME, Json{{"cityId", city}, {"legionName", "魏"}});
  for (int city : invitingCities) affairs_.answerInvitation(city, accepts);
  passTime(0.1);
  for (int city : invitingCities)
    EXPECT_TRUE(server_.wasSent(LordCityAffairsProxy::ANSWER_INVITATION, Json{{"cityId", city}, {"result", 1}}.dump()));

  server_.drop();
  passTime(0.1);
  server_.answer(LordCityAffairsProxy::ANSWER_INVITATION, R"({"rs": 0})");
  logIn();
  for (int city : invitingCities) EXPECT_TRUE(affairs_.getInvitation(city));

  affairs_.answerInvitation(kTaiyuan, accepts);
  passTime(0.1);
  server_.drop();
  passTime(0.1);
  logIn();
  EXPECT_FALSE(affairs_.getInvitation(kTaiyuan)) << "the server has heard of it";
}

// In the next war the server may not say that the player has no team there: some servers leave this out, and while the
// city's boss stands, the list of defenders names only him.
TEST_F(CityWarsTest, aDefenceEndsWithItsWar) {
  logIn();
  server_.ignore({LordCityProxy::GET_CITY, LordCityBattleProxy::GET_PLAYER_INFO});
  auto defend = [this] {
    const Json self{{"type", LordCityDefender::PLAYER}, {"name", role_.getRoleName()}};
    receive(LordCityBattleProxy::DEFENDERS_CHANGED,
            Json{{"cityId", kTaiyuan}, {"defenderInfoes", Json::array({self})}});
    EXPECT_TRUE(battles_.getIsHaveTeam(kTaiyuan));
  };

  tellOfBattle(kTaiyuan, 3);
  defend();
  passTime(5);
  EXPECT_FALSE(battles_.getIsHaveTeam(kTaiyuan));

  tellOfBattle(kTaiyuan, 3);
  defend();
  receive(LordCityProxy::HOLDER_CHANGED, R"({"host": {"cityId": 2}})");
  EXPECT_FALSE(battles_.getIsHaveTeam(kTaiyuan)) << "mostly this comes before the client has counted down";

  defend();
  logIn();
  EXPECT_FALSE(battles_.getIsHaveTeam(kTaiyuan)) << "the war may have ended meanwhile";
}

TEST_F(CityWarsTest, pricesOfBuffsAreForgottenAtANewLogin) {
  logIn();
  server_.ignore(LordCityAffairsProxy::GET_BUFFS);
  affairs_.askBuffs(kTaiyuan);
  receive(LordCityAffairsProxy::GET_BUFFS, R"({"rs": 0, "infos": [{"id": 1, "level": 2}]})");
  ASSERT_TRUE(affairs_.getBuffInfoMap(kTaiyuan));

  logIn();
  EXPECT_FALSE(affairs_.getBuffInfoMap(kTaiyuan));
}

// ---- towns

TEST_F(CityWarsTest, aTownStaysFreshWhileItIsLookedAt) {
  logIn();
  const WorldTile at = tileOfGuiyang();
  towns_.watchTown(at);
  passTime(0.2);
  ASSERT_TRUE(towns_.getTown());
  EXPECT_EQ(towns_.getTown()->townInfo.townId, kGuiyang);

  towns_.declareWar();
  passTime(0.2);
  EXPECT_EQ(towns_.getTown()->townInfo.townStatus, TownInfo::AT_WAR);
  EXPECT_THAT(takeSentCommands(), testing::Contains(GET_TOWN).Times(2)) << "again when the map has shown the war";
  Clock::step(kTownWarLasts);
  passTime(2);
  EXPECT_TRUE(server_.wasSent(GET_TOWN, Json{{"x", at.x}, {"y", at.y}}.dump()));
  EXPECT_NE(towns_.getTown()->townInfo.townStatus, TownInfo::AT_WAR);

  // The offers of a town come with its id, though the answer names none.
  EventCounter offersTold(AppEvent::PROXY_WARCITY_TOWN_TRADE);
  server_.ignore(GET_TRADE_OFFERS);
  towns_.askTradeOffers(kYuzhang);
  towns_.askTradeOffers(kLingling);
  receive(GET_TRADE_OFFERS, R"({"rs": 0, "exchangeInfoList": [{"exchangeRatio": 90}]})");
  EXPECT_EQ(offersTold.last, kYuzhang);
  receive(GET_TRADE_OFFERS, R"({"rs": 0})");
  EXPECT_EQ(offersTold.last, kLingling);

  towns_.declareWar();
  passTime(0.2);
  towns_.leaveTown();
  takeSentCommands();
  Clock::step(kTownWarLasts);
  passTime(2);
  EXPECT_FALSE(server_.wasSent(GET_TOWN, "{}"));

  // An answer that comes after the player has looked away brings no popup back.
  EventCounter shown(AppEvent::PROXY_WARCITY_UPDATE);
  towns_.declareWar();
  passTime(0.2);
  EXPECT_EQ(shown.times, 0);
}

TEST_F(CityWarsTest, noTeamSetsOutWithoutAWar) {
  constexpr int infantry = 101;
  logIn();
  auto& marches = proxy<MarchProxy>();
  const TeamOpen target{.target = TeamOpen::Target::TOWN, .tile = tileOfGuiyang()};
  server_.give({{GamePowerConfig::Soldier, infantry, 5000}});
  const TeamSlots team{{1, infantry, 5000}};
  const int marchesBefore = marches.getMarchCount();
  auto attack = [&] {
    marches.attack(team, target.tile);
    proxy<WorldProxy>().requestTiles(target.tile);
    passTime(0.3);
  };

  attack();
  EXPECT_FALSE(marches.isStillThere(target));
  EXPECT_EQ(marches.getMarchCount(), marchesBefore) << "the server refuses, too";

  towns_.watchTown(target.tile);
  passTime(0.2);
  towns_.declareWar();
  passTime(0.2);
  attack();
  EXPECT_TRUE(marches.isStillThere(target));
  EXPECT_EQ(marches.getMarchCount(), marchesBefore + 1);
  Clock::step(kTownWarLasts);
  passTime(1);
  EXPECT_FALSE(marches.isStillThere(target));

  // The player may defend a town of his own legion at any time, until others have taken it.
  auto tellWhoHoldsIt = [&target](const std::string& legion) {
    const auto [x, y] = target.tile;
    const Json info{{"townId", kGuiyang}, {"stateStatus", 1}, {"legionName", legion}};
    const Json tile{{"x", x}, {"y", y}, {"tileType", WorldTileType::CityWar}, {"townInfo", info}};
    receive(WorldProxy::GET_TILES, Json{{"rs", 0}, {"x", x}, {"y", y}, {"worldTileInfos", Json::array({tile})}});
  };
  TeamOpen defence = target;
  defence.legionName = role_.getLegionName();
  tellWhoHoldsIt(role_.getLegionName());
  EXPECT_TRUE(marches.isStillThere(defence));
  tellWhoHoldsIt("魏");
  EXPECT_FALSE(marches.isStillThere(defence));
}

// ---- imperial cities, and the activities

TEST_F(CityWarsTest, anImperialCityFollowsItsPushes) {
  logIn();
  emperor_.askCity(1);
  passTime(0.2);
  ASSERT_TRUE(emperor_.getCity());

  EventCounter changed(AppEvent::PROXY_EMPEROR_CITY_WARON_UPDATE);
  receive(EmperorCityProxy::CITY_CHANGED, R"({"rs": 0, "cityId": 2, "cityStatus": 4})");
  EXPECT_EQ(changed.times, 0) << "another city";
  receive(EmperorCityProxy::CITY_CHANGED,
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

  tellOfActivity(kLordCityWar, ServerAction::LORDCITY_BATTLE, ServerActivityInfo::OPEN);
  EXPECT_EQ(activities.getRedPointNum(kLordCityWar), 1) << "it is open";
  receive(LordCityAffairsProxy::REWARD_COUNT_CHANGED, R"({"rewardNum": 3})");
  EXPECT_EQ(activities.getRedPointNum(kLordCityWar), 3);

  tellOfActivity(kImperialWar, ServerAction::EMPEROR_CITY, ServerActivityInfo::OPEN);
  EXPECT_EQ(activities.getRedPointNum(kImperialWar), 0);
  receive(EmperorCityProxy::GET_CITIES,
          R"({"rs": 0, "cityStateInfoList": [{"cityInfo": {"cityId": 1}, "rewardState": 1},
          {"cityInfo": {"cityId": 2}, "rewardState": 2}, {"cityInfo": {"cityId": 99}, "rewardState": 1}]})");
  receive(EmperorCityProxy::GET_RANKS, R"({"rs": 0, "rewardState": 1})");
  EXPECT_EQ(activities.getRedPointNum(kImperialWar), 2) << "a place that the tables lack isn't shown";
  tellOfActivity(kImperialWar, ServerAction::EMPEROR_CITY, ServerActivityInfo::DISABLED);
  EXPECT_EQ(activities.getRedPointNum(kImperialWar), 0);
  EXPECT_FALSE(activities.isUnlocked(ServerAction::EMPEROR_CITY));
  EXPECT_TRUE(activities.isUnlocked(ServerAction::LORDCITY_BATTLE)) << "an activity that a list leaves out stays";

  receive(BattleActivityProxy::ACTIVITIES_CHANGED,
          R"({"rs": 0, "infos": [{"activityId": 2, "type": 202, "realState": 2}]})");
  EXPECT_EQ(activities.getRedPointNum(kLegionWar), 1);

  takeSentCommands();
  receive(LegionProxy::DISSOLVE, R"({"rs": 0})");
  passTime(1.2);
  EXPECT_TRUE(server_.wasSent(EmperorCityProxy::GET_CITIES, "{}")) << "what cities yield was for his legion";
}

}  // namespace
