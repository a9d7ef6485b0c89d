// Lets the player pay gold for items that he is missing. Whoever asks has a function that says what it is for and what
// it costs now, or nothing when it is no longer to be had. It is called again while the popup is open, and before
// anything is paid:
//
//   UIPayPanel::buyMissingAndPay(module(), handler(this, &X::nextStarOffer));  // without a question if he has them all
//   std::optional<PayOffer> X::nextStarOffer() const {
//     return PayOffer{.key = {id, star}, .costs = costs, .onYes = handler([id] { ... })};
//   }
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "game/proxy/trade/item_prices.h"

struct PayOffer {
  OfferKey key;
  std::vector<RewardItem> costs;
  // Sends the request that pays: the server takes gold for what is missing. False if it has to wait.
  Handler<bool()> onYes;
};

class UIPayPanel : public BasicPanel {
 public:
  using Offering = Handler<std::optional<PayOffer>()>;
  static constexpr auto NAME = "UIPayPanel";
  static void buyMissingAndPay(BasicModule& module, const Offering& offering);

  explicit UIPayPanel(const PanelPlace& place);
  void setSubject(const Offering& offering);

 private:
  void update() override;
  void draw(const PayOffer& offer);
  std::optional<Offer> paymentOffer();
  void onCancel() { hide(); }

  Offering offering_;
  std::optional<PayOffer> shown_;
  Node& icons_ = find("icons");
};
