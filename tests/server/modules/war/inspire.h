// What the player buys for his army before a fight, as InspireConfig says it.
#pragma once
#include <map>

#include "framework/config_data_manager.h"
#include "server/fight.h"

using Inspires = std::map<int, int>;  // levels, by the ID in InspireConfig

inline Army inspired(Army army, const Inspires& inspires) {
  using Power = PlayerPowerDefine;
  for (auto [inspire, level] : inspires) {
    const auto& property = ConfigDataManager::find(ConfigData::InspireConfig, inspire).cells<int>("property");
    int raised = property.at(0);
    // fight() has no piercing and no protection: they count as more damage done, and less taken.
    if (raised == Power::POWER_wreck) raised = Power::POWER_damadd;
    if (raised == Power::POWER_defend) raised = Power::POWER_damder;
    army.bonuses[raised] += int64_t(property.at(1)) * level;
  }
  return army;
}
