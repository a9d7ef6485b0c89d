#include "modules/world/map/map_sky.h"

#include "component/screen/texture_manager.h"
#include "game/global_config.h"
#include "game/proxy/world/seasons_proxy.h"
#include "modules/world/map/map_season.h"

MapSky::MapSky() : band_(add<Sprite>()), middle_(add<Node>()) {
  band_.setAnchor(0.5f, 1);
  band_.setVisible(false);
}

void MapSky::show(int season) {
  const GlobalConfig::MapSeasonEffect effect = GlobalConfig::getMapSeasonEffectConf(season);
  weather_.fadeTo(effect.effectName, MapSeason::changeTime);
  band_.setVisible(!effect.effectBg.empty());
  if (effect.effectBg.empty()) return;

  TextureManager::updateImageView(band_, std::string(effect.effectBg));
  band_.setCaps({float(effect.S9Rect[0]), 0, float(effect.S9Rect[2]), 0});
  setSize(size());  // gives the band its place
}

void MapSky::setSize(Size size) {
  Node::setSize(size);
  middle_.setPosition(size.width / 2, size.height / 2);
  band_.setPosition(size.width / 2, size.height);
  // The bands of autumn and winter are of the same height.
  band_.setSize(size.width, float(GlobalConfig::getMapSeasonEffectConf(SeasonInfo::AUTUMN).S9Rect[3]));
}
