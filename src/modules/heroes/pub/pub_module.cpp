#include "modules/heroes/pub/pub_module.h"

#include "game/proxy/heroes/pub_proxy.h"
#include "modules/heroes/pub/pub_panel.h"

PubModule::PubModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<PubPanel>();
  listen(AppEvent::PROXY_PUB_ALL_UPDATE, &PubModule::askAll);  // after a new day or login, all may have changed
}

void PubModule::askAll() {
  const auto& pubs = proxy<PubProxy>();
  for (Pub pub : {Pub::BANQUET, Pub::FEAST}) {
    pubs.askHistory(pub);
    pubs.askInfo(pub);
  }
  pubs.askShop();
}
