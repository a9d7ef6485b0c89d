#include "modules/world/map/map_season.h"

#include "framework/config_data_manager.h"
#include "game/proxy/world/seasons_proxy.h"
#include "platform/core/phone_bridge.h"
#include "platform/scene/action.h"
#include "platform/scene/sprite.h"

bool MapSeason::hasSeasons() { return !runsOn(Phone::ANDROID); }

int MapSeason::groundSeason() {
  int season = hasSeasons() ? proxy<SeasonsProxy>().getCurSeason() : 0;
  return season == 0 ? SeasonInfo::SPRING : season;
}

int MapSeason::background() {
  Row row = ConfigDataManager::find(ConfigData::MapBgConfig, {{"season", groundSeason()}});
  return row ? row.num("mapBg") : 1;
}

int MapSeason::weatherSeason() {
  if (!hasSeasons()) return 0;
  auto& seasons = proxy<SeasonsProxy>();
  if (!seasons.isWorldSeasonOpen()) return SeasonInfo::SUMMER;  // the sun shines until there are seasons
  return seasons.getCurSeason();
}

void MapSeason::fadeFrom(const Frame& before, Sprite& picture) {
  Frame current = picture.frame();
  bool isSame = before.texture == current.texture && before.pixels == current.pixels;
  if (isSame || !picture.isRunning()) return;
  Sprite& old = picture.add<Sprite>(before);
  old.setPosition(picture.middle());
  old.run(act::sequence(act::fadeOut(changeTime), act::removeSelf()));
}
