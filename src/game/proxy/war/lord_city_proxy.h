// The four lord cities, over which legions fight at set hours: who holds them, and how far each war has come. What the
// player does there is LordCityBattleProxy's, votes and honours are LordCityAffairsProxy's.
#pragma once
#include "game/proxy/basic_proxy.h"

struct LordCityInfo {
  enum State { TRUCE = 0, READY = 2, BATTLE = 3 };
  enum Reward { NONE, WAITS, TAKEN };
  int cityId = 0, cityState = TRUCE;
  int64_t startTime = 0;   // when the next war begins
  std::string legionName;  // the legion that holds the city
  int rewardState = NONE;
  FIELDS(cityId, cityState, startTime, legionName, rewardState)
};

struct LordCityHost {
  int cityId = 0;
  int cityState = 0;      // 0: truce; 1: war
  int prepareTime = 0;    // seconds until the battle
  int timeLeft = 0;       // seconds that the battle still lasts; 0: it hasn't begun
  int64_t startTime = 0;  // when the next war begins
  std::string hostLegion, hostCommander, viceLegion, viceCommander;
  int64_t bossNowHp = 0, bossMaxHp = 0, wallNowHp = 0;
  FIELDS(cityId, cityState, prepareTime, timeLeft, startTime, hostLegion, hostCommander, viceLegion, viceCommander,
         bossNowHp, bossMaxHp, wallNowHp)
  bool isAtTruce() const { return cityState == 0; }
};

struct WhichCity {  // also what the screens of a lord city are opened for
  int cityId = 0;
  FIELDS(cityId)
};

namespace AppEvent {
inline constexpr Event<> PROXY_LORDCITY_UPDATE;                   // the list of cities has come
inline constexpr Event<LordCityInfo> PROXY_LORDCITY_UPDATESTATE;  // one city of that list has changed
// This city's holder or health has come. The health may change many times a second.
inline constexpr Event<int> PROXY_LORDCITY_INFO;
inline constexpr Event<int> PROXY_LORDCITY_STATECHANGE;  // this city has a new holder
inline constexpr Event<> PROXY_LORDCITY_WAR;             // a war begins, or is on
inline constexpr Event<int> PROXY_LORDCITY_BATTLE_END;   // the battle over this city has ended
}  // namespace AppEvent

class LordCityProxy final : public BasicProxy {
 public:
  LordCityProxy();
  void resetAttr() override;

  void askCities() const { query<GET_CITIES>(); }
  void askCity(int cityId);

  const std::map<int, LordCityInfo>& getCityInfoMap() const { return cities_; }
  const LordCityInfo* getCityInfoById(int cityId) const;
  const LordCityHost* getCityHostById(int cityId) const;
  bool isHeldByOwnLegion(int cityId) const;
  // From the preparation until the battle's time is over. The server may report the end later.
  bool isAtWar(int cityId) const;
  std::vector<int> getOwnCities() const;  // ids of those that the player's legion holds

  int64_t getBattleRemainTime(int cityId) const { return getRemainTime(countdownKey(BATTLE, cityId)); }
  int64_t getBattleReadyRemainTime(int cityId) const { return getRemainTime(countdownKey(READY, cityId)); }
  // After a city has changed hands nobody may attack it for a while.
  int64_t getChangeRemainTime(int cityId) const { return getRemainTime(countdownKey(CHANGE, cityId)); }
  void setChangeRemainTime(int cityId, int seconds) { pushRemainTime(countdownKey(CHANGE, cityId), seconds); }
  struct StateAndTime {
    int state = LordCityInfo::TRUCE;
    int64_t time = 0;  // seconds until the battle begins or, in the battle, until it ends
    bool operator==(const StateAndTime&) const = default;
  };
  StateAndTime getCityStateAndTime(int cityId) const;  // as the map shows it

  void updateHp(int cityId, std::optional<int64_t> boss, std::optional<int64_t> wall);
  void markRewardTaken(int cityId);

  // What the server is asked, and what it tells by itself.
  enum Command {
    GET_CITIES = 360010,
    GET_CITY = 360011,
    HOLDER_CHANGED = 360043,
    HEALTH_CHANGED = 360045,
  };

 private:
  // They run until the battle's end, until its start, until a conquered city can be attacked, and until the next war.
  enum Countdown { BATTLE, READY, CHANGE, NEXT };
  struct CityCountdown {
    Countdown kind{};
    int cityId = 0;
  };
  static std::string countdownKey(Countdown kind, int cityId) {
    return "LORDCITY_KEY_" + std::to_string(kind) + "_" + std::to_string(cityId);
  }
  struct CityList;
  void onCities(const CityList& answer);
  void updateHost(const LordCityHost& host);
  void startCountdown(Countdown kind, int cityId, int64_t seconds);
  void onCountdownEnd(const CityCountdown& ended);
  void askAgain();
  void onRefused() override { askAgain(); }
  void forgetRequests() override;

  std::map<int, LordCityInfo> cities_;
  std::map<int, LordCityHost> hosts_;
};
