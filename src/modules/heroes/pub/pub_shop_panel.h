// What wine points buy.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "component/widget/trade/shop_offer.h"
#include "framework/table.h"
#include "game/proxy/heroes/pub_proxy.h"
#include "game/proxy/player/role_proxy.h"

class PubShopPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "PubShopPanel";
  explicit PubShopPanel(const PanelPlace& place) : BasicPanel(place) {
    listen(AppEvent::PROXY_PUB_SHOP_UPDATE, &PubShopPanel::updatePubShopView);
    listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &PubShopPanel::updatePubShopView);
  }

 private:
  void onShowHandler() override;
  void drawGoods(ShopRow& row, const Row& goods, int index);
  static int exchangedToday(int id);
  std::optional<Offer> exchangeOffer(int id) const;
  void updatePubShopView();
  ListView& list_ = find("list");
};
