#include "component/widget/heroes/war_art_row.h"

#include <fmt/format.h>

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/heroes/hero_facts.h"
#include "framework/config_data_manager.h"

std::vector<WarArt> WarArt::of(const HeroInfo& hero) {
  std::vector<WarArt> all;
  for (int id : HeroProxy::getHeroConfigInfo(hero.heroId).cells<int>("Strategics")) {
    if (!ConfigDataManager::find(ConfigData::StrategicsConfig, id)) continue;
    const StrategicsInfo* learnt = lookUp(hero.strategicsInfo, id, &StrategicsInfo::strategicsId);
    all.push_back({id, learnt ? learnt->strategicsLv : 0});
  }
  return all;
}

Row WarArt::rowOf(int id, int level) {
  return ConfigDataManager::find(ConfigData::StrategicsLvConfig, {{"StrategicsID", id}, {"lv", level}});
}

Row WarArt::config() const { return ConfigDataManager::find(ConfigData::StrategicsConfig, id); }

std::string WarArt::picture() const {
  return level > 0 ? fmt::format("images/heroWarcraft/{}.png", id) : "images/newGui2/Icon_lock.png";
}

void WarArtRow::show(const WarArt& art) {
  constexpr Color red = color(0xb23322);
  TextureManager::updateImageView(picture, art.picture());

  name.setText(art.config().text("name"));
  level.setText(art.level > 0 ? fmt::format("Lv.{}", art.level) : art.config().text("open"));
  level.setColor(art.level > 0 ? level.ownColor() : red);
  NodeUtils::alignNodeL2R({&name, &level}, 14);

  info.setText(HeroFacts::strategics(WarArt::rowOf(art.id, std::max(1, art.level))));
  top.setVisible(art.level > 0 && art.isAtTop());
}
