#include "game/proxy/war/lord_city_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/game_config.h"
#include "game/proxy/player/own_legion.h"
#include "game/refusals.h"

struct LordCityProxy::CityList {
  int rs = 0;
  std::vector<LordCityInfo> cityInfos;
  FIELDS(rs, cityInfos)
};

namespace {

struct HostAnswer {
  int rs = 0;
  LordCityHost host;
  FIELDS(rs, host)
};
struct HostChange {
  int rechangeTime = 0;
  LordCityHost host;
  FIELDS(rechangeTime, host)
};
struct Health {
  int cityId = 0;
  int64_t bossNowHp = 0, wallNowHp = 0;
  FIELDS(cityId, bossNowHp, wallNowHp)
};

}  // namespace

LordCityProxy::LordCityProxy() {
  Refusals::keepQuiet(GET_CITY, {-1});  // the map asks about each city that it shows, not the player
  onGranted<GET_CITIES>(&LordCityProxy::onCities);
  onGranted<GET_CITY>([this](const HostAnswer& answer) { updateHost(answer.host); });
  onMessage<HOLDER_CHANGED>([this](const HostChange& push) {
    setChangeRemainTime(push.host.cityId, push.rechangeTime);
    updateHost(push.host);
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_STATECHANGE, push.host.cityId);
  });
  onMessage<HEALTH_CHANGED>([this](const Health& push) { updateHp(push.cityId, push.bossNowHp, push.wallNowHp); });
  // Cities name the legion that holds them.
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, [this](const RoleInfoChange& change) {
                                if (change.has(PlayerPowerDefine::POWER_LegionId)) askAgain();
                              }));
}

// The countdowns end with the link, and without them nobody can tell how far a war has come. So the wars are forgotten,
// and the screens ask for them again.
void LordCityProxy::forgetRequests() { hosts_.clear(); }
void LordCityProxy::resetAttr() { cities_.clear(); }

void LordCityProxy::askAgain() {
  if (!cities_.empty()) askCities();
  for (const auto& [cityId, host] : hosts_) askCity(cityId);
}

void LordCityProxy::askCity(int cityId) { query<GET_CITY>(WhichCity{cityId}); }

const LordCityInfo* LordCityProxy::getCityInfoById(int cityId) const { return lookUp(cities_, cityId); }
const LordCityHost* LordCityProxy::getCityHostById(int cityId) const { return lookUp(hosts_, cityId); }

std::vector<int> LordCityProxy::getOwnCities() const {
  std::vector<int> ownIds;
  for (const auto& [id, city] : cities_)
    if (isOwnLegion(city.legionName)) ownIds.push_back(id);
  return ownIds;
}

bool LordCityProxy::isHeldByOwnLegion(int cityId) const {
  const LordCityHost* host = getCityHostById(cityId);
  return host && isOwnLegion(host->hostLegion);
}

bool LordCityProxy::isAtWar(int cityId) const {
  const LordCityHost* host = getCityHostById(cityId);
  if (!host || host->isAtTruce()) return false;
  const bool isPreparing = host->timeLeft <= 0;
  return isPreparing || getBattleRemainTime(cityId) > 0;
}

LordCityProxy::StateAndTime LordCityProxy::getCityStateAndTime(int cityId) const {
  if (int64_t untilBattle = getBattleReadyRemainTime(cityId)) {
    // How many seconds before the battle the map begins to show that the city makes ready.
    const int readySeconds = ConfigDataManager::find(ConfigData::CityBattleConfig, cityId).num("beginTime");
    return {untilBattle <= readySeconds ? LordCityInfo::READY : LordCityInfo::TRUCE, untilBattle};
  }
  int64_t untilEnd = getBattleRemainTime(cityId);
  return {untilEnd > 0 ? LordCityInfo::BATTLE : LordCityInfo::TRUCE, untilEnd};
}

void LordCityProxy::onCities(const CityList& answer) {
  const int64_t now = int64_t(GameConfig::run().serverTime);
  const LordCityInfo* next = nullptr;  // the city whose war comes first
  bool isWar = false;
  for (const LordCityInfo& city : answer.cityInfos) {
    cities_[city.cityId] = city;
    startCountdown(NEXT, city.cityId, 0);
    if (city.cityState == LordCityInfo::READY || city.cityState == LordCityInfo::BATTLE) {
      isWar = true;
      askCity(city.cityId);
    }
    if (city.startTime > now && (!next || city.startTime < next->startTime)) next = &city;
  }

  if (next) startCountdown(NEXT, next->cityId, next->startTime - now);
  MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_UPDATE);
  if (isWar) MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_WAR);
}

void LordCityProxy::updateHost(const LordCityHost& host) {
  LordCityHost& known = hosts_[host.cityId];
  const bool wasAtTruce = known.isAtTruce();
  known = host;
  startCountdown(READY, host.cityId, std::max(0, host.prepareTime));
  startCountdown(BATTLE, host.cityId, std::max(0, host.timeLeft));

  if (LordCityInfo* city = lookUp(cities_, host.cityId)) {
    city->legionName = host.hostLegion;
    if (host.startTime > 0) city->startTime = host.startTime;
    if (host.isAtTruce()) {
      city->cityState = LordCityInfo::TRUCE;
    } else if (host.prepareTime > 0) {
      city->cityState = LordCityInfo::READY;
    } else if (host.timeLeft > 0) {
      city->cityState = LordCityInfo::BATTLE;
    }
    MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_UPDATESTATE, *city);
  }

  // Mostly the server reports the battle's end before the client's countdown is over.
  if (!wasAtTruce && host.isAtTruce()) MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_BATTLE_END, host.cityId);
  MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_INFO, host.cityId);
}

void LordCityProxy::updateHp(int cityId, std::optional<int64_t> boss, std::optional<int64_t> wall) {
  LordCityHost* host = lookUp(hosts_, cityId);
  if (!host || (!boss && !wall)) return;
  if (boss) host->bossNowHp = *boss;
  if (wall) host->wallNowHp = *wall;
  MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_INFO, cityId);
}

void LordCityProxy::markRewardTaken(int cityId) {
  LordCityInfo* city = lookUp(cities_, cityId);
  if (!city) return;
  city->rewardState = LordCityInfo::TAKEN;
  MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_UPDATESTATE, *city);
}

void LordCityProxy::startCountdown(Countdown kind, int cityId, int64_t seconds) {
  const CityCountdown countdown{kind, cityId};
  pushRemainTime(countdownKey(kind, cityId), seconds, handler(this, &LordCityProxy::onCountdownEnd, countdown));
}

void LordCityProxy::onCountdownEnd(const CityCountdown& ended) {
  askCity(ended.cityId);
  if (ended.kind == NEXT) MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_WAR);
  if (ended.kind != BATTLE) return;

  removeRemainTime(countdownKey(CHANGE, ended.cityId));
  MsgCenter::sendNotification(AppEvent::PROXY_LORDCITY_BATTLE_END, ended.cityId);
}
