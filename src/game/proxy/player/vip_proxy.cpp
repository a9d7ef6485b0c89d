#include "game/proxy/player/vip_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"

namespace {

// The second number of a cell that holds a kind and its amount; 0 if the cell is empty.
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
  int amountNow = getVipNum(column);
  for (int level = getVipLevel() + 1; level <= getMaxVIPLv(); ++level)
    if (getVipNum(column, level) > amountNow) return level;
  return 0;
}

int64_t VipProxy::getExperience(int level) { return amountOf("value", level); }
int VipProxy::getGatheringBonus(int level) { return amountOf("speedUpCollectRes", level); }

int VipProxy::getMaxVIPLv() {
  int highest = 0;
  for (Row row : ConfigDataManager::table(ConfigData::VipDataConfig)) highest = std::max(highest, row.num("level"));
  return highest;
}
