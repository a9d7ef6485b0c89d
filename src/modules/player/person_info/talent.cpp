#include "modules/player/person_info/talent.h"

#include <fmt/format.h>

#include "framework/config_data_manager.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/talent_proxy.h"

namespace {

int levelOf(int talentId) {
  const TalentInfo* learnt = proxy<TalentProxy>().getTalentInfoById(talentId);
  return learnt ? learnt->talentLv : 0;
}

// Whether no further talent of a class can be learnt.
bool isFull(int talentClass) {
  auto isLearnt = [](Row talent) { return levelOf(talent.num("ID")) > 0; };
  auto talents = ConfigDataManager::filter(ConfigData::WarBookTalent, {{"talentClass", talentClass}});
  return std::ranges::count_if(talents, isLearnt) >= TalentProxy::getUnlockNumByClass(talentClass);
}

}  // namespace

bool Talent::Need::isMet() const { return levelOf(id) >= level; }

bool Talent::hasBuilding() const {
  const Need& needed = building();
  return needed.id == 0 || proxy<BuildingProxy>().getBuildingMaxLvByType(needed.id).level >= needed.level;
}

Talent::Talent(Row talent)
    : row(talent),
      id(talent.num("ID")),
      level(levelOf(id)),
      highestLevel(talent.num("levelLimit")),
      isFormation(talent.num("talentActivate") == 1),
      next(TalentProxy::getWarBookUpgradeByIdLv(id, level + 1)) {
  bool hasNeededTalents = std::ranges::all_of(needs(), &Need::isMet) || std::ranges::any_of(others(), &Need::isMet);
  isOpen = hasNeededTalents && hasBuilding();
  isClassFull = level == 0 && isFull(talent.num("talentClass"));
  const TalentInfo* learnt = proxy<TalentProxy>().getTalentInfoById(id);
  isInUse = isFormation && learnt && learnt->talentState == TalentInfo::IN_USE;
}

std::string Talent::picture() const { return fmt::format("images/personInfoTalentIcon/{}.png", id); }
