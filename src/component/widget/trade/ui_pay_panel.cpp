#include "component/widget/trade/ui_pay_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/trade/ui_recharge.h"
#include "component/widget/ui_icon.h"
#include "game/text_words.h"

void UIPayPanel::buy(BasicModule& module, const std::vector<RewardItem>& missing, const Handler<void()>& onPaid) {
  missing.empty() ? onPaid() : module.show<UIPayPanel>(PayOffer{missing, onPaid});
}

UIPayPanel::UIPayPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(128));
  setText("cancelBtn", TextWords::get(101));
  setText("payBtn", TextWords::get(100));
  onTap(find("cancelBtn"), &UIPayPanel::onCancel);
  onTap(find("payBtn"), &UIPayPanel::onPay);
}

void UIPayPanel::onShow(const PayOffer& offer) {
  constexpr int places = 5;
  onPaid_ = offer.onPaid;
  gold_ = ItemPrices::of(offer.missing);
  int count = std::min(places, int(offer.missing.size()));
  for (int i = 0; i < places; ++i) {
    Node& icon = icons.find("icon" + std::to_string(i + 1));
    icon.setVisible(i < count);
    if (i >= count) continue;
    icon.setX(icons.width() * (float(i) + 0.5f) / float(count));
    UIIcon::on(icon).updateData(offer.missing[size_t(i)], {.showName = true});
  }
  setText("infoTxt", TextWords::get(270030, gold_));
}

void UIPayPanel::onPay() {
  hide();
  if (UIRecharge::canPay(gold_)) onPaid_();
}
