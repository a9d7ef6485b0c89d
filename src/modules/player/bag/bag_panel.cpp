#include "modules/player/bag/bag_panel.h"

#include "game/text_words.h"
#include "game/words.h"
#include "modules/player/bag/bag_item_panel.h"

BagPanel::BagPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("beibao");
  tabs_.keepsTab = true;
  tabs_.add<BagAllItemPanel>(TextWords::get(499));  // 全部
  tabs_.add<BagResourcePanel>(TextWords::get(Words::resources));
  tabs_.add<BagGItemPanel>(TextWords::get(501));  // 增益
  tabs_.add<BagOItemPanel>(TextWords::get(502));  // 其他
}
