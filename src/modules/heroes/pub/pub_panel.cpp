#include "modules/heroes/pub/pub_panel.h"

#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/heroes/pub/pub_draw_panel.h"
#include "modules/heroes/pub/pub_shop_panel.h"

PubPanel::PubPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("pub");
  tabs_.add<PubNorPanel>(TextWords::get(366007));  // 寻访
  tabs_.add<PubSpePanel>(TextWords::get(366008));  // 盛宴
  tabs_.add<PubShopPanel>(TextWords::get(Words::exchange));
  tabs_.condition = handler(this, &PubPanel::isUnlockedOrSay);
  tabs_.strip().onSelected = handler(this, &PubPanel::onTab);

  listen(AppEvent::PROXY_PUB_ALL_UPDATE, &PubPanel::updateTabItemCount);
  listen(AppEvent::PROXY_PUB_INFO_UPDATE, &PubPanel::updateTabItemCount);
  listen(AppEvent::PROXY_ITEM_COIN_COUNT_UPDATE, &PubPanel::updateTabItemCount);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &PubPanel::updateTabItemCount);  // a new level may open the feast
}

void PubPanel::updateTabItemCount() {
  const auto& pubs = proxy<PubProxy>();
  tabs_.setBadge<PubNorPanel>(pubs.getPubFreeData(Pub::BANQUET) + PubProxy::getTokenCount(Pub::BANQUET));
  // PubDrawConfig has no free draws for the feast.
  tabs_.setBadge<PubSpePanel>(proxy<RoleProxy>().isOpen(FunctionId::FEAST) ? PubProxy::getTokenCount(Pub::FEAST) : 0);
}

bool PubPanel::isUnlockedOrSay(std::string_view panel) {
  return panel != PubSpePanel::NAME || PubProxy::isFeastOpenOrSay();
}

void PubPanel::onTab() {
  frame().setBgType(tabs_.getCurPanelName() == PubShopPanel::NAME ? ModulePanelBgType::NONE
                                                                  : ModulePanelBgType::PUBNOR);
}
