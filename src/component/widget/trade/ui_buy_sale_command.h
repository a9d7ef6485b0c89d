// Sells a series of steps, each with a price of its own. The player chooses how many of the next ones he takes at once.
//
//   UIBuySaleCommand::show(steps, handler(this, &X::bought), handler(this, &X::onBuy));
//
// bought() says how many steps the player has taken by now, and nothing once the sale is over. onBuy(const SaleChoice&)
// sends a choice of one or more, and answers whether the popup may close.
#pragma once
#include "component/widget/question.h"
#include "component/widget/top_popup.h"
#include "component/widget/ui_move_btn.h"
#include "platform/scene/button.h"

struct SaleStep {
  int64_t cost = 0;  // gold
  int64_t gain = 0;  // how much the step brings of what is sold
};
struct SaleChoice {
  int64_t cost = 0;
  int count = 0;
};

class UIBuySaleCommand : public TopPopup {
 public:
  using Bought = std::optional<int>;
  static void show(const std::vector<SaleStep>& steps, const Handler<Bought()>& bought,
                   const Handler<bool(const SaleChoice&)>& onBuy);
  explicit UIBuySaleCommand(Node& layout);

 private:
  void update() override;
  void onCount(int count);
  std::optional<Offer> purchaseOffer();
  void buy();

  std::vector<SaleStep> steps_;
  Handler<Bought()> askBought_;
  std::optional<int> shownBought_;  // how many steps were taken when the slider was last set up
  SaleChoice choice_;
  Handler<bool(const SaleChoice&)> onBuy_;

  Text& leftTxt_ = find("leftTxt");
  Text& gainTxt_ = find("gainTxt");
  Text& costTxt_ = find("costTxt");
  Text& goldTxt_ = find("goldTxt");
  Button& buyBtn_ = find("buyBtn");
  UIMoveBtn& slider_ = UIMoveBtn::on(find("slider"));
};
