#include "game/proxy/player/strength.h"

#include "framework/config_data_manager.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/city/technology_proxy.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/skill_proxy.h"
#include "platform/core/whole.h"

namespace {

using Power = PlayerPowerDefine;

double attr(int id) { return double(proxy<RoleProxy>().getRoleAttrValue(id)); }

double averageSkill() {
  const auto& skills = proxy<SkillProxy>().getSkillListData();
  double sum = 0;
  for (const auto& [skill, level] : skills) sum += level;
  return skills.empty() ? 0 : sum / double(skills.size());
}

constexpr int kFightSciences[] = {2, 3, 5, 6, 8, 9, 11, 12};  // attack and life of the arms

Building academy() {
  constexpr int index = 12;
  return proxy<BuildingProxy>().getBuildingInfo({BuildingTypeConfig::SCIENCE, index});
}

double averageScience() {
  double sum = 0;
  for (int science : kFightSciences) sum += proxy<TechnologyProxy>().getTechnologyLevel(science);
  return academy() ? sum / double(std::size(kFightSciences)) : 0;
}

// The average of one property of the worn parts, from 0 to 1: `highest` is as good as it gets. Open places without a
// part count as 0.
double averagePart(int OrdnanceInfo::* property, double highest) {
  auto isOpen = [](Row place) { return place.num("openlv") <= attr(Power::POWER_level); };
  const Table& places = ConfigDataManager::table(ConfigData::OrdnancePartConfig);
  auto openPlaces = double(std::max<ptrdiff_t>(1, std::ranges::count_if(places, isOpen)));

  double sum = 0, arms = 0;
  for (Row arm : PartsProxy::getSoldierBaseInfo()) {
    ++arms;
    for (int part = 1; part <= PartsProxy::PLACES; ++part)
      if (const OrdnanceInfo* worn = proxy<PartsProxy>().getWorn(arm.num("tankType"), part)) sum += worn->*property;
  }
  return sum / (highest * std::max(1., arms) * openPlaces);
}

}  // namespace

bool Strength::canRaiseScience() {
  Building building = academy();
  if (!building) return false;

  auto canRaise = [&](int science) {
    const bool isOpen = TechnologyProxy::rowOf(science).num("reqSCenterLv") <= building->level;
    return isOpen && proxy<TechnologyProxy>().getTechnologyLevel(science) < building->level;
  };
  return std::ranges::any_of(kFightSciences, canRaise);
}

Strength::Soldiers Strength::strongestSoldiers() {
  const auto& troops = proxy<TroopPowerProxy>();
  const size_t openPosts = std::max<size_t>(1, troops.getTroopsOpenPosList().size());
  Soldiers best{.most = toWhole(double(openPosts) * attr(Power::POWER_command))};

  double bestPower = 0;
  for (int typeId : proxy<BuildingProxy>().getCanProductIdList(BuildingTypeConfig::BARRACK)) {
    double power = troops.getOneSoldierFightById(typeId);
    if (best.typeId == 0 || power > bestPower) {
      best.typeId = typeId;
      bestPower = power;
    }
  }
  if (best.typeId == 0) return best;

  best.num = proxy<SoldierProxy>().getSoldierCountById(best.typeId);
  best.name = ConfigDataManager::find(ConfigData::ArmProductConfig, best.typeId).text("name");
  return best;
}

double Strength::percent(int measure) {
  constexpr double mostProsperous = 6000;
  double level = std::max(1., attr(Power::POWER_level));

  double part = 0;  // 1 is 100 %
  switch (measure) {
    case COMMAND:
      part = attr(Power::POWER_commandLevel) / level;
      break;
    case SKILLS:
      part = averageSkill() / level;
      break;
    case PARTS_QUALITY: {
      constexpr double highest = 5;
      part = averagePart(&OrdnanceInfo::quality, highest);
      break;
    }
    case PARTS_STRENGTH:
      part = averagePart(&OrdnanceInfo::strgthlv, level);
      break;
    case PARTS_REMOULD:
      part = averagePart(&OrdnanceInfo::remoulv, PartsProxy::HIGHEST_REMOULD);
      break;
    case SCIENCE:
      part = averageScience() / level;
      break;
    case MAIN_TROOPS: {
      Soldiers soldiers = strongestSoldiers();
      part = double(soldiers.num) / std::max(1, soldiers.most);
      break;
    }
    case PROSPERITY:
      part = attr(Power::POWER_boom) / mostProsperous;
  }

  return std::min(100., 100 * part);
}

// `info1` says what has to grow first, `info2` that the player can raise the measure now, `info3` that it is complete.
std::string_view Strength::advice(Row measure) {
  int type = measure.num("type");
  // These have one text in all three columns, such as 拥有统率令：, and the screens add how many the player has.
  bool isCounted = type == COMMAND || type == SKILLS || type == PARTS_QUALITY;
  if (isCounted) return measure.text("info1");
  if (percent(type) >= 100) return measure.text("info3");

  // If the player can train main troops, the screens say how many are missing instead of this text.
  bool isStuck = type == MAIN_TROOPS || (type == SCIENCE && !canRaiseScience());
  return measure.text(isStuck ? "info1" : "info2");
}
