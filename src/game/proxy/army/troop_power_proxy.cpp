#include "game/proxy/army/troop_power_proxy.h"

#include "framework/config_data_manager.h"
#include "game/proxy/army/army_worth.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/army/team.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/city/military_proxy.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/talent_proxy.h"
#include "platform/core/whole.h"

namespace {

double roleAttr(int id) { return double(proxy<RoleProxy>().getRoleAttrValue(id)); }

}  // namespace

void TroopPowerProxy::initSyncData(const Message&) { soldierMaxFightChange(); }
void TroopPowerProxy::resetAttr() { soldierMaxFightChange(); }

void TroopPowerProxy::soldierMaxFightChange() {
  units_.clear();
  best_.reset();
}

// ---- one soldier

SoldierPowerList TroopPowerProxy::getPowerListValue(int typeId, bool isHeld) const {
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId);
  int arm = kind.num("type");

  std::vector<ArmyWorth::Bonus> bonuses{proxy<PartsProxy>().getSoldierTypePowerMap(arm)};
  if (isHeld) bonuses.push_back(proxy<TalentProxy>().getSoldierPowerMap(typeId));
  if (proxy<BuildingProxy>().isBuildingOpen(MilitaryProxy::building.buildingType, MilitaryProxy::building.index))
    bonuses.push_back(proxy<MilitaryProxy>().getCurAttriTable(arm));

  return ArmyWorth::powersOf(kind, roleAttr, bonuses,
                             isHeld ? proxy<HeroProxy>().getAllFormation() : std::map<int, int>{});
}

const TroopPowerProxy::Unit& TroopPowerProxy::getFightAndWeightByItem(int typeId) const {
  auto [unit, isNew] = units_.try_emplace(typeId);
  if (isNew) {
    SoldierPowerList of = getPowerListValue(typeId);
    unit->second = {ArmyWorth::fightOf(of, ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId).num("type")),
                    toWhole<int64_t>(of[SoldierDefine::POWER_load])};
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
         ArmyWorth::postFactor;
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
  const auto& need = row.cells<int>("buildLv");  // a building's type, and its level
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
  std::vector<int> open = getTroopsOpenPosList();  // a building may have grown and opened a post
  if (best_ && best_->adviser == adviser && best_->open == open) return *best_;
  BestTeams& teams = best_.emplace(BestTeams{.adviser = adviser, .open = open});
  int cap = getPostCap(adviser);
  if (cap <= 0) return teams;

  const std::map<int, int>& soldiers = proxy<SoldierProxy>().getTotalSoldierList();
  TeamSlots heaviest =
      ArmyWorth::bestStacks(soldiers, cap, [this](int typeId) { return double(getOneSoldierWeightById(typeId)); });
  TeamSlots strongest =
      ArmyWorth::bestStacks(soldiers, cap, [this](int typeId) { return getOneSoldierFightById(typeId); });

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
