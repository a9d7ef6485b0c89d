#include "game/proxy/heroes/hero_proxy.h"

#include "framework/config_data_manager.h"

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
bool HeroProxy::isExpCar(const HeroInfo& hero) {
  return ConfigDataManager::find(ConfigData::HeroConfig, hero.heroId).num("type") == 1;
}
