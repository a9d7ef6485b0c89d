#include "modules/army/check_team/check_team_module.h"

#include "component/widget/army/march_row.h"
#include "component/widget/army/team_facts.h"
#include "game/battle_type.h"
#include "game/module_jump_manager.h"
#include "game/modules/army.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/world/world_proxy.h"

namespace {

// The fight that a team is on its way to, or comes from.
FightLoss lossOf(const TaskTeamInfo& team) {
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
  onHarmlessTap(find("jumpBtn"), &CheckTeamPanel::onJump);
  onTap(find("returnBtn"), &CheckTeamPanel::onReturn);
  listen(AppEvent::TASK_TEAM_INFO_UPDATE, &CheckTeamPanel::redrawOrClose);
}

void CheckTeamPanel::showTeam(const TaskTeamInfo& team) {
  team_ = team;
  board_.look(team.fightInfos, team.isOwn() ? TeamBoard::Heroes::OWN : TeamBoard::Heroes::OTHERS);
  refresh();
}

// A team turns home by itself, and this screen closes once it is there.
void CheckTeamPanel::redrawOrClose() {
  const TaskTeamInfo* now = proxy<MarchProxy>().find(team_.id);
  if (!now) return module().hideSelf();
  if (now->fightInfos != team_.fightInfos) return showTeam(*now);
  team_ = *now;
  refresh();
}

void CheckTeamPanel::refresh() {
  Node& jump = find("jumpBtn");
  Node& back = find("returnBtn");
  jump.setVisible(place().has_value());
  back.setVisible(team_.type == March::GATHER || team_.type == March::HELP_OTHER);

  constexpr float middle = 320, aside = 115;
  jump.setX(back.isVisible() ? middle - aside : middle);
  back.setX(jump.isVisible() ? middle + aside : middle);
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
  facts.loss = lossOf(team_);
  facts.write(find("facts"));
}

// A guest's team stands in the player's own city. To a team in the imperial war the game doesn't lead, either.
std::optional<WorldTile> CheckTeamPanel::place() const {
  if (team_.type == March::HELP_ME || team_.type == March::IMPERIAL_FIGHT) return {};
  return team_.place();
}

void CheckTeamPanel::onJump() {
  MsgCenter::sendNotification(AppEvent::PROXY_QUEPANEL_HIDE);  // the list of marches would cover the place
  ModuleJumpManager::showTile(*place());
}

void CheckTeamPanel::onReturn() { MarchRow::callHome(team_, handler(&module(), &BasicModule::hideSelf)); }
