#include "game/proxy/heroes/hero_proxy.h"

#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/text_words.h"

namespace {

struct HeroSnapshot {
  std::vector<HeroInfo> heroInfo;
  std::vector<PieceInfo> heroPieceInfos;
  FIELDS(heroInfo, heroPieceInfos)
};

}  // namespace

void HeroProxy::initSyncData(const Message& snapshot) {
  resetAttr();
  auto all = fromSnapshot<HeroSnapshot>(snapshot);
  heroes_.update(all.heroInfo);
  pieces_.update(all.heroPieceInfos);
}
void HeroProxy::resetAttr() {
  BasicProxy::resetAttr();
  heroes_.clear();
  pieces_.clear();
}

int HeroProxy::getHeroNumById(int heroId) const {
  int num = 0;
  for (const auto& [id, hero] : heroes_.all()) num += hero.heroId == heroId ? hero.num : 0;
  return num;
}
int HeroProxy::getAllHeroNum() const {
  return int(std::ranges::count_if(heroes_.all(), [](const auto& hero) { return hero.second.heroPosition == 0; }));
}
HeroProxy::HeroName HeroProxy::getHeroName(int heroId) {
  if (heroId <= 0) return {TextWords::get(127), ColorUtils::wordWhiteColor};
  Row hero = ConfigDataManager::find(ConfigData::HeroConfig, heroId);
  return {std::string(hero.text("name")), ColorUtils::getColorByQuality(hero.num("color"))};
}
HeroProxy::HeroName HeroProxy::getHeroNameByPos(int position) const {
  for (const auto& [id, hero] : heroes_.all())
    if (hero.heroPosition == position) return getHeroName(hero.heroId);
  return getHeroName(0);
}
bool HeroProxy::isExpCar(const HeroInfo& hero) {
  return ConfigDataManager::find(ConfigData::HeroConfig, hero.heroId).num("type") == 1;
}
