// Spar for pieces, materials and boxes, within what each day allows.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "component/widget/trade/shop_offer.h"
#include "framework/table.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/player/role_proxy.h"

class PWExchangePanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "PWExchangePanel";
  explicit PWExchangePanel(const PanelPlace& place) : BasicPanel(place) {
    listen(AppEvent::PARTS_SPAR_CHANGE_INFO, &PWExchangePanel::updateSparExchangeView);
    listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &PWExchangePanel::updateSparExchangeView);
    listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &PWExchangePanel::updateSparExchangeView);
  }

 private:
  void onShowHandler() override { updateSparExchangeView(); }
  void drawGoods(ShopRow& row, const Row& goods);
  std::optional<Offer> exchangeOffer(int id) const;
  void updateSparExchangeView();

  ListView& list_ = find("list");
};
