// What there is of ordnance besides the worn parts: parts, pieces and materials, and the exchange of spar for more.
#pragma once
#include "component/screen/screen_of.h"
#include "component/widget/ui_tab_control.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/gear/parts_warehouse/pw_exchange_panel.h"
#include "modules/gear/parts_warehouse/pw_list_panel.h"

class PartsWarehousePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "PartsWarehousePanel";
  explicit PartsWarehousePanel(const PanelPlace& place) : BasicPanel(place) {
    setTitleImg("partsWarehouse");
    tabs_.add<PWPartsPanel>(TextWords::get(8201));     // 军械
    tabs_.add<PWPiecePanel>(TextWords::get(8202));     // 碎片
    tabs_.add<PWMaterialPanel>(TextWords::get(8203));  // 材料
    tabs_.add<PWExchangePanel>(TextWords::get(Words::exchange));
  }

 private:
  UITabControl tabs_{*this};
};

using PartsWarehouseModule = ScreenOf<ModuleShowType::NONE, PartsWarehousePanel>;
