#include "modules/city/production_module.h"

#include "game/text_words.h"

ProductionModule::ProductionModule() {
  showActionType = ModuleShowType::LEFT;
  NetChannel::listen<90001>(this, &ProductionModule::onItemUseResp);
  NetChannel::listen<100007>(this, &ProductionModule::onItemBuyResp);
}

void ProductionModule::onItemUseResp(const ResultAnswer& answer) {
  if (answer.rs == 0 && isVisible()) GameUi::current().showSysMessage(TextWords::get(1011));
}
void ProductionModule::onItemBuyResp(const ResultAnswer& answer) {
  if (answer.rs == 0 && isVisible()) GameUi::current().showSysMessage(TextWords::get(1012));
}
