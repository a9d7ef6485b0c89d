#include "modules/city/production_module.h"

#include "game/game_ui.h"

ProductionModule::ProductionModule() {
  showActionType = ModuleShowType::LEFT;
  listen(AppEvent::PROXY_ITEM_DEAL, &ProductionModule::onItemDeal);
}

void ProductionModule::onItemDeal(const ItemDeal& deal) {
  if (isVisible()) GameUi::current().showSysMessage(deal.text());
}
