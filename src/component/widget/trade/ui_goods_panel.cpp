#include "component/widget/trade/ui_goods_panel.h"

#include "component/screen/node_utils.h"
#include "component/widget/rich_label.h"
#include "component/widget/trade/ui_recharge.h"
#include "component/widget/ui_icon.h"
#include "framework/string_utils.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/trade/item_prices.h"
#include "game/text_words.h"

GoodsOffer GoodsOffer::ofShop(const Row& offer) {
  return {.goods = {GamePowerConfig::Item, offer.num("itemID"), std::max(1, offer.num("num"))},
          .price = ItemPrices::now(offer.num("itemID"), offer.num("goldprice")),
          .priceNow = handler([offer] { return ItemPrices::now(offer.num("itemID"), offer.num("goldprice")); }),
          .onSure = handler([id = offer.num("ID")](int count) { return proxy<ItemProxy>().buyGoods(id, count); })};
}
GoodsOffer GoodsOffer::toUse(int itemId, UIMoveBtn::Start start) {
  return {.goods = {GamePowerConfig::Item, itemId, 1},
          .most = std::min(100, proxy<ItemProxy>().getItemNumByType(itemId)),
          .onSure = handler([itemId](int count) {
            return proxy<ItemProxy>().useItem({itemId, count});
          }),
          .start = start};
}

UIGoodsPanel::UIGoodsPanel(const PanelPlace& place) : BasicPanel(place) {
  slider.onChange = handler(this, &UIGoodsPanel::onCount);
  onTap(button, &UIGoodsPanel::onButton);
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &UIGoodsPanel::onItems);
}

void UIGoodsPanel::onShow(const GoodsOffer& offer) {
  offer_ = offer;
  setTitle(TextWords::get(isUsed() ? 5049 : 1606));
  button.setText(TextWords::get(isUsed() ? 104 : 105));
  UIIcon& shown = UIIcon::on(icon);
  shown.updateData(offer.goods);
  shown.writeName(nameTxt);
  RichLabel::on(infoTxt).setString(shown.look().dec);

  bool hasCoupons = offer.seller && offer.seller->coupons;
  int64_t gold = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold);
  buyPanel.setVisible(!isUsed());
  setText("buyPanel/ownCaption", TextWords::get(hasCoupons ? 410009 : 410008));
  ownImg.setVisible(!hasCoupons);
  ownTxt.setText(StringUtils::formatNumberByK(double(hasCoupons ? *offer.seller->coupons : gold)));
  unitTxt.setText(std::to_string(offer.price));
  stockTxt.setVisible(bool(offer.seller));
  slider.getPanelRoot().setVisible(!offer.seller || !offer.seller->allowed);
  slider.setEnterCount(offer.most, offer.start);
  NodeUtils::setEnable(button, offer.most > 0);
}
void UIGoodsPanel::setStock(int stock) {
  if (!offer_.seller) return;
  GoodsOffer now = offer_;
  now.seller->stock = stock;
  now.most = std::min(now.most, stock);
  onShow(now);
}

void UIGoodsPanel::onCount(int count) {
  count_ = count;
  countTxt.setText(std::to_string(count));
  priceTxt.setText(std::to_string(total()));
  if (!offer_.seller) return;
  const auto& [stock, allowed, coupons] = *offer_.seller;
  stockTxt.setText(allowed ? TextWords::get(410011, stock, *allowed) : TextWords::get(410010, stock - count));
}

void UIGoodsPanel::onButton() {
  if (count_ <= 0) return;
  if (isUsed()) return buy(count_);
  if (hasNewPrice()) return onShow(offer_);
  int64_t coupons = offer_.seller ? offer_.seller->coupons.value_or(0) : 0;
  if (offer_.question == 0) {
    if (UIRecharge::canPay(total() - coupons)) return buy(count_);
    if (offer_.endsWhenShort) hide();
    return;
  }
  hide();
  confirm(count_);
}
bool UIGoodsPanel::hasNewPrice() {
  if (!offer_.priceNow) return false;
  int64_t now = offer_.priceNow();
  return std::exchange(offer_.price, now) != now;
}
void UIGoodsPanel::confirm(int count) {
  hasNewPrice();
  int64_t gold = count * offer_.price;
  UIRecharge::confirm(gold, TextWords::get(offer_.question, gold),
                      handler(this, [sure = offer_.onSure, count] { sure(count); }),
                      handler(this, &UIGoodsPanel::confirm, count));
}
void UIGoodsPanel::buy(int count) {
  if (offer_.onSure(count) && !offer_.seller) hide();
}

// The last of them may go while the player still chooses.
void UIGoodsPanel::onItems(const ItemChanges& changes) {
  if (isUsed() && std::ranges::count(changes.removeItemIdList, offer_.goods.typeid_) > 0) hide();
}
