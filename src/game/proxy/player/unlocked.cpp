#include "game/proxy/player/unlocked.h"

#include <fmt/core.h>

#include <cstdlib>
#include <set>

#include "framework/config_data_manager.h"
#include "game/local_db_manager.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/role_proxy.h"

namespace {

enum Kind { ROLE = 1, COMMAND, BARRACKS };

std::string keyOf(int kind) { return fmt::format("announced{}", kind); }

}  // namespace

void rememberAnnounced(const UnlockOpen& reached) {
  LocalDBManager::setValueForKey(keyOf(reached.openType), reached.openLevel);
}

void announceMissed() {
  const auto& city = proxy<BuildingProxy>();
  auto& role = proxy<RoleProxy>();
  for (UnlockOpen now :
       {UnlockOpen{ROLE, role.getRoleAttrInt(PlayerPowerDefine::POWER_level)}, UnlockOpen{COMMAND, city.getCommandLv()},
        UnlockOpen{BARRACKS, city.getBuildingMaxLvByType(BuildingTypeConfig::BARRACK).level}}) {
    auto told = LocalDBManager::getValueForKey(keyOf(now.openType));
    int last = told ? std::atoi(told->c_str()) : now.openLevel;
    std::set<int> missed;  // levels that open something
    for (Row row : ConfigDataManager::filter(ConfigData::NewFunctionOpenConfig, {{"type", now.openType}}))
      if (int need = row.num("need"); last < need && need <= now.openLevel) missed.insert(need);
    for (int level : missed) role.announceUnlocked({now.openType, level});
    rememberAnnounced(now);
  }
}
