#include "game/proxy/army/team.h"

#include "framework/config_data_manager.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/army/troop_power_proxy.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/world/seasons_proxy.h"

const TeamSlot* adviserOf(const TeamSlots& slots) {
  auto found = std::ranges::find_if(slots, &TeamSlot::isAdviser);
  return found == slots.end() ? nullptr : &*found;
}

void Team::set(const TeamSlots& slots) {
  update(slots);
  calledUp_ = 0;
}

void Team::update(const TeamSlots& slots) {
  for (int post = 1; post <= POSTS; ++post) posts_[size_t(post) - 1] = {post};
  for (const TeamSlot& slot : slots)
    if (slot.isSoldiers() && slot.post >= 1 && slot.post <= POSTS) put(slot);

  const TeamSlot* adviser = adviserOf(slots);
  const Id adviserId = adviser && adviser->num > 0 ? adviser->adviserId : Id{};
  if (adviserId != adviser_) calledUp_ = 0;
  adviser_ = adviserId;

  if (withoutHeroes) cutToCap();  // the slots may come from a team with heroes, whose posts hold more
}

void Team::cutToCap() {
  for (TeamSlot slot : posts_) {
    slot.num = std::min(slot.num, cap());
    put(slot);
  }
}

void Team::put(const TeamSlot& slot) {
  posts_.at(size_t(slot.post) - 1) = slot.isFilled() ? slot : TeamSlot{slot.post};
}

void Team::swap(int post, int other) {
  std::swap(posts_.at(size_t(post) - 1), posts_.at(size_t(other) - 1));
  posts_[size_t(post) - 1].post = post;
  posts_[size_t(other) - 1].post = other;
}

bool Team::isEmpty() const { return std::ranges::none_of(posts_, &TeamSlot::isFilled); }

TeamSlots Team::slots() const {
  TeamSlots filled;
  std::ranges::copy_if(posts_, std::back_inserter(filled), &TeamSlot::isFilled);
  if (const AdviserInfo* adviser = proxy<ConsigliereProxy>().getInfoById(adviser_))
    filled.push_back({TeamSlot::ADVISER, adviser->typeId, 1, adviser->id, adviser->lv});
  return filled;
}

// An adviser who was dismissed in the meantime leads nobody.
Id Team::adviser() const { return proxy<ConsigliereProxy>().getInfoById(adviser_) ? adviser_ : Id{}; }

int Team::capUnder(Id adviser) const {
  int menOfHeroes = withoutHeroes ? proxy<HeroProxy>().getHerosCommand() : 0;
  return std::max(0, proxy<TroopPowerProxy>().getPostCap(adviser) - menOfHeroes);
}

void Team::changeAdviser(Id id) {
  const auto& advisers = proxy<ConsigliereProxy>();
  int capAlone = capUnder({});
  int menOfAdviser = advisers.getAdviserCommand(id);  // at each post; 0: nobody leads the team now
  std::map<int, int> freeSoldiers;                    // by kind
  for (const TeamSlot& slot : posts_)
    freeSoldiers[slot.typeid_] = proxy<SoldierProxy>().getSoldierCountById(slot.typeid_);

  for (TeamSlot& slot : posts_) {
    if (!slot.isFilled()) continue;
    const int cap = std::max(1, capAlone + menOfAdviser);
    int wanted = std::clamp(slot.num - calledUp_ + menOfAdviser, 1, cap);
    if (menOfAdviser == 0 && slot.num >= capAlone) wanted = capAlone;  // a full post stays full when the adviser goes

    int& free = freeSoldiers[slot.typeid_];
    int num = std::min(wanted, free);
    free -= num;
    put({slot.post, slot.typeid_, num});
  }

  calledUp_ = menOfAdviser;
  adviser_ = id;
}

void Team::fill(Best best) {
  Id adviser = proxy<ConsigliereProxy>().getMaxConsu();
  auto& power = proxy<TroopPowerProxy>();
  TeamSlots slots = best == Best::FIGHT ? power.getMaxFight(adviser) : power.getMaxWeight(adviser);
  slots.push_back({TeamSlot::ADVISER, 0, 1, adviser});  // the posts have room for these men only with the adviser
  set(slots);
}

Team::Sums Team::sums() const {
  const auto& power = proxy<TroopPowerProxy>();
  const auto& advisers = proxy<ConsigliereProxy>();
  std::vector<int> open = power.getTroopsOpenPosList();

  Sums all;
  all.maxMen = int64_t(cap()) * int64_t(open.size());
  all.firstAttack = advisers.getAdviserFirstnum(adviser_);  // without heroes, his alone counts
  if (!withoutHeroes)
    all.firstAttack += power.getTotalFirstnum() + proxy<RoleProxy>().getRoleAttrInt(SoldierDefine::POWER_initiative);

  for (const TeamSlot& slot : posts_) {
    // An open post counts even without soldiers, for its hero and his treasures.
    if (!slot.isFilled() && std::ranges::find(open, slot.post) == open.end()) continue;
    all.fight += power.getPosAllFight(slot, adviser_, !withoutHeroes);
    all.men += slot.num;
    all.load += power.getOneSoldierWeightById(slot.typeid_) * slot.num;
    if (slot.isFilled()) {
      int foodOfMan = ConfigDataManager::find(ConfigData::ArmKindsConfig, slot.typeid_).num("worldneed");
      all.food += int64_t(foodOfMan) * slot.num;
    }
  }

  all.fight = std::floor(all.fight);  // the player reads whole points
  all.food += all.food * proxy<SeasonsProxy>().getSeasonConfigData().num("marchFood", 0) / 100;
  return all;
}
