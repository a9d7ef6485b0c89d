// The war over the imperial cities and the four camps around each: legions occupy them minute by minute. A city yields
// rewards by the hour, a camp makes its holders fight better. Names call both of them cities.
#pragma once
#include "framework/table.h"
#include "game/game_power_config.h"
#include "game/proxy/basic_proxy.h"
#include "game/world_tile.h"

struct EmperorCityInfo {
  // HELD is a time of peace, too, in which a legion holds the city.
  enum Status { PEACE = 1, HELD, GATHERING, AT_WAR };
  int cityId = 0, cityStatus = 0, x = 0, y = 0;  // cityId: EmperorWarConfig
  std::string legionName;                        // the legion that has occupied it
  FIELDS(cityId, cityStatus, x, y, legionName)
};
struct EmperorTeamInfo {
  int headId = 0;
  std::string name;
  Id playerId;
  FIELDS(headId, name, playerId)
};
// The city that the player looks at.
struct EmperorCityState {
  EmperorCityInfo cityInfo;
  int nextStateTime = 0, marchTime = 0;  // seconds until its next status, and those that a march there takes
  int occupyNum = 0, integralSpeed = 0;  // how far it is occupied, and how much that changes in a second
  std::string defLegionName;
  std::vector<EmperorTeamInfo> defTeamList;
  int64_t openTime = 0;  // when the next war begins; 0: not known
  FIELDS(cityInfo, nextStateTime, marchTime, integralSpeed, occupyNum, defLegionName, defTeamList, openTime)
};
enum class EmperorReward { NONE, WAITS, TAKEN };
struct EmperorCityStateInfo {
  EmperorCityInfo cityInfo;
  int officeBuff = 0;  // by how many percent the offices of the holders' advisers are worth more
  EmperorReward rewardState{};
  FIELDS(cityInfo, officeBuff, rewardState)
};
struct EmperorFightInfo {
  int battleId = 0, result = 0;  // result: 1 if the player's side has won
  int64_t fightTime = 0;
  std::string positionName, ourSideName, enemyName, legionName;  // the city, the two players, the enemy's legion
  FIELDS(battleId, result, fightTime, positionName, ourSideName, enemyName, legionName)
};
struct EmperorRankInfo {
  int rank = 0;
  std::string name;
  int64_t capacity = 0;
  int militaryValue = 0;  // merits won in the war
  FIELDS(rank, name, capacity, militaryValue)
};

namespace AppEvent {
inline constexpr Event<> PROXY_EMPEROR_CITY_MAP_CLICK;              // the city that the player looks at has come
inline constexpr Event<> PROXY_EMPEROR_CITY_WARON_UPDATE;           // that city has changed
inline constexpr Event<WorldTile> PROXY_EMPEROR_CITY_UPDATE_WORLD;  // the city on that tile has changed
inline constexpr Event<> PROXY_EMPEROR_CITY_INFO_UPDATE;            // the list of cities has changed
inline constexpr Event<> PROXY_EMPEROR_CITY_GET_REPORT;
inline constexpr Event<> PROXY_EMPEROR_CITY_RANK_UPDATE;
inline constexpr Event<> PROXY_EMPEROR_CITY_RANK_REWARD;
inline constexpr Event<> PROXY_EMPEROR_CITY_SHOW_STATE;  // the state of the war has come
}  // namespace AppEvent

class EmperorCityProxy final : public BasicProxy {
 public:
  EmperorCityProxy();
  void afterInitSyncData(const Message& snapshot) override;
  void resetAttr() override;

  void askCity(int cityId);
  const std::optional<EmperorCityState>& getCity() const { return city_; }
  // How far the city is occupied by now. The second one works it out for any city from the server's last message: how
  // far it was occupied, how much that changes in a second, and when the message came.
  int getOccupyNum() const;
  static int countOccupied(int cityId, int occupied, int speed, int64_t messageTime);
  // Seconds until the city's next status. Below 0: the status is due, but the server hasn't sent it yet.
  int64_t getStateRemainTime() const;
  bool isStateOver() const { return city_ && city_->nextStateTime > 0 && getStateRemainTime() < 0; }

  void askCities() const { query<GET_CITIES>(); }
  const std::vector<EmperorCityStateInfo>& getCityStateInfoList() const { return cities_; }
  static int getNextRewardHour();  // the hour of the day in which cities yield again
  void update() override;
  bool takeCityReward(int cityId);
  void askReports() const { query<GET_REPORTS>(); }
  const std::vector<EmperorFightInfo>& getCityFightInfoList() const { return reports_; }
  void askRanks() const { query<GET_RANKS>(); }
  const std::optional<std::vector<EmperorRankInfo>>& getLegionRankList() const { return legionRanks_; }
  const std::optional<std::vector<EmperorRankInfo>>& getPersonRankList() const { return personRanks_; }
  EmperorReward getRewardState() const { return rankReward_; }
  bool takeRankReward() { return requestFree<TAKE_RANK_REWARD>(); }
  int getCityInfosRedCount() const;  // how many cities have a reward waiting

  void askWarState() const { query<GET_WAR_STATE>(); }
  int getShowCityStatus() const { return warStatus_; }  // EmperorCityInfo::Status
  bool isGatheringOrAtWar() const {
    return warStatus_ == EmperorCityInfo::GATHERING || warStatus_ == EmperorCityInfo::AT_WAR;
  }
  int64_t getWarRemainTime() const { return getRemainTime(warStateKey); }
  int getBoughtTimes() const { return boughtTimes_; }  // how often energy for the war was bought
  bool buyEnergy(int count);

  static Row getConfigByTile(WorldTile tile);          // the city's row of EmperorWarConfig
  static std::vector<RewardItem> getYields(Row buff);  // what a city yields by the hour; buff: EmperorWarBuffConfig

  // What the server is asked, and what it tells by itself.
  enum Command {
    GET_CITY = 550000,
    GET_CITIES = 550001,
    GET_REPORTS = 550002,
    GET_RANKS = 550003,
    GET_WAR_STATE = 550004,
    BUY_ENERGY = 550005,
    CITY_CHANGED = 551000,
    TAKE_CITY_REWARD = 551001,
    TAKE_RANK_REWARD = 551003
  };

 private:
  static constexpr const char* warStateKey = "550004";  // the countdown to the war's next state
  struct CityPush;
  void onRefused() override {
    askCities();
    askRanks();
    askWarState();
  }
  // If the answer to a purchase of energy is lost, the next energy costs more than the client knows. Without warStatus_
  // none is sold until the map has asked for the state of the war again.
  void forgetRequests() override { warStatus_ = 0; }
  void onCityPush(const CityPush& push);
  void updateWarActivity();
  int countRewards() const;

  std::optional<EmperorCityState> city_;
  int64_t cityUpdatedAt_ = 0;  // when the occupyNum and nextStateTime of city_ came
  std::vector<EmperorCityStateInfo> cities_;
  std::vector<EmperorFightInfo> reports_;
  std::optional<std::vector<EmperorRankInfo>> legionRanks_, personRanks_;
  EmperorReward rankReward_{};
  int warStatus_ = 0, boughtTimes_ = 0;
  int64_t lastHour_ = 0;  // the server's time in hours, at the last update()
  bool isWarOpen_ = false;
  bool areRewardsOld_ = false;  // a war has begun or is over, or the player's legion is another: other rewards may wait
};
