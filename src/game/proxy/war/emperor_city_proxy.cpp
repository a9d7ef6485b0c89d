#include "game/proxy/war/emperor_city_proxy.h"

#include <ctime>
#include <set>

#include "framework/config_data_manager.h"
#include "framework/value.h"
#include "game/game_config.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "platform/core/clock.h"

struct EmperorCityProxy::CityPush {
  int rs = 0, cityId = 0, cityStatus = 0, nextStateTime = 0, integralSpeed = 0, occupyNum = 0;
  std::string legionName, defLegionName;
  std::vector<EmperorTeamInfo> defTeamList;
  FIELDS(rs, cityId, cityStatus, nextStateTime, integralSpeed, occupyNum, legionName, defLegionName, defTeamList)
};

namespace {

struct WhichEmperorCity {
  int cityId = 0;
  FIELDS(cityId)
};
struct CityAnswer : EmperorCityState {
  int rs = 0;
  FIELDS(rs, cityInfo, nextStateTime, marchTime, integralSpeed, occupyNum, defLegionName, defTeamList, openTime)
};
struct CitiesAnswer {
  int rs = 0;
  std::vector<EmperorCityStateInfo> cityStateInfoList;
  FIELDS(rs, cityStateInfoList)
};
struct ReportsAnswer {
  int rs = 0;
  std::vector<EmperorFightInfo> cityFightInfoList;
  FIELDS(rs, cityFightInfoList)
};
struct RanksAnswer {
  int rs = 0;
  std::vector<EmperorRankInfo> legionRankList, personRankList;
  EmperorReward rewardState{};
  FIELDS(rs, legionRankList, personRankList, rewardState)
};
struct WarState {
  int rs = 0, cityStatus = 0, nextStateTime = 0, boughtTimes = 0;
  FIELDS(rs, cityStatus, nextStateTime, boughtTimes)
};
struct BuyRequest {
  int buyCount = 0;
  FIELDS(buyCount)
};
struct BuyAnswer {
  int rs = 0, boughtTimes = 0;
  FIELDS(rs, boughtTimes)
};

void updateRedPoint() { proxy<BattleActivityProxy>().updateRedPoint(); }

bool beginsOrEndsWar(int statusBefore, int statusNow) {
  return (statusBefore == EmperorCityInfo::AT_WAR) != (statusNow == EmperorCityInfo::AT_WAR);
}

}  // namespace

EmperorCityProxy::EmperorCityProxy() {
  proxy<BattleActivityProxy>().setRewardCounter(ServerAction::EMPEROR_CITY,
                                                handler(this, &EmperorCityProxy::countRewards));

  onGranted<GET_CITY>([this](const CityAnswer& answer) {
    city_ = answer;
    cityUpdatedAt_ = Clock::now();
    MsgCenter::sendNotification(AppEvent::PROXY_EMPEROR_CITY_MAP_CLICK);
  });
  onGranted<CITY_CHANGED>(&EmperorCityProxy::onCityPush);

  onGranted<GET_CITIES>([this](const CitiesAnswer& answer) {
    cities_ = answer.cityStateInfoList;
    std::erase_if(cities_, [](const EmperorCityStateInfo& city) {  // the tables may lack one of a newer server
      return !ConfigDataManager::find(ConfigData::EmperorWarConfig, city.cityInfo.cityId);
    });
    MsgCenter::sendNotification(AppEvent::PROXY_EMPEROR_CITY_INFO_UPDATE);
    updateRedPoint();
  });
  onGranted<TAKE_CITY_REWARD>([this](const ResultAnswer&, const WhichEmperorCity& asked) {
    for (EmperorCityStateInfo& city : cities_)
      if (city.cityInfo.cityId == asked.cityId) city.rewardState = EmperorReward::TAKEN;
    MsgCenter::sendNotification(AppEvent::PROXY_EMPEROR_CITY_INFO_UPDATE);
    updateRedPoint();
  });

  onGranted<GET_REPORTS>([this](const ReportsAnswer& answer) {
    reports_ = answer.cityFightInfoList;
    MsgCenter::sendNotification(AppEvent::PROXY_EMPEROR_CITY_GET_REPORT);
  });
  onGranted<GET_RANKS>([this](const RanksAnswer& answer) {
    legionRanks_ = answer.legionRankList;
    personRanks_ = answer.personRankList;
    rankReward_ = answer.rewardState;
    MsgCenter::sendNotification(AppEvent::PROXY_EMPEROR_CITY_RANK_UPDATE);
    updateRedPoint();
  });
  onGranted<TAKE_RANK_REWARD>([this] {
    rankReward_ = EmperorReward::TAKEN;
    MsgCenter::sendNotification(AppEvent::PROXY_EMPEROR_CITY_RANK_REWARD);
    updateRedPoint();
  });

  onGranted<GET_WAR_STATE>([this](const WarState& answer) {
    warStatus_ = answer.cityStatus;
    boughtTimes_ = answer.boughtTimes;
    askWhenOver(warStateKey, answer.nextStateTime, handler(this, &EmperorCityProxy::askWarState));
    MsgCenter::sendNotification(AppEvent::PROXY_EMPEROR_CITY_SHOW_STATE);
  });
  onGranted<BUY_ENERGY>([this](const BuyAnswer& answer) { boughtTimes_ = answer.boughtTimes; });

  // A city yields to the legion that holds it, so in another legion other rewards may wait for the player.
  for (const Event<>* change : {&AppEvent::PROXY_LEGION_JOIN_INFO, &AppEvent::PROXY_LEGION_EXIT_INFO})
    MsgCenter::addEventListener(*change, handler(this, [this] { areRewardsOld_ = true; }));
  MsgCenter::addEventListener(AppEvent::PROXY_BATTLE_ACTIVITY_UPDATE,
                              handler(this, &EmperorCityProxy::updateWarActivity));
}

void EmperorCityProxy::afterInitSyncData(const Message&) {
  askCities();
  askRanks();
}

void EmperorCityProxy::resetAttr() {
  city_.reset();
  cities_.clear();
  reports_.clear();
  legionRanks_.reset();
  personRanks_.reset();
  rankReward_ = {};
}

// The server sends changes of a city only to players who look at the map or the list of cities. From the list of
// activities all players learn that a war has begun or ended.
void EmperorCityProxy::updateWarActivity() {
  const ServerActivityInfo* war = proxy<BattleActivityProxy>().getBattleActivityByType(ServerAction::EMPEROR_CITY);
  const bool isWarOpen = war && war->state == ServerActivityInfo::OPEN;
  if (isWarOpen != isWarOpen_) areRewardsOld_ = true;
  isWarOpen_ = isWarOpen;
}

void EmperorCityProxy::askCity(int cityId) { query<GET_CITY>(WhichEmperorCity{cityId}); }

int EmperorCityProxy::getOccupyNum() const {
  return city_ ? countOccupied(city_->cityInfo.cityId, city_->occupyNum, city_->integralSpeed, cityUpdatedAt_) : 0;
}

// Between two answers of the server the client counts by itself how far a city is occupied.
int EmperorCityProxy::countOccupied(int cityId, int occupied, int speed, int64_t messageTime) {
  int needed = ConfigDataManager::find(ConfigData::EmperorWarConfig, cityId).num("occupyNum");
  int64_t seconds = Clock::now() - messageTime;
  return int(std::clamp<int64_t>(occupied + speed * seconds, 0, needed));
}

int64_t EmperorCityProxy::getStateRemainTime() const {
  return city_ ? city_->nextStateTime - (Clock::now() - cityUpdatedAt_) : 0;
}

void EmperorCityProxy::onCityPush(const CityPush& push) {
  Row place = ConfigDataManager::find(ConfigData::EmperorWarConfig, push.cityId);
  MsgCenter::sendNotification(AppEvent::PROXY_EMPEROR_CITY_UPDATE_WORLD, {place.num("dataX"), place.num("dataY")});

  for (EmperorCityStateInfo& city : cities_) {
    if (city.cityInfo.cityId != push.cityId) continue;
    if (beginsOrEndsWar(city.cityInfo.cityStatus, push.cityStatus)) areRewardsOld_ = true;
    city.cityInfo.legionName = push.legionName;
    city.cityInfo.cityStatus = push.cityStatus;
  }
  if (beginsOrEndsWar(warStatus_, push.cityStatus)) askWarState();
  if (!cities_.empty()) MsgCenter::sendNotification(AppEvent::PROXY_EMPEROR_CITY_INFO_UPDATE);

  if (!city_ || city_->cityInfo.cityId != push.cityId) return;
  bool endsWar = city_->cityInfo.cityStatus == EmperorCityInfo::AT_WAR && push.cityStatus != EmperorCityInfo::AT_WAR;
  city_->cityInfo.legionName = push.legionName;
  city_->cityInfo.cityStatus = push.cityStatus;
  city_->nextStateTime = push.nextStateTime;
  city_->integralSpeed = push.integralSpeed;
  city_->occupyNum = push.occupyNum;
  city_->defLegionName = push.defLegionName;
  city_->defTeamList = push.defTeamList;
  cityUpdatedAt_ = Clock::now();

  if (endsWar) {  // a push doesn't say when the next war begins
    city_->openTime = 0;
    askCity(push.cityId);
  }
  MsgCenter::sendNotification(AppEvent::PROXY_EMPEROR_CITY_WARON_UPDATE);
}

// The column buffInfo holds a city's yields as a list, but a camp's benefit in words.
std::vector<RewardItem> EmperorCityProxy::getYields(Row buff) {
  std::string_view info = buff.text("buffInfo");
  if (!info.starts_with('[')) return {};
  auto yields = jsonDecode(info).as<std::vector<RewardItem>>();
  std::erase_if(yields, [](const RewardItem& item) { return item.num <= 0; });
  return yields;
}

// The table has the server's hours. A phone in another time zone may name the wrong one.
int EmperorCityProxy::getNextRewardHour() {
  time_t now = time_t(GameConfig::run().serverTime);
  std::set<int> hours;
  for (Row row : ConfigDataManager::table(ConfigData::EmperorWarPointRewardConfig)) hours.insert(row.num("timeSlot"));
  if (hours.empty()) return 0;

  auto next = hours.upper_bound(std::localtime(&now)->tm_hour);
  return next != hours.end() ? *next : *hours.begin();
}

// The server doesn't say by itself which rewards wait. A war brings new ones; what is left of them when the next war
// begins comes by mail. The cities yield by the server's time of day, which a phone in another time zone doesn't know:
// they are asked about every hour.
void EmperorCityProxy::update() {
  constexpr int64_t secondsPerHour = 3600;
  const int64_t hour = int64_t(GameConfig::run().serverTime) / secondsPerHour;
  const bool mayHaveYielded = lastHour_ != 0 && hour != lastHour_;
  lastHour_ = hour;
  const bool areRewardsOld = std::exchange(areRewardsOld_, false);
  if ((!mayHaveYielded && !areRewardsOld) || cities_.empty()) return;

  askCities();
  if (areRewardsOld) askRanks();
}

bool EmperorCityProxy::takeCityReward(int cityId) { return requestFree<TAKE_CITY_REWARD>(WhichEmperorCity{cityId}); }

int EmperorCityProxy::getCityInfosRedCount() const {
  return int(std::ranges::count(cities_, EmperorReward::WAITS, &EmperorCityStateInfo::rewardState));
}

int EmperorCityProxy::countRewards() const {
  return getCityInfosRedCount() + (rankReward_ == EmperorReward::WAITS ? 1 : 0);
}

bool EmperorCityProxy::buyEnergy(int count) { return request<BUY_ENERGY>(BuyRequest{count}); }

Row EmperorCityProxy::getConfigByTile(WorldTile tile) {
  return ConfigDataManager::find(ConfigData::EmperorWarConfig, {{"dataX", tile.x}, {"dataY", tile.y}});
}
