#include "modules/world/map/map_sortie_panel.h"

#include "component/screen/basic_module.h"
#include "modules/world/map/map_panel.h"

MapSortiePanel::MapSortiePanel(const PanelPlace& place) : BasicPanel(place, "MapSortiePanel") {
  setTitleImg("budui");
  frame().setBgType(ModulePanelBgType::TEAM);
}

void MapSortiePanel::prepare(const SortieTarget& target) {
  sortie_.show(target);
  if (!isRunShowPanelAction()) showPanelAction();
}

void MapSortiePanel::showMap(bool on) { module().getPanel<MapPanel>().getMap().setVisible(on || !isVisible()); }
