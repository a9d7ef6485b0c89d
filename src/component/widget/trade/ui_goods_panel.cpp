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

GoodsOffer::Offering GoodsOffer::ofShop(const Row& offer, int question) {
  return handler([offer, question]() -> std::optional<GoodsOffer> {
    return GoodsOffer{
        .goods = {GamePowerConfig::Item, offer.num("itemID"), std::max(1, offer.num("num"))},
        .price = ItemPrices::now(offer.num("itemID"), offer.num("goldprice")),
        .onSure = handler([id = offer.num("ID")](int count) { return proxy<ItemProxy>().buyGoods(id, count); }),
        .question = question};
  });
}

GoodsOffer::Offering GoodsOffer::toUse(int itemId, UIMoveBtn::Start start) {
  return handler([itemId, start]() -> std::optional<GoodsOffer> {
    const int owned = proxy<ItemProxy>().getItemNumByType(itemId);
    return GoodsOffer{.goods = {GamePowerConfig::Item, itemId, owned},
                      .most = std::min(100, owned),
                      .onSure = handler([itemId](int count) { return proxy<ItemProxy>().useItem({itemId, count}); }),
                      .start = start};
  });
}

UIGoodsPanel::UIGoodsPanel(const PanelPlace& place) : BasicPanel(place) {
  slider_.onChange = handler(this, &UIGoodsPanel::onCount);
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &UIGoodsPanel::redrawOrClose);
  listen(AppEvent::PROXY_GOODS_BOUGHT, &UIGoodsPanel::hideOnAnswer);
}

void UIGoodsPanel::setSubject(const GoodsOffer::Offering& offering) {
  offering_ = offering;
  stock_.reset();
  showOffer();
}

std::optional<GoodsOffer> UIGoodsPanel::offeredNow() const {
  std::optional<GoodsOffer> now = offering_();
  if (now && now->seller && stock_) now->seller->stock = *stock_;
  return now;
}

void UIGoodsPanel::showOffer() {
  offer_ = offeredNow().value_or(GoodsOffer());
  const auto& seller = offer_.seller;
  int title = seller ? 410007 : 1606;  // 购买商品 / 购买道具
  if (isToUse()) title = 5049;         // 使用道具
  setTitle(TextWords::get(title));
  button_.setText(TextWords::get(isToUse() ? Words::use : Words::buy));

  UIIcon& goodsIcon = UIIcon::on(icon_);
  goodsIcon.updateWithName(offer_.goods, nameTxt_);
  RichLabel::on(infoTxt_).setString(goodsIcon.look().dec);

  bool hasCoupons = seller && seller->coupons;
  buyPanel_.setVisible(!isToUse());
  setText("buyPanel/ownCaption", TextWords::get(hasCoupons ? 410009 : 410008));  // 刮奖券 / 现有
  ownImg_.setVisible(!hasCoupons);
  stockTxt_.setVisible(seller.has_value());

  const bool canChoose = !seller || !seller->allowed;
  slider_.getPanelRoot().setVisible(canChoose);
  getPanelRoot().setSize(getPanelRoot().width(),
                         canChoose ? fullHeight_ : fullHeight_ - slider_.getPanelRoot().height());

  slider_.setEnterCount(offer_.mostNow(), offer_.start);
  NodeUtils::setEnable(button_, offer_.mostNow() > 0);
}

// The player's choice stays, as far as it can be had.
void UIGoodsPanel::redrawOrClose() {
  const std::optional<GoodsOffer> now = offeredNow();
  const RewardItem& goods = offer_.goods;
  if (!now || now->goods.power != goods.power || now->goods.typeid_ != goods.typeid_) return hide();

  const int before = offer_.mostNow();
  const int most = now->mostNow();

  offer_ = *now;
  drawChoice();

  if (most == before) return;
  if (most <= 0) return hide();
  slider_.setMost(most);
}

void UIGoodsPanel::onSold(std::optional<int> stock) {
  if (!isOwnAnswer() || !offer_.seller) return redrawOrClose();
  if (!stock || !offeredNow()) return hide();  // bought, or another seller has come
  stock_ = stock;
  showOffer();
}

void UIGoodsPanel::onCount(int count) {
  count_ = count;
  drawChoice();
}

void UIGoodsPanel::drawChoice() {
  const auto& seller = offer_.seller;
  int64_t gold = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold);

  UIIcon::on(icon_).updateData(offer_.goods);
  ownTxt_.setText(std::to_string(seller ? seller->coupons.value_or(gold) : gold));
  countTxt_.setText(std::to_string(count_));
  unitTxt_.setText(std::to_string(offer_.price));
  priceTxt_.setText(std::to_string(offer_.price * count_));
  offerOn(button_, this, &UIGoodsPanel::purchaseOffer);

  if (!seller) return;
  const auto& [stock, allowed, coupons] = *seller;
  // 余量 {} 还可购 {} 次
  stockTxt_.setText(allowed ? TextWords::get(410011, stock, *allowed) : TextWords::get(Words::left, stock - count_));
}

// Coupons pay first. Without a `question` the player has read the price in the popup itself.
std::optional<Offer> UIGoodsPanel::purchaseOffer() {
  const std::optional<GoodsOffer> now = offeredNow();
  if (!now || count_ <= 0 || now->mostNow() < count_) return {};

  const auto& [power, typeId, num] = now->goods;
  const int64_t coupons = now->seller ? now->seller->coupons.value_or(0) : 0;
  const int64_t cost = now->price * count_;
  const int usedUp = isToUse() ? count_ : 0;

  return Offer{.key = {power, typeId, coupons},
               .level = count_,
               .gold = std::max<int64_t>(0, cost - coupons),
               .isOnlyAboutGold = true,
               .costs = {{power, typeId, usedUp}},
               .content = now->question ? TextWords::get(now->question, cost) : "",
               .onYes = handler(this, &UIGoodsPanel::buy, count_),
               .onShort = handler(this, &UIGoodsPanel::onShort),
               .checksGoldFirst = true};
}

// The shop, which asks a `question`, closes the popup then. Where the player speeds something up, it stays open.
void UIGoodsPanel::onShort() {
  if (offer_.question || offer_.closesWhenShortOfGold) hide();
}

void UIGoodsPanel::buy(int count) {
  const bool isSent = offer_.onSure(count);
  if (isSent && isToUse()) hide();
}
