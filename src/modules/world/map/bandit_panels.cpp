#include "modules/world/map/bandit_panels.h"

#include "component/screen/basic_module.h"
#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/say.h"
#include "game/words.h"

static bool isStillThereOrSay(const BanditDungeonInfo& camp) {
  const BanditDungeonInfo* current = proxy<BanditDungeonProxy>().getBanditDungeon(camp.x, camp.y);
  // When a camp is beaten, another can follow on the same tile.
  if (current && current->id == camp.id && current->eventId == camp.eventId) return true;
  say(352);  // 流寇已经离去
  return false;
}

BanditCityInfoPanel::BanditCityInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  info_.onGo = handler(this, &BanditCityInfoPanel::onGo);
  listen(AppEvent::PROXY_BANDIT_DUNGEON_UPDATE, &BanditCityInfoPanel::closeIfCampGone);
}

void BanditCityInfoPanel::setSubject(const BanditDungeonInfo& camp) {
  camp_ = camp;
  Row event = ConfigDataManager::find(ConfigData::PanditMonsterConfig, camp.eventId);
  setTitle(TextWords::get(Words::levelAndName, event.num("lv"), event.text("name")));

  // A camp is beaten only once, so the reward for the first victory is certain.
  auto prizes = UICityInfoPanel::prizesOf(event.cells<int>("firstreward"), UICityInfoPanel::Chance::CERTAIN);
  std::ranges::copy(UICityInfoPanel::prizesOf(event.cells<RewardItem>("rewardshow")), std::back_inserter(prizes));
  info_.updateData({.monsterGroup = event.num("monstergroup"), .star = 0, .rewards = prizes});
}

void BanditCityInfoPanel::closeIfCampGone() {
  if (!isStillThereOrSay(camp_)) hide();
}

void BanditCityInfoPanel::onGo() {
  hideAtOnce();
  module().show<BanditPanel>(camp_);
}

BanditPanel::BanditPanel(const PanelPlace& place) : MapSortiePanel(place) {
  sortie_.onFight = handler(this, &BanditPanel::onFight);
  listen(AppEvent::PROXY_BANDIT_DUNGEON_BATTLE, &BanditPanel::onApproved);
  listen(AppEvent::PROXY_BANDIT_DUNGEON_UPDATE, &BanditPanel::closeIfCampGone);
}

void BanditPanel::setSubject(const BanditDungeonInfo& camp) {
  camp_ = camp;
  Row event = ConfigDataManager::find(ConfigData::PanditMonsterConfig, camp.eventId);
  prepare({.battleType = BattleType::kill, .id = camp.id, .monsterGroup = event.num("monstergroup")});
}

void BanditPanel::closeIfCampGone() {
  if (!isStillThereOrSay(camp_)) hide();
}

// The panel goes when the server has approved the fight.
void BanditPanel::onFight(const TeamSlots& team) {
  proxy<BanditDungeonProxy>().attack(camp_.id, team, sortie_.getSaveTrafficState() != 0);
}
