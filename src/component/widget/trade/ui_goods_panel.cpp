#include "component/widget/trade/ui_goods_panel.h"

#include "component/screen/node_utils.h"
#include "component/screen/press_is_for.h"
#include "component/widget/rich_label.h"
#include "component/widget/trade/ui_recharge.h"
#include "component/widget/ui_icon.h"
#include "framework/string_utils.h"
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
  return {.goods = {GamePowerConfig::Item, itemId, 1},
          .mostNow = handler([itemId] { return std::min(100, proxy<ItemProxy>().getItemNumByType(itemId)); }),
          .onSure = handler([itemId](int count) {
            return proxy<ItemProxy>().useItem({itemId, count});
          }),
          .start = start};
}

UIGoodsPanel::UIGoodsPanel(const PanelPlace& place) : BasicPanel(place) {
  slider.onChange = handler(this, &UIGoodsPanel::onCount);
  onTap(button, &UIGoodsPanel::onButton);
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &UIGoodsPanel::follow);
  listen(AppEvent::PROXY_GOODS_BOUGHT, &UIGoodsPanel::onBought);
}

void UIGoodsPanel::onShow(const GoodsOffer& offer) {
  offer_ = offer;
  seller_.reset();
  isBuying_ = false;
  if (offer_.seller) seller_ = offer_.seller();
  offer_.most = mostNow();
  setTitle(TextWords::get(isUsed() ? 5049 : 1606));
  button.setText(TextWords::get(isUsed() ? 104 : 105));
  UIIcon& shown = UIIcon::on(icon);
  shown.updateData(offer.goods);
  shown.writeName(nameTxt);
  RichLabel::on(infoTxt).setString(shown.look().dec);

  bool hasCoupons = seller_ && seller_->coupons;
  buyPanel.setVisible(!isUsed());
  setText("buyPanel/ownCaption", TextWords::get(hasCoupons ? 410009 : 410008));
  ownImg.setVisible(!hasCoupons);
  showOwned();
  unitTxt.setText(std::to_string(offer.price));
  stockTxt.setVisible(seller_.has_value());
  slider.getPanelRoot().setVisible(!seller_ || !seller_->allowed);
  slider.setEnterCount(offer_.most, offer.start);
  NodeUtils::setEnable(button, offer_.most > 0);
}
void UIGoodsPanel::showOwned() {
  int64_t gold = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold);
  int64_t coupons = seller_ ? seller_->coupons.value_or(0) : 0;
  ownTxt.setText(StringUtils::formatNumberByK(double(seller_ && seller_->coupons ? coupons : gold)));
  pressIsFor(button, {.of = {offer_.goods.typeid_, coupons}, .gold = offer_.price});
}

// The player's choice stays, as far as it can be had.
void UIGoodsPanel::follow() {
  int64_t price = offer_.priceNow ? offer_.priceNow() : offer_.price;
  if (offer_.seller) seller_ = offer_.seller();
  int most = mostNow();
  showOwned();
  showStock();
  if (price == offer_.price && most == offer_.most) return;
  offer_.price = price, offer_.most = most;
  if (most <= 0) return hide();
  unitTxt.setText(std::to_string(price));
  slider.setMost(most);
}
void UIGoodsPanel::onSold(std::optional<int> stock) {
  if (!isBuying_ || !seller_) return follow();
  if (!stock) return hide();
  GoodsOffer now = offer_;
  GoodsOffer::Seller left = *seller_;
  left.stock = *stock;
  now.seller = handler([left] { return left; });
  onShow(now);
}

void UIGoodsPanel::onCount(int count) {
  count_ = count;
  countTxt.setText(std::to_string(count));
  priceTxt.setText(std::to_string(total()));
  showStock();
}
void UIGoodsPanel::showStock() {
  if (!seller_) return;
  const auto& [stock, allowed, coupons] = *seller_;
  stockTxt.setText(allowed ? TextWords::get(410011, stock, *allowed) : TextWords::get(Words::left, stock - count_));
}

void UIGoodsPanel::onButton() {
  int64_t shown = total();
  follow();
  if (count_ <= 0 || !isVisible()) return;
  if (isUsed()) return buy(count_);
  if (total() > shown) return;  // the player reads it first
  if (offer_.question && !UIRecharge::canPay(total())) return hide();
  if (offer_.question) return Question::ask(this, &UIGoodsPanel::purchase, count_);
  int64_t coupons = seller_ ? seller_->coupons.value_or(0) : 0;
  if (UIRecharge::canPay(total() - coupons)) return buy(count_);
  if (offer_.endsWhenShort) hide();
}
std::optional<Offer> UIGoodsPanel::purchase(int count) {
  if (offer_.mostNow && offer_.mostNow() < count) return {};
  int64_t gold = count * (offer_.priceNow ? offer_.priceNow() : offer_.price);
  return Offer{.of = {offer_.goods.typeid_, count},
               .gold = unasked(gold),
               .content = TextWords::get(offer_.question, gold),
               .onYes = handler(this, &UIGoodsPanel::buy, count),
               .needsGoldFirst = true};
}
void UIGoodsPanel::buy(int count) {
  if (!offer_.onSure(count)) return;
  isUsed() ? hide() : void(isBuying_ = true);
}
// The bought thing may be one that the popup has shown before.
void UIGoodsPanel::onBought() {
  if (isBuying_) hide();
}
