#include "game/proxy/player/vip_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"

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

int64_t VipProxy::getExperience(int level) {
  const auto& value = ConfigDataManager::find(ConfigData::VipDataConfig, {{"level", level}}).cells<int>("value");
  return value.size() < 2 ? 0 : value[1];
}

int VipProxy::getMaxVIPLv() {
  int highest = 0;
  for (Row row : ConfigDataManager::table(ConfigData::VipDataConfig)) highest = std::max(highest, row.num("level"));
  return highest;
}
