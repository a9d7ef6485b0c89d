#include "game/proxy/army/troop_power_proxy.h"

#include "framework/config_data_manager.h"
#include "game/building_config.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/city/military_proxy.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/gear/talent_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/role_proxy.h"

namespace {

using Power = SoldierDefine;

constexpr double rate = 10000;
constexpr double postFactor = 0.7;  // of all that stands on a post

// The arms by their number: what a point of attack is worth, and the role's bonuses for them.
struct Arm {
  double factor = 1;
  int hpRate = 0, atkRate = 0;
};
Arm armOf(int type) {
  switch (type) {
    case Power::SOLDIER_TYPE_CAVALRY:
      return {1, Power::POWER_cavalryHpMax, Power::POWER_cavalryAtk};
    case Power::SOLDIER_TYPE_INFANTRY:
      return {2.4, Power::POWER_infantryHpMax, Power::POWER_infantryAtk};
    case Power::SOLDIER_TYPE_PIKEMAN:
      return {1.7, Power::POWER_pikemanHpMax, Power::POWER_pikemanAtk};
    case Power::SOLDIER_TYPE_ARCHER:
      return {4.08, Power::POWER_archerHpMax, Power::POWER_archerHpatk};
    default:
      return {};
  }
}

double roleAttr(int id) { return double(proxy<RoleProxy>().getRoleAttrValue(id)); }

void add(SoldierPowerList& list, const std::map<int, double>& more) {
  for (auto [id, value] : more)
    if (id > 0 && size_t(id) < list.size()) list[size_t(id)] += value;
}

struct Extra {
  double hp = 0, atk = 0;
};
Extra formationExtra(int arm, int gradation) {
  Extra extra;
  for (auto [formation, level] : proxy<HeroProxy>().getAllFormation()) {
    Row row = ConfigDataManager::find(ConfigData::FormationLvConfig, {{"FormationID", formation}, {"lv", level}});
    if (!row || row.num("ArmKinds") != arm || !std::ranges::count(row.cells<int>("ArmGrada"), gradation)) continue;
    for (auto [id, value] : row.cells<AttrCell>("property")) {
      if (id == Power::POWER_extraHp) extra.hp += double(value);
      if (id == Power::POWER_extraAtk) extra.atk += double(value);
    }
  }
  return extra;
}

// The best six of all stacks that the soldiers make when they are cut to what a post holds. More than six full ones of a
// kind can't count, so no more are cut.
template <class Worth>
TeamSlots bestStacks(const std::map<int, int>& soldiers, int cap, Worth worth) {
  std::vector<std::pair<double, TeamSlot>> stacks;
  for (auto [typeId, num] : soldiers) {
    double one = worth(typeId);
    auto offer = [&stacks, typeId = typeId, one](int men) {
      if (men > 0) stacks.push_back({one * men, {0, typeId, men}});
    };
    for (int i = 0; i < std::min(num / cap, Team::POSTS); ++i) offer(cap);
    offer(num % cap);
  }
  std::ranges::stable_sort(stacks, std::greater(), [](const auto& stack) { return stack.first; });
  TeamSlots best;
  for (size_t i = 0; i < std::min<size_t>(stacks.size(), Team::POSTS); ++i) best.push_back(stacks[i].second);
  return best;
}

}  // namespace

void TroopPowerProxy::initSyncData(const Message& snapshot) {
  BasicProxy::initSyncData(snapshot);
  soldierMaxFightChange();
}
void TroopPowerProxy::resetAttr() {
  BasicProxy::resetAttr();
  soldierMaxFightChange();
}
void TroopPowerProxy::soldierMaxFightChange() {
  units_.clear();
  best_.reset();
}

// ---- one soldier

double TroopPowerProxy::getHpAddPercent(int arm) {
  int own = armOf(arm).hpRate;
  return roleAttr(Power::POWER_hpMaxRate) + (own ? roleAttr(own) : 0);
}
double TroopPowerProxy::getAtkAddPercent(int arm) {
  int own = armOf(arm).atkRate;
  return roleAttr(Power::POWER_atkRate) + (own ? roleAttr(own) : 0);
}

SoldierPowerList TroopPowerProxy::getPowerListValue(int typeId, bool withOwn) const {
  SoldierPowerList list{};
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId);
  if (!kind) return list;
  int arm = kind.num("type");
  for (int id = 1; id <= Power::TOTAL_FIGHT_POWER; ++id) list[size_t(id)] = roleAttr(id);
  add(list, {{Power::POWER_hpMax, kind.num("hpmax")},
             {Power::POWER_hp, kind.num("hpmax")},
             {Power::POWER_atk, kind.num("atk")},
             {Power::POWER_hitRate, kind.num("hitRate")},
             {Power::POWER_dodgeRate, kind.num("dodgeRate")},
             {Power::POWER_critRate, kind.num("critRate")},
             {Power::POWER_defRate, kind.num("defRate")},
             {Power::POWER_wreck, kind.num("wreck")},
             {Power::POWER_defend, kind.num("defend")},
             {Power::POWER_load, kind.num("load")},
             {Power::POWER_hpMaxRate, getHpAddPercent(arm)},  // so the general rates count twice, as the server has it
             {Power::POWER_atkRate, getAtkAddPercent(arm)}});
  add(list, proxy<PartsProxy>().getSoldierTypePowerMap(arm));
  if (withOwn) add(list, proxy<TalentProxy>().getSoldierPowerMap(typeId));
  if (proxy<BuildingProxy>().isBuildingOpen(MilitaryProxy::building.buildingType, MilitaryProxy::building.index, true))
    add(list, proxy<MilitaryProxy>().getCurAttriTable(arm));

  Extra extra = withOwn ? formationExtra(arm, kind.num("gradation")) : Extra{};
  double hp = std::floor(list[Power::POWER_hp] * (1 + list[Power::POWER_hpMaxRate] / rate) + extra.hp);
  double atk = std::floor(list[Power::POWER_atk] * (1 + list[Power::POWER_atkRate] / rate) + extra.atk);
  list[Power::POWER_hpMax] = list[Power::POWER_hp] = hp + list[Power::POWER_extraHp];
  list[Power::POWER_atk] = atk + list[Power::POWER_extraAtk];
  list[Power::POWER_load] = std::floor(list[Power::POWER_load] * (1 + list[Power::POWER_loadRate] / rate));
  return list;
}

const TroopPowerProxy::Unit& TroopPowerProxy::getFightAndWeightByItem(int typeId) const {
  auto [unit, isNew] = units_.try_emplace(typeId);
  if (isNew) {
    SoldierPowerList of = getPowerListValue(typeId);
    double factor = 0.5 * armOf(ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId).num("type")).factor;
    unit->second.fight =
        (of[Power::POWER_wreck] + of[Power::POWER_defend]) / 10 +
        (of[Power::POWER_critdam] + of[Power::POWER_tenacity]) * 10 +
        (of[Power::POWER_damHurt] + of[Power::POWER_damArmor] + of[Power::POWER_atk]) * factor +
        (of[Power::POWER_hitRate] + of[Power::POWER_dodgeRate] + of[Power::POWER_critRate] + of[Power::POWER_defRate]) /
            100 +
        of[Power::POWER_hp] * 0.1;
    unit->second.load = int64_t(of[Power::POWER_load]);
  }
  return unit->second;
}

// ---- one post

int TroopPowerProxy::getPostCap(Id adviser) const {
  return proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_command) +
         proxy<ConsigliereProxy>().getAdviserCommand(adviser);
}
double TroopPowerProxy::getPosFight(int post, Id adviser) const { return getPosAllFight({post}, adviser); }
double TroopPowerProxy::getPosAllFight(const TeamSlot& slot, Id adviser, bool withHero) const {
  double hero = withHero ? proxy<HeroProxy>().getHeroFight(slot.post, adviser) : 0;
  return (hero + getOneSoldierFightById(slot.typeid_) * slot.num +
          proxy<HeroTreasureProxy>().getPosTreasureFight(slot.post, adviser) +
          proxy<ConsigliereProxy>().getAdviserFight(adviser)) *
         postFactor;
}
int TroopPowerProxy::getPosFirstNum(int post) const {
  return proxy<HeroProxy>().getFirstnum(post) + proxy<HeroTreasureProxy>().getPosTreasureFirstNum(post);
}
int TroopPowerProxy::getTotalFirstnum() const {
  int sum = 0;
  for (int post : getTroopsOpenPosList()) sum += getPosFirstNum(post);
  return sum;
}

TroopPowerProxy::Opening TroopPowerProxy::isTroopsOpen(int post) const {
  Row row = ConfigDataManager::find(ConfigData::TroopsStartConfig, post);
  const auto& need = row.cells<int>("buildLv");
  if (need.size() < 2) return {};
  if (proxy<BuildingProxy>().getBuildingMaxLvByType(need[0]).level >= need[1]) return {true};
  Row building = ConfigDataManager::find(ConfigData::BuildOpenConfig, {{"type", need[0]}});
  return {false, std::string(building.text("name")) + std::to_string(need[1])};
}
std::vector<int> TroopPowerProxy::getTroopsOpenPosList() const {
  std::vector<int> open;
  for (int post = 1; post <= Team::POSTS; ++post)
    if (isTroopsOpen(post).isOpen) open.push_back(post);
  return open;
}

// ---- the best teams

const TroopPowerProxy::BestTeams& TroopPowerProxy::best(Id adviser) {
  std::vector<int> open = getTroopsOpenPosList();  // a building may have grown
  if (best_ && best_->adviser == adviser && best_->open == open) return *best_;
  BestTeams& teams = best_.emplace(BestTeams{.adviser = adviser, .open = open});
  int cap = getPostCap(adviser);
  if (cap <= 0) return teams;

  const std::map<int, int>& soldiers = proxy<SoldierProxy>().getTotalSoldierList();
  TeamSlots heaviest =
      bestStacks(soldiers, cap, [this](int typeId) { return double(getOneSoldierWeightById(typeId)); });
  TeamSlots strongest = bestStacks(soldiers, cap, [this](int typeId) { return getOneSoldierFightById(typeId); });
  auto place = [](const TeamSlots& stacks, const std::vector<int>& posts) {
    TeamSlots team;
    for (size_t i = 0; i < std::min(stacks.size(), posts.size()); ++i) {
      team.push_back(stacks[i]);
      team.back().post = posts[i];
    }
    return team;
  };
  teams.load = place(heaviest, open);
  // The strongest soldiers stand behind the strongest hero.
  std::ranges::stable_sort(open, std::greater(), [this, adviser](int post) { return getPosFight(post, adviser); });
  teams.fight = place(strongest, open);
  return teams;
}
