#include "modules/bag/bag_panel.h"

#include "game/text_words.h"
#include "modules/bag/bag_item_panel.h"

BagPanel::BagPanel(const PanelPlace& place) : BasicPanel(place) {
  frame().setTitleImg("beibao");
  for (const BagTab& tab : bagTabs) tabs.addTabPanel(tab.panelName, TextWords::get(tab.title));
}

void BagPanel::onItemUpdate() { module().getPanel(tabs.getCurPanelName())->show(); }
