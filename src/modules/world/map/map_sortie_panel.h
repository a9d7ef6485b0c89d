// The team that the player prepares against rebels or bandits on the world map. The panel covers the map.
#pragma once
#include "component/widget/army/sortie_panel.h"

class MapSortiePanel : public SortiePanel {
 protected:
  using SortiePanel::SortiePanel;

 private:
  void panelActionCallback() override;  // the panel has slid in
  void onHideHandler() override;
};
