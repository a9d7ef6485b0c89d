#include "game/proxy/world/seasons_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"

namespace {

const char* const seasonKey = "_remainTimeOfCurSeasonKey";
const char* const worldLevelKey = "_remainTimeOfOpenNextWorldKey";

struct WorldGlobalInfo : SeasonInfo, WorldLevelInfo {
  int worldSeasonOpen = 0, worldLevelOpen = 0;
  FIELDS(worldSeasonOpen, worldLevelOpen, season, remainTimeOfCurSeason, worldLevel, playerLevelLimit,
         nextPlayerLevelLimit, remainTimeOfOpenNextWorld)
};
struct WorldSnapshot {
  WorldGlobalInfo worldGlobalInfo;
  FIELDS(worldGlobalInfo)
};
struct WorldLevelAnswer : WorldLevelInfo {
  int rs = 0;
  FIELDS(rs, worldLevel, playerLevelLimit, nextPlayerLevelLimit, remainTimeOfOpenNextWorld)
};

// Until the server has sent a limit, the table's first one holds: that of world level 0.
int levelLimit(const std::optional<int>& limit) {
  return limit ? *limit : ConfigDataManager::find(ConfigData::PlayerLvControlConfig, 1).num("playerLvMax");
}

}  // namespace

SeasonsProxy::SeasonsProxy() {
  // Every answer ends or renews its countdown, even a refusal. Otherwise the countdown would ask again and again, and in
  // the end give up the link.
  static constexpr int retryDelay = 60;  // seconds until it asks again
  onMessage<GET_WORLD_LEVEL>([this](const WorldLevelAnswer& answer) {
    if (answer.rs != 0)
      return pushRemainTime(worldLevelKey, retryDelay, GET_WORLD_LEVEL, &SeasonsProxy::askForWorldLevel);

    removeRemainTime(worldLevelKey);
    isLevelOpen_ = true;
    updateWorldLevel(answer);
  });
  onMessage<GET_SEASON>([this](const SeasonInfo& answer) {
    if (answer.remainTimeOfCurSeason <= 0)
      pushRemainTime(seasonKey, retryDelay, GET_SEASON, &SeasonsProxy::askForSeason);
    if (answer.season == 0) return;  // refused

    isSeasonOpen_ = true;
    updateSeason(answer);
  });
}

void SeasonsProxy::initSyncData(const Message& snapshot) {
  auto world = fromSnapshot<WorldSnapshot>(snapshot).worldGlobalInfo;
  isSeasonOpen_ = world.worldSeasonOpen == 1;
  isLevelOpen_ = world.worldLevelOpen == 1;
  updateSeason(world);
  updateWorldLevel(world);
}

void SeasonsProxy::updateSeason(const SeasonInfo& info) {
  season_ = info;
  season_.season = std::clamp<int>(season_.season, 0, SeasonInfo::WINTER);  // others have no name
  if (isSeasonOpen_ && info.remainTimeOfCurSeason > 0)
    pushRemainTime(seasonKey, info.remainTimeOfCurSeason, GET_SEASON, &SeasonsProxy::askForSeason);
  MsgCenter::sendNotification(AppEvent::PROXY_SEASONS_UPDATE);
}

void SeasonsProxy::updateWorldLevel(const WorldLevelInfo& info) {
  worldLevel_ = info;
  if (isLevelOpen_ && info.remainTimeOfOpenNextWorld > 0)
    pushRemainTime(worldLevelKey, info.remainTimeOfOpenNextWorld, GET_WORLD_LEVEL, &SeasonsProxy::askForWorldLevel);
  MsgCenter::sendNotification(AppEvent::PROXY_SEASONS_UPDATE_WORLDLEVEL);
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_ROLE_INFO);  // the highest level that a player can reach
}

int64_t SeasonsProxy::getRemainTimeOfCurSeason() const { return getRemainTime(seasonKey); }
int64_t SeasonsProxy::getRemainTimeOfOpenNextWorld() const { return getRemainTime(worldLevelKey); }
int SeasonsProxy::getWorldPlayerLevelLimit() const { return levelLimit(worldLevel_.playerLevelLimit); }
int SeasonsProxy::getNextWorldPlayerLevelLimit() const { return levelLimit(worldLevel_.nextPlayerLevelLimit); }

Row SeasonsProxy::getSeasonConfigData() const {
  if (!isSeasonOpen_ || !proxy<RoleProxy>().isOpen(FunctionId::SEASONS)) return {};
  return ConfigDataManager::find(ConfigData::WorldSeasonConfig, {{"type", season_.season}});
}

Row SeasonsProxy::getWorldLevelConfigData() const {
  return ConfigDataManager::findInRange(ConfigData::WorldLevelConfig, "worldLevel", worldLevel_.worldLevel);
}

double SeasonsProxy::getResCoupon() const {
  if (!proxy<RoleProxy>().isOpen(FunctionId::SEASONS)) return 1;
  Row level = getWorldLevelConfigData();
  return level ? level.num("resCoupon") / 10000.0 : 1;  // resCoupon is in hundredths of a percent
}
