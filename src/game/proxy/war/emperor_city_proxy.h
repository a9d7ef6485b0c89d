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
  int cityId = 0, cityStatus = 0, x = 0, y = 0;  // of EmperorWarConfig
  std::string legionName;                        // who has occupied it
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
  int nextStateTime = 0, marchTime = 0;  // seconds
  int occupyNum = 0, integralSpeed = 0;  // how far it is occupied, and how much that changes in a second
  std::string defLegionName;
  std::vector<EmperorTeamInfo> defTeamList;
  int64_t openTime = 0;  // of the next war; 0: not told
  FIELDS(cityInfo, nextStateTime, marchTime, integralSpeed, occupyNum, defLegionName, defTeamList, openTime)
};
enum class EmperorReward { NONE, WAITS, TAKEN };
struct EmperorCityStateInfo {
  EmperorCityInfo cityInfo;
  int officeBuff = 0;  // percent that the offices of the holders' advisers are worth more
  EmperorReward rewardState{};
  FIELDS(cityInfo, officeBuff, rewardState)
};
struct EmperorFightInfo {
  int battleId = 0, result = 0;  // result 1: our side has won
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
inline constexpr Event<> PROXY_EMPEROR_CITY_MAP_CLICK;              // the city looked at
inline constexpr Event<> PROXY_EMPEROR_CITY_WARON_UPDATE;           // it has changed
inline constexpr Event<WorldTile> PROXY_EMPEROR_CITY_UPDATE_WORLD;  // where a city has changed
inline constexpr Event<> PROXY_EMPEROR_CITY_INFO_UPDATE;            // the list of cities
inline constexpr Event<> PROXY_EMPEROR_CITY_GET_REPORT;
inline constexpr Event<> PROXY_EMPEROR_CITY_RANK_UPDATE;
inline constexpr Event<> PROXY_EMPEROR_CITY_RANK_REWARD;
inline constexpr Event<> PROXY_EMPEROR_CITY_SHOW_STATE;  // state of the war
}  // namespace AppEvent

class EmperorCityProxy final : public BasicProxy {
 public:
  EmperorCityProxy();
  void afterInitSyncData(const Message& snapshot) override;
  void resetAttr() override;

  void askCity(int cityId);
  const std::optional<EmperorCityState>& getCity() const { return city_; }
  int getOccupyNum() const;                                                   // how far the city is occupied by now
  static int countOccupied(int cityId, int told, int speed, int64_t toldAt);  // the same, worked out from `told`
  int64_t getStateRemainTime() const;  // until the city's next state; below 0: that has come, but isn't known yet
  bool isStateOver() const { return city_ && city_->nextStateTime > 0 && getStateRemainTime() < 0; }

  void askCities() const { look<550001>(); }
  const std::vector<EmperorCityStateInfo>& getCityStateInfoList() const { return cities_; }
  static int getNextRewardHour();  // of the day, when cities yield again
  void update() override;
  bool takeCityReward(int cityId);
  void askReports() const { look<550002>(); }
  const std::vector<EmperorFightInfo>& getCityFightInfoList() const { return reports_; }
  void askRanks() const { look<550003>(); }
  const std::optional<std::vector<EmperorRankInfo>>& getLegionRankList() const { return legionRanks_; }
  const std::optional<std::vector<EmperorRankInfo>>& getPersonRankList() const { return personRanks_; }
  EmperorReward getRewardState() const { return rankReward_; }
  bool takeRankReward() { return askGift<551003>(); }
  int getCityInfosRedCount() const;  // cities whose reward waits

  void askWarState() const { look<550004>(); }
  int getShowCityStatus() const { return warStatus_; }  // EmperorCityInfo::Status
  bool isGatheringOrAtWar() const {
    return warStatus_ == EmperorCityInfo::GATHERING || warStatus_ == EmperorCityInfo::AT_WAR;
  }
  int64_t getWarRemainTime() const { return getRemainTime(warKey); }
  int getBoughtTimes() const { return boughtTimes_; }  // how often energy for the war was bought
  bool buyEnergy(int count);

  static Row getConfigByTile(WorldTile tile);          // of EmperorWarConfig
  static std::vector<RewardItem> getYields(Row buff);  // of a city by the hour: a row of EmperorWarBuffConfig

 private:
  static constexpr const char* warKey = "550004";
  struct CityPush;
  void onRefused() override {
    askCities();
    askRanks();
    askWarState();
  }
  // Energy may have been bought whose answer is lost, and then the next costs more: none is sold until the map has
  // asked for the state of the war again.
  void forgetRequests() override { warStatus_ = 0; }
  void onCityPush(const CityPush& push);
  void onActivities();
  int countRewards() const;
  void onWarStateDue();

  std::optional<EmperorCityState> city_;
  int64_t toldAt_ = 0;  // when occupyNum was true
  std::vector<EmperorCityStateInfo> cities_;
  std::vector<EmperorFightInfo> reports_;
  std::optional<std::vector<EmperorRankInfo>> legionRanks_, personRanks_;
  EmperorReward rankReward_{};
  int warStatus_ = 0, boughtTimes_ = 0;
  int64_t hours_ = 0;           // of the server's time, when the client last looked at it
  bool isOpen_ = false;         // the war's activity
  bool areRewardsOld_ = false;  // a war has begun or is over, or the player's legion is another: other rewards may wait
};
