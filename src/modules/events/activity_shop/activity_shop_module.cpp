#include "modules/events/activity_shop/activity_shop_module.h"

#include "component/screen/node_utils.h"
#include "component/widget/trade/ui_goods_panel.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_tip.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "framework/time_utils.h"
#include "game/say.h"
#include "game/words.h"
#include "modules/events/activity_shop/activity_shop_hot_panel.h"

ActivityShopModule::ActivityShopModule() : ActivityModule(ActivityDefine::LIMIT_ACTIVITY_SHOP_ID) {
  addPanels<ActivityShopPanel>();
  listen(AppEvent::PROXY_ACTIVITY_SHOP_BUY_RESULT, &ActivityShopModule::onBought);
}

namespace {
std::optional<GoodsOffer> purchaseOffer(int activityId, ShopSeller::Kind kind, int goodsId) {
  const ShopSeller& seller = proxy<ActivityShopProxy>().getSeller(activityId, kind);
  const ShopGoods* goods = lookUp(seller.itemInfoList, goodsId, &ShopGoods::shopItemCfgId);
  if (!goods || !proxy<LimitedActivityProxy>().isLimitActivityOpen(activityId)) return {};

  Row row = ConfigDataManager::find(ConfigData::ShopRewardConfig, goodsId);
  GoodsOffer::Seller terms{.stock = std::max(0, goods->num)};
  if (kind == ShopSeller::DISCOUNT) terms.allowed = std::max(0, row.num("personBuyLimite") - goods->buyNum);
  if (kind == ShopSeller::BLACK_MARKET) terms.coupons = seller.coupons.value_or(0);

  return GoodsOffer{
      .goods = row.cell<RewardItem>("commodity"),
      .price = row.num("saleCost"),
      .onSure = handler([=](int num) { return proxy<ActivityShopProxy>().buy(activityId, kind, goodsId, num); }),
      .seller = terms};
}
}  // namespace

void ActivityShopModule::showPurchase(ShopSeller::Kind kind, int goodsId) {
  const std::optional<GoodsOffer> goods = purchaseOffer(activityId(), kind, goodsId);
  if (!goods) return say(Words::changedMeanwhile);    // another seller has come
  if (goods->seller->stock <= 0) return say(410012);  // 该商品已售罄
  auto currentOffer =
      handler([activity = activityId(), kind, goodsId] { return purchaseOffer(activity, kind, goodsId); });
  show<UIGoodsPanel>(currentOffer);
}

void ActivityShopModule::onBought(const ShopBuyResult& result) { callIfShown(&UIGoodsPanel::onSold, result.stock); }

ActivityShopPanel::ActivityShopPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("luoyannaoshi");
  frame().setBgType(ModulePanelBgType::ACTIVITY);
  frame().setHelpHandle(handler(this, &ActivityShopPanel::onHelp));
  tabs_.add<ActivityShopHotPanel>(TextWords::get(410000));      // 热卖
  tabs_.add<ActivityShopSpecialPanel>(TextWords::get(410001));  // 特卖
}

void ActivityShopPanel::onHelp() {
  if (tabs_.getCurPanelName() == ActivityShopHotPanel::NAME) {
    UITip::showTexts(410021, 410029);
  } else {
    UITip::showTexts(410041, 410042);
  }
}

void MarketCell::show(const ShopGoods& goods) {
  Row row = ConfigDataManager::find(ConfigData::ShopRewardConfig, goods.shopItemCfgId);
  UIIcon::on(icon).updateData(row.cell<RewardItem>("commodity"), {.isTouchable = false});
  left.setText(TextWords::get(Words::left, goods.num));
  price.setText(std::to_string(row.num("saleCost")));
  NodeUtils::setGray(buy, goods.num <= 0);  // a tap still says why
}

// ---- special goods

void ActivityShopSpecialPanel::onShowHandler() {
  proxy<ActivityShopProxy>().askSpecial();
  draw();
}

void ActivityShopSpecialPanel::draw() {
  showPeriod("top/timeTxt");
  const auto& shop = proxy<ActivityShopProxy>();
  const auto& goods = shop.getSeller(activityId(), ShopSeller::SPECIAL).itemInfoList;
  if (shop.areSellersKnown(ShopSeller::SPECIAL)) {
    fillCells(list_, goods, &ActivityShopSpecialPanel::drawGoods);
  } else {
    list_.showWaiting();
  }
  update();
}

// The seller has new goods when his time is over.
void ActivityShopSpecialPanel::update() {
  int64_t left = proxy<ActivityShopProxy>().getTimeLeft(activityId(), ShopSeller::SPECIAL);
  find("top/caption")->setVisible(left > 0);
  setText("top/leftTxt", left > 0 ? TimeUtils::getStandardFormatTimeString6(left) : "");
  const bool isOver = timeLeft_ > 0 && left == 0;
  timeLeft_ = left;
  if (isOver) proxy<ActivityShopProxy>().askSpecial();
}

void ActivityShopSpecialPanel::drawGoods(MarketCell& cell, const ShopGoods& goods) {
  cell.show(goods);
  onGuardedTap(cell.root, &ActivityShopSpecialPanel::onGoods, goods.shopItemCfgId);
}

void ActivityShopSpecialPanel::onGoods(int goodsId) {
  if (isOpenOrSay()) module<ActivityShopModule>().showPurchase(ShopSeller::SPECIAL, goodsId);
}
