#include "modules/army/team/team_work_panel.h"

#include "game/game_ui.h"
#include "game/modules.h"

void TeamWorkPanel::refresh() {
  auto own = proxy<MarchProxy>().getSelfTaskTeamInfo();
  emptyTxt.setVisible(own.empty());
  rows(list, std::move(own), &TeamWorkPanel::drawMarch);
}
void TeamWorkPanel::drawMarch(MarchRow& row, const TaskTeamInfo& team, int) {
  row.draw(team);
  onTap(row.getPanelRoot(), &TeamWorkPanel::onLook, team.id);
}
void TeamWorkPanel::update() {
  for (int i = 0; i < list.count(); ++i)
    if (Node* row = list.item(i)) row->as<MarchRow>().refresh();
}

void TeamWorkPanel::onLook(int64_t id) {
  if (const TaskTeamInfo* team = proxy<MarchProxy>().find(id))
    GameUi::current().openModule(Modules::CheckTeamModule, *team);
}
