#include "component/widget/trade/ui_goods_panel.h"

#include "component/screen/node_utils.h"
#include "component/widget/offer_button.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/trade/goods_bought.h"
#include "game/proxy/trade/item_prices.h"
#include "game/text_words.h"
#include "game/words.h"

GoodsOffer GoodsOffer::ofShop(const Row& offer) {
  return {.goods = {GamePowerConfig::Item, offer.num("itemID"), std::max(1, offer.num("num"))},
          .price = ItemPrices::now(offer.num("itemID"), offer.num("goldprice")),
          .priceNow = handler([offer] { return ItemPrices::now(offer.num("itemID"), offer.num("goldprice")); }),
          .onSure = handler([id = offer.num("ID")](int count) { return proxy<ItemProxy>().buyGoods(id, count); })};
}
GoodsOffer GoodsOffer::toUse(int itemId, UIMoveBtn::Start start) {
  return {.goods = {GamePowerConfig::Item, itemId},
          .mostNow = handler([itemId] { return std::min(100, proxy<ItemProxy>().getItemNumByType(itemId)); }),
          .onSure = handler([itemId](int count) { return proxy<ItemProxy>().useItem({itemId, count}); }),
          .start = start};
}

UIGoodsPanel::UIGoodsPanel(const PanelPlace& place) : BasicPanel(place) {
  slider.onChange = handler(this, &UIGoodsPanel::onCount);
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &UIGoodsPanel::follow);
  listen(AppEvent::PROXY_GOODS_BOUGHT, &UIGoodsPanel::hideOnAnswer);
}

void UIGoodsPanel::onShow(const GoodsOffer& offer) {
  offer_ = offer;
  offer_.most = mostNow();
  setTitle(TextWords::get(isUsed() ? 5049 : offer.seller ? 410007 : 1606));
  button.setText(TextWords::get(isUsed() ? Words::use : Words::buy));
  drawGoods();
  UIIcon& shown = UIIcon::on(icon);
  shown.writeName(nameTxt);
  RichLabel::on(infoTxt).setString(shown.look().dec);

  const auto seller = sellerNow();
  bool hasCoupons = seller && seller->coupons;
  buyPanel.setVisible(!isUsed());
  setText("buyPanel/ownCaption", TextWords::get(hasCoupons ? 410009 : 410008));
  ownImg.setVisible(!hasCoupons);
  unitTxt.setText(std::to_string(offer.price));
  stockTxt.setVisible(seller.has_value());
  const bool canChoose = !seller || !seller->allowed;
  slider.getPanelRoot().setVisible(canChoose);
  getPanelRoot().setSize(getPanelRoot().width(), canChoose ? height_ : height_ - slider.getPanelRoot().height());
  slider.setEnterCount(offer_.most, offer.start);
  NodeUtils::setEnable(button, offer_.most > 0);
}
std::optional<GoodsOffer::Seller> UIGoodsPanel::sellerNow() const {
  return offer_.seller ? std::optional(offer_.seller()) : std::nullopt;
}
int UIGoodsPanel::mostNow() const {
  return offer_.seller ? offer_.seller().most() : offer_.mostNow ? offer_.mostNow() : offer_.most;
}

// The player's choice stays, as far as it can be had.
void UIGoodsPanel::follow() {
  int64_t price = priceNow();
  int most = mostNow();
  drawGoods();
  drawChoice();
  if (price == offer_.price && most == offer_.most) return;
  offer_.price = price, offer_.most = most;
  if (most <= 0) return hide();
  unitTxt.setText(std::to_string(price));
  slider.setMost(most);
}
void UIGoodsPanel::onSold(std::optional<int> stock) {
  const auto seller = sellerNow();
  if (!isOwnAnswer() || !seller) return follow();
  if (!stock) return hide();
  GoodsOffer now = offer_;
  GoodsOffer::Seller left = *seller;
  left.stock = *stock;
  now.seller = handler([left] { return left; });
  onShow(now);
}

void UIGoodsPanel::onCount(int count) {
  count_ = count;
  drawChoice();
}
// Of what is to be used, the icon tells how many the player has.
void UIGoodsPanel::drawGoods() {
  if (isUsed()) offer_.goods.num = proxy<RoleProxy>().getRolePowerValue(offer_.goods);
  UIIcon::on(icon).updateData(offer_.goods);
}
void UIGoodsPanel::drawChoice() {
  const auto seller = sellerNow();
  int64_t gold = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold);
  ownTxt.setText(std::to_string(seller ? seller->coupons.value_or(gold) : gold));
  countTxt.setText(std::to_string(count_));
  priceTxt.setText(std::to_string(offer_.price * count_));
  offerOn(button, this, &UIGoodsPanel::choice);
  if (!seller) return;
  const auto& [stock, allowed, coupons] = *seller;
  stockTxt.setText(allowed ? TextWords::get(410011, stock, *allowed) : TextWords::get(Words::left, stock - count_));
}

// Coupons pay first. Without a `question` the player has read the price in the popup itself.
std::optional<Offer> UIGoodsPanel::choice() {
  if (count_ <= 0 || mostNow() < count_) return {};
  const auto seller = sellerNow();
  const int64_t coupons = seller ? seller->coupons.value_or(0) : 0, cost = priceNow() * count_;
  return Offer{.of = {offer_.goods.power, offer_.goods.typeid_, coupons},
               .level = count_,
               .gold = unasked(std::max<int64_t>(0, cost - coupons)),
               .costs = {{offer_.goods.power, offer_.goods.typeid_, isUsed() ? count_ : 0}},
               .content = offer_.question ? TextWords::get(offer_.question, cost) : "",
               .onYes = handler(this, &UIGoodsPanel::buy, count_),
               .onShort = handler(this, &UIGoodsPanel::onShort),
               .needsGoldFirst = true};
}
void UIGoodsPanel::onShort() {
  if (offer_.question || offer_.endsWhenShort) hide();
}
void UIGoodsPanel::buy(int count) {
  if (offer_.onSure(count) && isUsed()) hide();
}
