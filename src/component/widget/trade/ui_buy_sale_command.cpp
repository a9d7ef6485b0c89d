#include "component/widget/trade/ui_buy_sale_command.h"

#include <fmt/format.h>

#include "component/screen/node_utils.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"

void UIBuySaleCommand::show(const std::vector<SaleStep>& steps, int bought,
                            const Handler<bool(const SaleChoice&)>& onBuy) {
  auto& popup = open<UIBuySaleCommand>("UIBuySaleCommand");
  popup.onBuy_ = onBuy;
  popup.fill(steps, bought);
}

UIBuySaleCommand::UIBuySaleCommand(Node& layout) : TopPopup(layout) {
  frame.setTitle(TextWords::get(550007));
  slider.onChange = handler(this, &UIBuySaleCommand::onCount);
  onTap(buyBtn, &UIBuySaleCommand::onSure);
}

void UIBuySaleCommand::fill(const std::vector<SaleStep>& steps, int bought) {
  steps_ = steps;
  bought_ = std::clamp(bought, 0, int(steps.size()));
  int left = int(steps.size()) - bought_;
  goldTxt.setText(std::to_string(proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold)));
  NodeUtils::setEnable(buyBtn, left > 0);
  slider.setEnterCount(left, UIMoveBtn::Start::Least, 0);
}

void UIBuySaleCommand::onCount(int count) {
  choice_ = {.count = count};
  int64_t gain = 0;
  for (int i = 0; i < count; ++i) {
    const SaleStep& step = steps_[size_t(bought_ + i)];
    choice_.cost += step.cost;
    gain += step.gain;
  }
  leftTxt.setText(fmt::format("{}/{}", int(steps_.size()) - bought_ - count, steps_.size()));
  gainTxt.setText(std::to_string(gain));
  costTxt.setText(std::to_string(choice_.cost));
}

void UIBuySaleCommand::onSure() {
  if (choice_.count == 0) return say(550008);
  if (onBuy_(choice_)) close();
}
