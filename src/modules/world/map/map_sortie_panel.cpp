#include "modules/world/map/map_sortie_panel.h"

#include "component/screen/basic_module.h"
#include "modules/world/map/map_panel.h"

// Beneath this panel the map needn't be drawn.
void MapSortiePanel::panelActionCallback() { module().getPanel<MapPanel>().getMap().setVisible(!isVisible()); }
void MapSortiePanel::onHideHandler() { module().getPanel<MapPanel>().getMap().setVisible(true); }
