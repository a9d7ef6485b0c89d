#include "modules/world/map/map_season.h"

#include "framework/config_data_manager.h"
#include "game/proxy/world/seasons_proxy.h"
#include "platform/core/phone_bridge.h"
#include "platform/scene/action.h"
#include "platform/scene/sprite.h"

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
  return seasons.isWorldSeasonOpen() ? seasons.getCurSeason() : SeasonInfo::SUMMER;  // the sun shines until then
}

void MapSeason::fadeFrom(const Frame& before, Sprite& picture) {
  Frame now = picture.frame();
  bool isSame = before.texture == now.texture && before.pixels == now.pixels;
  if (isSame || !picture.isRunning()) return;
  Sprite& old = picture.add<Sprite>(before);
  old.setPosition(picture.width() / 2, picture.height() / 2);
  old.run(act::sequence(act::fadeOut(changeTime), act::removeSelf()));
}
