#include "modules/army/team/team_work_panel.h"

#include "component/widget/shown_rows.h"
#include "game/game_ui.h"
#include "game/modules/army.h"

void TeamWorkPanel::refresh() {
  auto own = proxy<MarchProxy>().getSelfTaskTeamInfo();
  rows(list, std::move(own), &TeamWorkPanel::drawMarch);
}
void TeamWorkPanel::drawMarch(MarchRow& row, const TaskTeamInfo& team) {
  row.draw(team);
  onTap(row.getPanelRoot(), &TeamWorkPanel::onLook, team.id);
}
void TeamWorkPanel::update() {
  eachShown<MarchRow>(list, [](MarchRow& row) { row.refresh(); });
}

void TeamWorkPanel::onLook(int64_t id) {
  if (const TaskTeamInfo* team = proxy<MarchProxy>().find(id))
    GameUi::current().openModule(Modules::CheckTeamModule, *team);
}
