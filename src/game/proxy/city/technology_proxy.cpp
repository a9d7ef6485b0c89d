#include "game/proxy/city/technology_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"

void TechnologyProxy::initTechnology(const std::vector<TechnologyInfo>& infos) {
  levels_.clear();
  for (Row science : ConfigDataManager::table(ConfigData::MuseumConfig)) levels_[science.num("scienceType")] = 0;
  for (const TechnologyInfo& info : infos) levels_[info.typeid_] = info.level;
}

int TechnologyProxy::getTechnologyLevel(int type) const { return lookUpOrEmpty(levels_, type); }

bool TechnologyProxy::isComplete() const {
  auto canRise = [](const auto& science) { return bool(stepFrom(science.first, science.second)); };
  return std::ranges::none_of(levels_, canRise);
}

Row TechnologyProxy::rowOf(int type) {
  return ConfigDataManager::find(ConfigData::MuseumConfig, {{"scienceType", type}});
}

Row TechnologyProxy::stepFrom(int type, int level) {
  return ConfigDataManager::find(ConfigData::ScienceLvConfig, {{"scienceType", type}, {"level", level}});
}
