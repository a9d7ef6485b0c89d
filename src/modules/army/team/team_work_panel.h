// The player's teams that are away from home.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/army/march_row.h"

class TeamWorkPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TeamWorkPanel";
  explicit TeamWorkPanel(const PanelPlace& place) : BasicPanel(place) {
    listen(AppEvent::TASK_TEAM_INFO_UPDATE, &TeamWorkPanel::refresh);
  }
  void update() override;
  void refresh();

 private:
  void onShowHandler() override { refresh(); }
  void drawMarch(MarchRow& row, const TaskTeamInfo& team);
  void onTeam(int64_t id);

  ListView& list_ = find("workListView");
  bool isTeamAwaited_ = false;  // the first team is about to leave
};
