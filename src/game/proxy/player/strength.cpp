#include "game/proxy/player/strength.h"

#include "framework/config_data_manager.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/city/technology_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/skill_proxy.h"

namespace {

using Power = PlayerPowerDefine;

double attr(int id) { return double(proxy<RoleProxy>().getRoleAttrValue(id)); }

double averageSkill() {
  const auto& skills = proxy<SkillProxy>().getSkillListData();
  double sum = 0;
  for (const SkillInfo& skill : skills) sum += skill.level;
  return skills.empty() ? 0 : sum / double(skills.size());
}

constexpr int forFights[] = {2, 3, 5, 6, 8, 9, 11, 12};  // sciences: attack and life of the arms
Building academy() {
  constexpr int index = 12;
  return proxy<BuildingProxy>().getBuildingInfo(BuildingTypeConfig::SCIENCE, index);
}
double averageScience() {
  double sum = 0;
  for (int science : forFights) sum += proxy<TechnologyProxy>().getTechnologyLevel(science);
  return academy() ? sum / double(std::size(forFights)) : 0;
}
bool canRaiseScience() {
  Building building = academy();
  return building && std::ranges::any_of(forFights, [&](int science) {
           int opensAt =
               ConfigDataManager::find(ConfigData::MuseumConfig, {{"scienceType", science}}).num("reqSCenterLv");
           return opensAt <= building->level && proxy<TechnologyProxy>().getTechnologyLevel(science) < building->level;
         });
}

}  // namespace

Strength::Soldiers Strength::strongest() {
  const auto& troops = proxy<TroopPowerProxy>();
  Soldiers best{.most = int(std::max<size_t>(1, troops.getTroopsOpenPosList().size()) * attr(Power::POWER_command))};
  double power = 0;
  for (int typeId : proxy<BuildingProxy>().getCanProductIdList(BuildingTypeConfig::BARRACK)) {
    double one = troops.getOneSoldierFightById(typeId);
    if (best.typeId == 0 || one > power) best.typeId = typeId, power = one;
  }
  if (best.typeId == 0) return best;
  best.num = proxy<SoldierProxy>().getSoldierCountById(best.typeId);
  best.name = ConfigDataManager::find(ConfigData::ArmProductConfig, best.typeId).text("name");
  return best;
}

double Strength::percent(int measure) {
  constexpr double mostProsperous = 6000;
  double level = std::max(1., attr(Power::POWER_level)), part = 0;
  switch (measure) {
    case COMMAND:
      part = attr(Power::POWER_commandLevel) / level;
      break;
    case SKILLS:
      part = averageSkill() / level;
      break;
    case SCIENCE:
      part = averageScience() / level;
      break;
    case MAIN_TROOPS: {
      Soldiers soldiers = strongest();
      part = double(soldiers.num) / std::max(1, soldiers.most);
      break;
    }
    case PROSPERITY:
      part = attr(Power::POWER_boom) / mostProsperous;
  }
  return std::min(100., 100 * part);
}

std::string_view Strength::advice(Row measure) {
  if (measure.num("type") != SCIENCE) return measure.text("info1");
  if (percent(SCIENCE) >= 100) return measure.text("info3");
  return measure.text(canRaiseScience() ? "info2" : "info1");
}
