#include "game/proxy/army/army_worth.h"

#include <cmath>

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/building_config.h"
#include "game/proxy/army/team.h"
#include "game/proxy/gear/consigliere_proxy.h"

namespace {

using Power = SoldierDefine;

constexpr double kFullRate = 10000;     // 100 %: the tables have rates in 1/10000
constexpr double kArcherFactor = 4.08;  // also applied to the attack of heroes, treasures and advisers, for every arm

struct Arm {
  double attackFactor = 1;
  int hpRate = 0, atkRate = 0;  // the role's attributes that strengthen this arm; 0: there is none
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
      return {kArcherFactor, Power::POWER_archerHpMax, Power::POWER_archerHpatk};
    default:
      return {};
  }
}

// The role's bonuses for the men of an arm, in 1/10000: the general one and the arm's own.
double hpRate(const ArmyWorth::RoleAttr& role, int arm) {
  int rateOfArm = armOf(arm).hpRate;
  return role(Power::POWER_hpMaxRate) + (rateOfArm ? role(rateOfArm) : 0);
}
double atkRate(const ArmyWorth::RoleAttr& role, int arm) {
  int rateOfArm = armOf(arm).atkRate;
  return role(Power::POWER_atkRate) + (rateOfArm ? role(rateOfArm) : 0);
}

void add(SoldierPowerList& list, const ArmyWorth::Bonus& bonus) {
  for (auto [id, value] : bonus)
    if (id > 0 && size_t(id) < list.size()) list[size_t(id)] += value;
}

struct Extra {
  double hp = 0, atk = 0;
};

// What formations add to a soldier of this arm and gradation.
Extra formationExtra(const std::map<int, int>& formations, int arm, int gradation) {
  Extra extra;
  for (auto [formation, level] : formations) {
    Row row = ConfigDataManager::find(ConfigData::FormationLvConfig, {{"FormationID", formation}, {"lv", level}});
    const bool isForArm = row && row.num("ArmKinds") == arm;
    if (!isForArm || std::ranges::count(row.cells<int>("ArmGrada"), gradation) == 0) continue;
    for (auto [id, value] : row.cells<AttrCell>("property")) {
      if (id == Power::POWER_extraHp) extra.hp += double(value);
      if (id == Power::POWER_extraAtk) extra.atk += double(value);
    }
  }
  return extra;
}

// A rule of a talent: whom it reaches, and what it adds.
struct TalentRule {
  enum Reach { KIND = 1, ARM, TIER, TIER_AND_ABOVE, KIND_AND_ABOVE = 6 };
  int reach = 0, target = 0;  // target: the kind, the arm or the tier that `reach` speaks of
  int attribute = 0, value = 0;
  FIELDS(reach, target, attribute, value)
};

bool reaches(const TalentRule& rule, Row soldier) {
  int arm = soldier.num("type");
  int tier = soldier.num("gradation");
  switch (rule.reach) {
    case TalentRule::KIND:
      return soldier.num("ID") == rule.target;
    case TalentRule::ARM:
      return arm == rule.target;
    case TalentRule::TIER:
      return tier == rule.target;
    case TalentRule::TIER_AND_ABOVE:
      return tier >= rule.target;
    case TalentRule::KIND_AND_ABOVE: {  // within the kind's arm
      Row lowest = ConfigDataManager::find(ConfigData::ArmKindsConfig, rule.target);
      return lowest && arm == lowest.num("type") && tier >= lowest.num("gradation");
    }
  }
  return false;
}

void addRules(ArmyWorth::Bonus& sums, const std::vector<TalentRule>& rules, Row soldier) {
  for (const TalentRule& rule : rules)
    if (reaches(rule, soldier)) sums[rule.attribute] += rule.value;
}

enum AttrIndex { HP, HIT, CRI, ATK, DODGE, DEF };  // places in HeroProxy::Attrs, in the order of hero_worth.cpp

}  // namespace

namespace ArmyWorth {

double attackFactor(int arm) { return armOf(arm).attackFactor; }

Bonus talentBonus(const std::vector<TalentInfo>& talents, Row kind) {
  Bonus sums;
  for (const TalentInfo& talent : talents) {
    Row row = TalentProxy::getWarBookUpgradeByIdLv(talent.talentId, talent.talentLv);
    addRules(sums, row.cells<TalentRule>("armProperty"), kind);
  }
  return sums;
}

Bonus chancesOf(const HeroInfo& hero) {
  if (hero.heroId <= 0) return {};
  HeroProxy::Attrs attrs = HeroProxy::getAttrsPerMan(hero);
  return {{Power::POWER_hitRate, attrs[HIT].base},
          {Power::POWER_dodgeRate, attrs[DODGE].base},
          {Power::POWER_critRate, attrs[CRI].base},
          {Power::POWER_defRate, attrs[DEF].base}};
}

Bonus giftBonus(const HeroInfo& hero, Row kind, bool isInFront) {
  Bonus sums;
  for (int gift : HeroProxy::getHeroConfigInfo(hero.heroId).cells<int>("talent")) {
    Row row = ConfigDataManager::find(ConfigData::HeroGiftConfig, gift);
    if (!row.has("effect")) continue;
    const bool reachesPost = isInFront || row.num("frontOnly", 0) == 0;
    if (reachesPost) addRules(sums, row.cells<TalentRule>("effect"), kind);
  }
  return sums;
}

SoldierPowerList powersOf(Row kind, const RoleAttr& role, std::span<const Bonus> bonuses,
                          const std::map<int, int>& formations) {
  SoldierPowerList list{};
  if (!kind) return list;

  int arm = kind.num("type");
  for (int id = 1; id <= Power::TOTAL_FIGHT_POWER; ++id) list[size_t(id)] = role(id);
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
             // The list has the role's general rates already. So they count twice, as the server has it.
             {Power::POWER_hpMaxRate, hpRate(role, arm)},
             {Power::POWER_atkRate, atkRate(role, arm)}});
  for (const Bonus& bonus : bonuses) add(list, bonus);

  Extra extra = formationExtra(formations, arm, kind.num("gradation"));
  const double hpFactor = 1 + list[Power::POWER_hpMaxRate] / kFullRate;
  const double atkFactor = 1 + list[Power::POWER_atkRate] / kFullRate;
  const double loadFactor = 1 + list[Power::POWER_loadRate] / kFullRate;
  double hp = std::floor(list[Power::POWER_hp] * hpFactor + extra.hp);
  double atk = std::floor(list[Power::POWER_atk] * atkFactor + extra.atk);
  list[Power::POWER_hpMax] = list[Power::POWER_hp] = hp + list[Power::POWER_extraHp];
  list[Power::POWER_atk] = atk + list[Power::POWER_extraAtk];
  list[Power::POWER_load] = std::floor(list[Power::POWER_load] * loadFactor);
  return list;
}

// How much each attribute counts, here and below, is a rule of the game.
double fightOf(const SoldierPowerList& powers, int arm) {
  const double armour = (powers[Power::POWER_wreck] + powers[Power::POWER_defend]) / 10;  // breaking and wearing it
  const double criticals = (powers[Power::POWER_critdam] + powers[Power::POWER_tenacity]) * 10;
  const double damage = powers[Power::POWER_damHurt] + powers[Power::POWER_damArmor] + powers[Power::POWER_atk];
  const double attack = damage * 0.5 * armOf(arm).attackFactor;
  const double chances = powers[Power::POWER_hitRate] + powers[Power::POWER_dodgeRate] + powers[Power::POWER_critRate] +
                         powers[Power::POWER_defRate];
  const double life = powers[Power::POWER_hp] * 0.1;
  return armour + criticals + attack + chances / 100 + life;
}

double heroFightPerMan(const HeroInfo& hero) {
  if (hero.heroId <= 0) return 0;
  HeroProxy::Attrs attrs = HeroProxy::getAttrsPerMan(hero);  // in hundredths
  double fight = (attrs[HIT].base + attrs[DODGE].base + attrs[DEF].base + attrs[CRI].base) / 100;
  fight += std::floor(attrs[HP].base / 100) * 0.1 + std::floor(attrs[ATK].base / 100) * 0.5 * kArcherFactor;

  for (const StrategicsInfo& art : hero.strategicsInfo) {
    Row row = ConfigDataManager::find(ConfigData::StrategicsLvConfig,
                                      {{"StrategicsID", art.strategicsId}, {"lv", art.strategicsLv}});
    fight += row.num("fightValue");
  }
  return fight;
}

double treasureFightPerMan(const std::map<int, int64_t>& treasureAttrs) {
  auto sum = [&treasureAttrs](std::initializer_list<int> attributes) {
    double all = 0;
    for (int id : attributes) all += double(lookUpOrEmpty(treasureAttrs, id));
    return all;
  };
  const double life = sum({Power::POWER_hpMax, Power::POWER_hp}) * 0.1;
  const double attack = sum({Power::POWER_atk}) * 0.5 * kArcherFactor;
  const double chancesAndCriticals = sum({Power::POWER_hitRate, Power::POWER_dodgeRate, Power::POWER_critRate,
                                          Power::POWER_defRate, Power::POWER_critdam, Power::POWER_tenacity});
  const double rates = sum({Power::POWER_hpMaxRate, Power::POWER_atkRate}) * 800 / kFullRate;
  return life + attack + chancesAndCriticals / 100 + rates;
}

double adviserFightPerMan(int adviserType, int stars) {
  static const std::map<int, double> weights{
      {Power::POWER_hpMax, 0.1},      {Power::POWER_atk, 0.5 * kArcherFactor},
      {Power::POWER_hitRate, 0.01},   {Power::POWER_dodgeRate, 0.01},
      {Power::POWER_critRate, 0.01},  {Power::POWER_defRate, 0.01},
      {Power::POWER_hpMaxRate, 0.08}, {Power::POWER_atkRate, 0.08},
      {Power::POWER_critdam, 0.01},   {Power::POWER_tenacity, 0.01},
  };
  double sum = 0;
  Row adviser = ConsigliereProxy::getLvDataOrBase(adviserType, stars);
  for (const auto& [attribute, value] : adviser.cells<AttrCell>("property")) {
    const double* weight = lookUp(weights, attribute);
    sum += double(value) * (weight ? *weight : 1);
  }
  return sum;
}

// Of each kind, six full stacks are enough to choose from: a team has no room for more.
TeamSlots bestStacks(const std::map<int, int>& soldiers, int cap, const std::function<double(int typeId)>& worth) {
  constexpr int noPostYet = 0;
  std::vector<std::pair<double, TeamSlot>> stacks;
  for (auto [typeId, num] : soldiers) {
    double worthOfSoldier = worth(typeId);
    auto addStack = [&, worthOfSoldier](int men) {
      if (men > 0) stacks.push_back({worthOfSoldier * men, {noPostYet, typeId, men}});
    };
    for (int i = 0; i < std::min(num / cap, Team::POSTS); ++i) addStack(cap);
    addStack(num % cap);
  }

  std::ranges::stable_sort(stacks, std::greater(), [](const auto& stack) { return stack.first; });
  TeamSlots best;
  for (size_t i = 0; i < std::min<size_t>(stacks.size(), Team::POSTS); ++i) best.push_back(stacks[i].second);
  return best;
}

}  // namespace ArmyWorth
