#include "component/widget/trade/ui_pay_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/node_utils.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "game/say.h"
#include "game/words.h"

void UIPayPanel::buyMissingAndPay(BasicModule& module, const Offering& offering) {
  std::optional<PayOffer> offer = offering();
  if (!offer) return say(Words::changedMeanwhile);

  if (ItemPrices::canPay(offer->costs)) {
    offer->onYes();
  } else {
    module.show<UIPayPanel>(offering);
  }
}

UIPayPanel::UIPayPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(128));  // 补齐材料
  setText("cancelBtn", TextWords::get(Words::cancel));
  setText("payBtn", TextWords::get(Words::ok));
  onTap(find("cancelBtn"), &UIPayPanel::onCancel);
}

void UIPayPanel::setSubject(const Offering& offering) {
  offering_ = offering;
  shown_ = offering();
  if (shown_) draw(*shown_);
}

void UIPayPanel::update() {
  const std::optional<PayOffer> now = offering_();
  const bool isStillMissing = now && !ItemPrices::canPay(now->costs);
  if (isStillMissing && shown_ && now->key == shown_->key) {
    shown_ = now;
    draw(*now);
  } else {
    hide();
    say(Words::changedMeanwhile);
  }
}

void UIPayPanel::draw(const PayOffer& offer) {
  const auto missing = ItemPrices::missingOf(offer.costs);
  const auto places = NodeUtils::showRow(icons_, "icon", missing.size());
  for (size_t i = 0; i < places.size(); ++i) UIIcon::on(*places[i]).updateData(missing[i], {.showName = true});
  setText("infoTxt", TextWords::get(270030, ItemPrices::of(missing)));  // 材料不足，是否花费{}元宝补齐？
  offerOn(find("payBtn"), this, &UIPayPanel::paymentOffer);
}

std::optional<Offer> UIPayPanel::paymentOffer() {
  std::optional<PayOffer> now = offering_();
  if (!now) return {};

  auto pay = handler(this, [this, onYes = now->onYes] {
    if (onYes()) hide();
  });
  return Offer{.key = now->key,
               .gold = ItemPrices::of(ItemPrices::missingOf(now->costs)),
               .costs = ItemPrices::heldOf(now->costs),
               .onYes = pay,
               .onShort = handler(this, [this] { hide(); })};
}
