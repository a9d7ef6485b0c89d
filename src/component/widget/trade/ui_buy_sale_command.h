// Sells a series of steps, each with a price of its own. The player chooses how many of the next ones he takes at once.
//
//   UIBuySaleCommand::show(steps, bought, handler(this, &X::onBuy));  // bool onBuy(const SaleChoice&): it was asked for
#pragma once
#include "component/widget/top_popup.h"
#include "component/widget/ui_move_btn.h"
#include "platform/scene/button.h"

struct SaleStep {
  int64_t cost = 0, gain = 0;  // gold, and what it brings
};
struct SaleChoice {
  int64_t cost = 0;
  int count = 0;  // never 0
};

class UIBuySaleCommand : public TopPopup {
 public:
  static void show(const std::vector<SaleStep>& steps, int bought, const Handler<bool(const SaleChoice&)>& onBuy);
  explicit UIBuySaleCommand(Node& layout);

 private:
  void fill(const std::vector<SaleStep>& steps, int bought);
  void onCount(int count);
  void onSure();

  std::vector<SaleStep> steps_;
  int bought_ = 0;
  SaleChoice choice_;
  Handler<bool(const SaleChoice&)> onBuy_;

  Text& leftTxt = find("leftTxt");
  Text& gainTxt = find("gainTxt");
  Text& costTxt = find("costTxt");
  Text& goldTxt = find("goldTxt");
  Button& buyBtn = find("buyBtn");
  UIMoveBtn& slider = UIMoveBtn::on(find("slider"));
};
