#include "modules/army/team/team_module.h"

#include "game/modules/army.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/words.h"
#include "modules/army/team/team_repare_panel.h"
#include "modules/army/team/team_set_panel.h"
#include "modules/army/team/team_squire_panel.h"
#include "modules/army/team/team_work_panel.h"

TeamModule::TeamModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<TeamPanel, TeamSquirePanel>();
  listen(AppEvent::MARCH_TIME_UPDATE, &TeamModule::onMarchTime);
  listen(AppEvent::MARCH_ATTACKS, &TeamModule::onAttacking);
  listen(AppEvent::PROXY_DEFTEAM_UPDATE, &TeamModule::onSoldiersChanged);
}

void TeamModule::onOpenModule(const ExtraMsg& extraMsg) {
  const TeamOpen* given = extraMsg.get(Modules::TeamModule);
  const TeamOpen target = given ? *given : TeamOpen{};
  getPanel<TeamSetPanel>().prepare(target);
  // The server knows march times only to cities, resource points and towns.
  if (target.isOnMap() && target.target != TeamOpen::Target::EMPEROR_CITY)
    proxy<MarchProxy>().askMarchTime(target.tile);
}

// The team's panel hears of these events while another tab is shown, too.
void TeamModule::onMarchTime(const MarchTime& answer) { getPanel<TeamSetPanel>().onMarchTime(answer); }
void TeamModule::onSoldiersChanged() { getPanel<TeamSetPanel>().onSoldiersChanged(); }

// Called once the server has sent the team off. A team that it refuses stays as it was prepared.
void TeamModule::onAttacking() {
  if (!getMainPanel()->isOwnAnswer()) return;
  getPanel<TeamSetPanel>().onMarched();
  getPanel<TeamPanel>().selectTab(TeamWorkPanel::NAME);
}

TeamPanel::TeamPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("budui");
  tabs_.add<TeamSetPanel>(TextWords::get(700));  // 布阵
  tabs_.add<TeamWorkPanel>(TextWords::get(Words::march));
  tabs_.add<TeamReparePanel>(TextWords::get(702));  // 治疗
  tabs_.condition = handler(this, &TeamPanel::onTabOpening);
  listen(AppEvent::TASK_TEAM_INFO_UPDATE, &TeamPanel::refreshBadges);
  listen(AppEvent::BAD_SOLDIER_LIST_UPDATE, &TeamPanel::refreshBadges);
}

bool TeamPanel::onTabOpening(std::string_view panel) {
  frame().setBgType(panel == TeamSetPanel::NAME ? ModulePanelBgType::TEAM : ModulePanelBgType::NONE);
  return true;  // no tab is refused
}

void TeamPanel::refreshBadges() {
  tabs_.setBadge<TeamWorkPanel>(proxy<MarchProxy>().getMarchCount());
  tabs_.setBadge<TeamReparePanel>(int(proxy<SoldierProxy>().getBadSoldiersList().size()));
}
