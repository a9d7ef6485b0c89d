// The team that the player prepares against rebels or bandits on the world map. The panel covers the map.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/army/ui_team_detail_panel.h"

class MapSortiePanel : public BasicPanel {
 protected:
  explicit MapSortiePanel(const PanelPlace& place);
  void prepare(const SortieTarget& target);
  UITeamDetailPanel sortie_{*this, find("sortie")};

 private:
  void panelActionCallback() override;  // the panel has slid in
  void onHideHandler() override;
};
