#include "modules/gear/hero_trea_warehouse/hero_trea_warehouse_module.h"

#include "component/widget/ui_tab_control.h"
#include "game/proxy/gear/hero_treasure_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/text_words.h"
#include "modules/gear/hero_trea_warehouse/hero_trea_detail_panel.h"
#include "modules/gear/hero_trea_warehouse/hero_trea_pages.h"

class HeroTreaWarehousePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroTreaWarehousePanel";
  explicit HeroTreaWarehousePanel(const PanelPlace& place) : BasicPanel(place) {
    frame().setTitleImg("cangku");
    tabs.add<HeroTreaAllItemPanel>(TextWords::get(3803));
    tabs.add<HeroTreaFragmentPanel>(TextWords::get(3806));
    tabs.add<HeroTreaMaterialPanel>(TextWords::get(3816));
  }

 private:
  UITabControl tabs{*this};
};

HeroTreaWarehouseModule::HeroTreaWarehouseModule() {
  showActionType = ModuleShowType::Animation;
  panels<HeroTreaWarehousePanel, HeroTreaAllItemPanel, HeroTreaFragmentPanel, HeroTreaMaterialPanel,
         HeroTreaDetailPanel>();
  listen(AppEvent::PROXY_TREASURE_UPDATE_INFO, &HeroTreaAllItemPanel::treasureInfoChange);
  listen(AppEvent::PROXY_TREASURE_PIECE_UPDATE_INFO, &HeroTreaFragmentPanel::treasurePieceInfoChange);
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &HeroTreaMaterialPanel::onItemUpdate);
}
