#include "modules/gear/parts_warehouse/parts_warehouse_module.h"

#include "component/widget/ui_tab_control.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "modules/gear/parts_warehouse/pw_exchange_panel.h"
#include "modules/gear/parts_warehouse/pw_list_panel.h"

class PartsWarehousePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "PartsWarehousePanel";
  explicit PartsWarehousePanel(const PanelPlace& place) : BasicPanel(place) {
    frame().setTitleImg("partsWarehouse");
    tabs.add<PWPartsPanel>(TextWords::get(8201));
    tabs.add<PWPiecePanel>(TextWords::get(8202));
    tabs.add<PWMaterialPanel>(TextWords::get(8203));
    tabs.add<PWExchangePanel>(TextWords::get(8238));
  }

 private:
  UITabControl tabs{*this};
};

PartsWarehouseModule::PartsWarehouseModule() {
  panels<PartsWarehousePanel, PWPartsPanel, PWPiecePanel, PWMaterialPanel, PWExchangePanel>();
  listen(AppEvent::PARTS_UPDATE_INFO, &PWPartsPanel::onPartsUpdate);
  listen(AppEvent::PARTS_PIECE_CHANGE_INFO, &PWPiecePanel::onPieceUpdate);
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &PWMaterialPanel::onItemUpdate);
  listen(AppEvent::PARTS_SPAR_CHANGE_INFO, &PWExchangePanel::updateSparExchangeView);
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &PWExchangePanel::updateSparExchangeView);
}
