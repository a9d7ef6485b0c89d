#include "modules/army/team/team_work_panel.h"

#include "game/game_ui.h"
#include "game/modules/army.h"

// Until the server has listed a team that was just sent off, the page doesn't say that no team is away.
void TeamWorkPanel::refresh() {
  auto own = proxy<MarchProxy>().getSelfTaskTeamInfo();
  isAwaited_ = own.empty() && proxy<MarchProxy>().isRequesting();
  if (isAwaited_) {
    list_.showWaiting();
  } else {
    fillRows(list_, std::move(own), &TeamWorkPanel::drawMarch);
  }
}

void TeamWorkPanel::drawMarch(MarchRow& row, const TaskTeamInfo& team) {
  row.draw(team);
  onHarmlessTap(row.getPanelRoot(), &TeamWorkPanel::onLook, team.id);
}

void TeamWorkPanel::update() {
  if (isAwaited_) refresh();
  eachShown<MarchRow>(list_, [](MarchRow& row) { row.refresh(); });
}

void TeamWorkPanel::onLook(int64_t id) {
  if (const TaskTeamInfo* team = proxy<MarchProxy>().find(id))
    GameUi::current().openModule(Modules::CheckTeamModule, *team);
}
