#include "game/proxy/player/vip_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"

namespace {

// For columns whose cells hold two numbers, a kind and its amount, or nothing.
int amountOf(std::string_view column, int level) {
  const auto& cell = ConfigDataManager::find(ConfigData::VipDataConfig, {{"level", level}}).cells<int>(column);
  return cell.size() < 2 ? 0 : cell[1];
}

}  // namespace

int VipProxy::getVipLevel() const { return proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_vipLevel); }

int VipProxy::getVipNum(std::string_view column, int level) {
  return ConfigDataManager::find(ConfigData::VipDataConfig, {{"level", level}}).num(column);
}

int VipProxy::getNextLevel(std::string_view column) const {
  int own = getVipNum(column);
  for (int level = getVipLevel() + 1; level <= getMaxVIPLv(); ++level)
    if (getVipNum(column, level) > own) return level;
  return 0;
}

int64_t VipProxy::getExperience(int level) { return amountOf("value", level); }
int VipProxy::getGatheringBonus(int level) { return amountOf("speedUpCollectRes", level); }

int VipProxy::getMaxVIPLv() {
  int highest = 0;
  for (Row row : ConfigDataManager::table(ConfigData::VipDataConfig)) highest = std::max(highest, row.num("level"));
  return highest;
}
