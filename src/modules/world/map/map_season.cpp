#include "modules/world/map/map_season.h"

#include "framework/config_data_manager.h"
#include "game/proxy/world/seasons_proxy.h"
#include "platform/core/phone_bridge.h"

bool MapSeason::isShown() { return PhoneBridge::current().phone() != Phone::ANDROID; }

int MapSeason::ofGround() {
  int season = isShown() ? proxy<SeasonsProxy>().getCurSeason() : 0;
  return season == 0 ? SeasonInfo::SPRING : season;
}

int MapSeason::background() {
  Row row = ConfigDataManager::find(ConfigData::MapBgConfig, {{"season", ofGround()}});
  return row ? row.num("mapBg") : 1;
}

int MapSeason::ofWeather() {
  if (!isShown()) return 0;
  auto& seasons = proxy<SeasonsProxy>();
  return seasons.isWorldSeasonOpen() ? seasons.getCurSeason() : SeasonInfo::SUMMER;
}
