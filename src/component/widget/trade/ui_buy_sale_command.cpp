#include "component/widget/trade/ui_buy_sale_command.h"

#include <fmt/format.h>

#include "component/screen/node_utils.h"
#include "component/widget/offer_button.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

void UIBuySaleCommand::show(const std::vector<SaleStep>& steps, const Handler<Bought()>& bought,
                            const Handler<bool(const SaleChoice&)>& onBuy) {
  auto& popup = open<UIBuySaleCommand>("UIBuySaleCommand");
  popup.steps_ = steps;
  popup.askBought_ = bought;
  popup.onBuy_ = onBuy;
  popup.shownBought_.reset();
  popup.update();
}

UIBuySaleCommand::UIBuySaleCommand(Node& layout) : TopPopup(layout) {
  frame_.setTitle(TextWords::get(550007));  // 购买讨伐令
  slider_.onChange = handler(this, &UIBuySaleCommand::onCount);
}

// The sale may end while the player chooses, or begin anew at its first price.
void UIBuySaleCommand::update() {
  Bought now = askBought_();
  if (!now) return close();

  goldTxt_.setText(std::to_string(proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold)));
  int stepCount = int(steps_.size());
  int bought = std::clamp(*now, 0, stepCount);
  if (bought == shownBought_) return;

  shownBought_ = bought;
  NodeUtils::setEnable(buyBtn_, bought < stepCount);
  constexpr int least = 0;
  slider_.setEnterCount(stepCount - bought, UIMoveBtn::Start::Least, least);
}

void UIBuySaleCommand::onCount(int count) {
  choice_ = {.count = count};
  const int bought = shownBought_.value_or(0);

  int64_t gain = 0;
  for (int i = 0; i < count; ++i) {
    const SaleStep& step = steps_[size_t(bought + i)];
    choice_.cost += step.cost;
    gain += step.gain;
  }

  leftTxt_.setText(fmt::format("{}/{}", int(steps_.size()) - bought - count, steps_.size()));
  gainTxt_.setText(std::to_string(gain));
  costTxt_.setText(std::to_string(choice_.cost));
  offerOn(buyBtn_, this, &UIBuySaleCommand::purchaseOffer);
}

std::optional<Offer> UIBuySaleCommand::purchaseOffer() {
  return Offer{.key = {askBought_().value_or(-1)},
               .level = choice_.count,
               .gold = choice_.cost,
               .onYes = handler(this, &UIBuySaleCommand::buy),
               .onShort = handler(this, &UIBuySaleCommand::close),
               .whyNot = choice_.count == 0 ? 550008 : 0};  // 请选择购买数量
}

void UIBuySaleCommand::buy() {
  if (onBuy_(choice_)) close();
}
