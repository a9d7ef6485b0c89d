#include "modules/army/check_team/check_team_module.h"

#include "component/widget/army/march_row.h"
#include "component/widget/army/team_facts.h"
#include "game/battle_type.h"
#include "game/module_jump_manager.h"
#include "game/modules/army.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/world/world_proxy.h"

namespace {

// What the fight can cost that the team marches to or comes from.
FightLoss possibleLoss(const TaskTeamInfo& team) {
  switch (team.targetType) {
    case MarchTarget::PLAYER:
      return FightLoss::of(BattleType::world_def);
    case MarchTarget::RESOURCE:
      return FightLoss::of(BattleType::world, WorldProxy::getSubBattleType(team.level));
    case MarchTarget::REBELS:
      return FightLoss::of(BattleType::rebels);
    case MarchTarget::TOWN_PVP:
      return FightLoss::of(BattleType::town);
    case MarchTarget::TOWN_PVE:
      return FightLoss::of(BattleType::free_town);
    default:
      return FightLoss::of(BattleType::world);
  }
}

}  // namespace

CheckTeamModule::CheckTeamModule() {
  addPanels<CheckTeamPanel>();
  needsPayload(Modules::CheckTeamModule);
}

void CheckTeamModule::onOpenModule(const ExtraMsg& extraMsg) {
  getPanel<CheckTeamPanel>().showTeam(*extraMsg.get(Modules::CheckTeamModule));
}

CheckTeamPanel::CheckTeamPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("teamInfo");
  frame().setBgType(ModulePanelBgType::TEAM);
  onTap(find("jumpBtn"), &CheckTeamPanel::onJump);
  onGuardedTap(find("returnBtn"), &CheckTeamPanel::onReturn);
  listen(AppEvent::TASK_TEAM_INFO_UPDATE, &CheckTeamPanel::redrawOrClose);
}

void CheckTeamPanel::showTeam(const TaskTeamInfo& team) {
  team_ = team;
  board_.showFixed(team.fightInfos, team.isOwn() ? TeamBoard::Heroes::OWN : TeamBoard::Heroes::OTHERS);
  refresh();
}

// A team that has done its work marches home by itself. Once it is there, this screen closes.
void CheckTeamPanel::redrawOrClose() {
  const TaskTeamInfo* current = proxy<MarchProxy>().find(team_.id);
  if (!current) return module().hideSelf();
  if (current->fightInfos != team_.fightInfos) return showTeam(*current);
  team_ = *current;
  refresh();
}

void CheckTeamPanel::refresh() {
  Node& jumpBtn = find("jumpBtn");
  Node& returnBtn = find("returnBtn");
  jumpBtn.setVisible(tileToShow().has_value());
  returnBtn.setVisible(team_.type == March::GATHER || team_.type == March::HELP_OTHER);

  constexpr float middle = 320, aside = 115;
  jumpBtn.setX(returnBtn.isVisible() ? middle - aside : middle);
  returnBtn.setX(jumpBtn.isVisible() ? middle + aside : middle);
  showFacts();
}

void CheckTeamPanel::showFacts() {
  TeamFacts facts{.fight = team_.capacity,
                  .men = team_.soldierNum,
                  .maxMen = team_.maxSoldierNum,
                  .firstAttack = team_.initiative,
                  .target = team_.name,
                  .load = team_.load};
  if (team_.type == March::ATTACK || team_.type == March::RETURN || team_.type == March::GATHER) {
    facts.time = proxy<MarchProxy>().getMarchRemainTime(team_.id);
    facts.state = MarchRow::stateOf(team_);
  }
  facts.loss = possibleLoss(team_);
  facts.write(find("facts"));
}

// No button leads to a guest's team, which stands in the player's own city, nor to one in the imperial war.
std::optional<WorldTile> CheckTeamPanel::tileToShow() const {
  if (team_.type == March::HELP_ME || team_.type == March::IMPERIAL_FIGHT) return {};
  return team_.place();
}

void CheckTeamPanel::onJump() {
  MsgCenter::sendNotification(AppEvent::PROXY_QUEPANEL_HIDE);  // the list of marches would cover the place
  ModuleJumpManager::showTile(*tileToShow());
}

void CheckTeamPanel::onReturn() { MarchRow::callHome(team_, handler(&module(), &BasicModule::hideSelf)); }
