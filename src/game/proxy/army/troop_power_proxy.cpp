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
  bestTeams_.reset();
}

// ---- one soldier

SoldierPowerList TroopPowerProxy::getPowerListValue(int typeId, bool isHeld) const {
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId);
  int arm = kind.num("type");

  std::vector<ArmyWorth::Bonus> bonuses{proxy<PartsProxy>().getSoldierTypePowerMap(arm)};
  if (isHeld) bonuses.push_back(proxy<TalentProxy>().getSoldierPowerMap(typeId));
  if (proxy<BuildingProxy>().isBuildingOpen(MilitaryProxy::building))
    bonuses.push_back(proxy<MilitaryProxy>().getCurAttriTable(arm));

  return ArmyWorth::powersOf(kind, roleAttr, bonuses,
                             isHeld ? proxy<HeroProxy>().getAllFormation() : std::map<int, int>{});
}

const TroopPowerProxy::Unit& TroopPowerProxy::getFightAndWeightByItem(int typeId) const {
  auto [entry, isNew] = units_.try_emplace(typeId);
  Unit& unit = entry->second;
  if (isNew) {
    SoldierPowerList powers = getPowerListValue(typeId);
    int arm = ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId).num("type");
    unit = {ArmyWorth::fightOf(powers, arm), toWhole<int64_t>(powers[SoldierDefine::POWER_load])};
  }
  return unit;
}

// ---- one post

int TroopPowerProxy::getPostCap(Id adviser) const {
  return proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_command) +
         proxy<ConsigliereProxy>().getAdviserCommand(adviser);
}

double TroopPowerProxy::getPosFight(int post, Id adviser) const { return getPosAllFight({post}, adviser); }

double TroopPowerProxy::getPosAllFight(const TeamSlot& slot, Id adviser, bool withHero) const {
  double ofHero = withHero ? proxy<HeroProxy>().getHeroFight(slot.post, adviser) : 0;
  double ofSoldiers = getOneSoldierFightById(slot.typeid_) * slot.num;
  double ofTreasures = proxy<HeroTreasureProxy>().getPosTreasureFight(slot.post, adviser);
  double ofAdviser = proxy<ConsigliereProxy>().getAdviserFight(adviser);
  return (ofHero + ofSoldiers + ofTreasures + ofAdviser) * ArmyWorth::postFactor;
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
  const int buildingType = need[0];
  const int level = need[1];
  if (proxy<BuildingProxy>().getBuildingMaxLvByType(buildingType).level >= level) return {true};
  return {false, BuildingConfig::name(buildingType) + std::to_string(level)};
}

std::vector<int> TroopPowerProxy::getTroopsOpenPosList() const {
  std::vector<int> open;
  for (int post = 1; post <= Team::POSTS; ++post)
    if (isTroopsOpen(post).isOpen) open.push_back(post);
  return open;
}

// ---- the best teams

const TroopPowerProxy::BestTeams& TroopPowerProxy::findBestTeams(Id adviser) {
  std::vector<int> openPosts = getTroopsOpenPosList();  // a building may have grown and opened a post
  if (bestTeams_ && bestTeams_->adviser == adviser && bestTeams_->openPosts == openPosts) return *bestTeams_;
  BestTeams& teams = bestTeams_.emplace(BestTeams{.adviser = adviser, .openPosts = openPosts});
  int cap = getPostCap(adviser);
  if (cap <= 0) return teams;

  const std::map<int, int>& soldiers = proxy<SoldierProxy>().getTotalSoldierList();
  auto weightOf = [this](int typeId) { return double(getOneSoldierWeightById(typeId)); };
  auto fightOf = [this](int typeId) { return getOneSoldierFightById(typeId); };
  TeamSlots heaviest = ArmyWorth::bestStacks(soldiers, cap, weightOf);
  TeamSlots strongest = ArmyWorth::bestStacks(soldiers, cap, fightOf);

  auto placeAt = [](const std::vector<int>& posts, const TeamSlots& stacks) {
    TeamSlots team;
    for (size_t i = 0; i < std::min(stacks.size(), posts.size()); ++i) {
      team.push_back(stacks[i]);
      team.back().post = posts[i];
    }
    return team;
  };
  teams.heaviest = placeAt(openPosts, heaviest);

  // The strongest soldiers stand behind the strongest hero.
  std::vector<int> strongestPosts = std::move(openPosts);
  std::ranges::stable_sort(strongestPosts, std::greater(),
                           [this, adviser](int post) { return getPosFight(post, adviser); });
  teams.strongest = placeAt(strongestPosts, strongest);
  return teams;
}
