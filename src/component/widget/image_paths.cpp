#include "component/widget/image_paths.h"

#include <fmt/format.h>

#include "framework/config_data_manager.h"
#include "platform/scene/pictures.h"

namespace {
constexpr int kFirstFemale = 101;
int heroIcon(int heroId) { return ConfigDataManager::find(ConfigData::HeroConfig, heroId).num("icon"); }
// The pictures that stand for all heroes where the full set is missing.
bool isAlwaysThere(int icon) { return icon == 1 || icon == 2 || icon == 8 || icon == 24; }
}  // namespace

std::string ImagePaths::getWorldBuildingUrl(int icon) { return fmt::format("images/map/building{:02}.png", icon); }
std::string ImagePaths::getWorldResourceUrl(int icon) { return fmt::format("images/map/res{}.png", icon); }

std::string ImagePaths::getHeroColorBgUrl(int color) {
  return fmt::format("images/heroBgIcon/bgHeroColor{}.png", color);
}

std::string ImagePaths::getTreasureImgUrl(int typeId) {
  constexpr int lastWeapon = 9;  // the pictures of all other treasures lie in the second folder
  int icon = ConfigDataManager::find(ConfigData::TreasureBaseConfig, typeId).num("icon");
  if (icon == 0) return "images/newGui1/none.png";
  return fmt::format("images/heroTreasureBigIcon{}/{}.png", icon > lastWeapon ? "Two" : "", icon);
}

std::string ImagePaths::getTreasureHighAttImgUrl(int typeId) {
  return fmt::format("images/heroTreasureIcon/high_{}.png", typeId);
}

std::string ImagePaths::getHeroHalfBodyUrl(int heroId) {
  int icon = heroIcon(heroId);
  std::string url = fmt::format("bg/portrait/heroHalfHeadIcon/{}.pvr.ccz", icon);
  return Pictures::exists(url) ? url : getHeroHalfHeadIconMiniUrl(icon);
}

std::string ImagePaths::getHeroHalfHeadIconMiniUrl(int icon) {
  if (isAlwaysThere(icon)) return fmt::format("bg/portrait/heroHalfHeadIconMini/{}.pvr.ccz", icon);
  return icon >= kFirstFemale ? "bg/portrait/heroMini/101.pvr.ccz" : "bg/portrait/heroHalfHeadIconMini/1.pvr.ccz";
}
