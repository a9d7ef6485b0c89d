#include "modules/player/bag/bag_panel.h"

#include "game/text_words.h"
#include "game/words.h"
#include "modules/player/bag/bag_item_panel.h"

BagPanel::BagPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("beibao");
  tabs.keepsTab = true;
  tabs.add<BagAllItemPanel>(TextWords::get(499));
  tabs.add<BagResourcePanel>(TextWords::get(Words::resources));
  tabs.add<BagGItemPanel>(TextWords::get(501));
  tabs.add<BagOItemPanel>(TextWords::get(502));
}
