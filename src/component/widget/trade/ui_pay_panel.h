// Lets the player pay gold for items that he lacks.
//
//   UIPayPanel::buy(module(), ItemPrices::missingOf(costs), handler(this, &X::send));      // goes on at once when nothing lacks
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/trade/item_prices.h"

struct PayOffer {
  std::vector<RewardItem> missing;
  Handler<void()> onPaid;
};

class UIPayPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "UIPayPanel";
  static void buy(BasicModule& module, const std::vector<RewardItem>& missing, const Handler<void()>& onPaid);

  explicit UIPayPanel(const PanelPlace& place);
  void onShow(const PayOffer& offer);

 private:
  void onPay();
  void onCancel() { hide(); }

  Handler<void()> onPaid_;
  int64_t gold_ = 0;
  Node& icons = find("icons");
};
