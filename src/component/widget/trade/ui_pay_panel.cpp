#include "component/widget/trade/ui_pay_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/trade/ui_recharge.h"
#include "component/widget/ui_icon.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/core/cause.h"

void UIPayPanel::buy(BasicModule& module, const Offering& offering) {
  std::optional<PayOffer> offer = offering();
  if (!offer) return say(Words::changedMeanwhile);
  offer->missing.empty() ? offer->onPaid() : module.show<UIPayPanel>(offering);
}

UIPayPanel::UIPayPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(128));
  setText("cancelBtn", TextWords::get(Words::cancel));
  setText("payBtn", TextWords::get(Words::ok));
  onTap(find("cancelBtn"), &UIPayPanel::onCancel);
  onTap(find("payBtn"), &UIPayPanel::onPay);
}

void UIPayPanel::onShow(const Offering& offering) {
  offering_ = offering;
  shown_ = offering();
  if (shown_) draw(*shown_);
}
bool UIPayPanel::follow() {
  std::optional<PayOffer> now = offering_();
  bool isSame = now && shown_ && now->of == shown_->of;
  if (isSame) {
    draw(*(shown_ = now));
  } else {
    hide();
    say(Words::changedMeanwhile);
  }
  return isSame;
}

void UIPayPanel::draw(const PayOffer& offer) {
  constexpr int places = 5;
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

// What has become dearer is read before it is paid.
void UIPayPanel::onPay() {
  int64_t agreed = gold_;
  if (!follow() || gold_ > agreed) return;
  hide();
  if (!UIRecharge::canPay(gold_)) return;
  Agreement yes;
  shown_->onPaid();
}
