#include "modules/army/team/team_work_panel.h"

#include "game/game_ui.h"
#include "game/modules/army.h"

// Until the server has listed a team that was just sent off, the page doesn't say that no team is away.
void TeamWorkPanel::refresh() {
  auto own = proxy<MarchProxy>().getSelfTaskTeamInfo();
  isTeamAwaited_ = own.empty() && proxy<MarchProxy>().isRequesting();
  if (isTeamAwaited_) {
    list_.showWaiting();
  } else {
    fillRows(list_, std::move(own), &TeamWorkPanel::drawMarch);
  }
}

void TeamWorkPanel::drawMarch(MarchRow& row, const TaskTeamInfo& team) {
  row.draw(team);
  onTap(row.getPanelRoot(), &TeamWorkPanel::onTeam, team.id);
}

void TeamWorkPanel::update() {
  if (isTeamAwaited_) refresh();
  eachShown<MarchRow>(list_, [](MarchRow& row) { row.refresh(); });
}

void TeamWorkPanel::onTeam(int64_t id) {
  if (const TaskTeamInfo* team = proxy<MarchProxy>().find(id))
    GameUi::current().openModule(Modules::CheckTeamModule, *team);
}
