#include "modules/city/barrack/barrack_product_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/node_utils.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/time_utils.h"
#include "game/audio_manager.h"
#include "game/product_price.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/city/barrack/recruiting_panel.h"
#include "modules/city/production_module.h"

int maxOrderCount(const std::vector<RewardItem>& unitPrice) {
  int64_t maxCount = 100;
  for (const RewardItem& cost : unitPrice)
    if (cost.num > 0) maxCount = std::min(maxCount, proxy<RoleProxy>().getRolePowerValue(cost) / cost.num);
  return int(std::max<int64_t>(0, maxCount));
}

BarrackProductPanel::BarrackProductPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(8105));  // 制作
  slider_.onChange = handler(this, &BarrackProductPanel::onCountChanged);
  exposeToGuide("sureBtn", sureBtn_);
  listen(AppEvent::PROXY_BUILDING_PROD_UPDATE, &BarrackProductPanel::onOrdered);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &BarrackProductPanel::updateAffordable);
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &BarrackProductPanel::updateAffordable);
}

// Shows the player his order in the queue. If he has opened the popup again since, it stays open for his next order.
void BarrackProductPanel::onOrdered() {
  if (!isOwnAnswer()) return;
  hide();
  module().getMainPanel()->selectTab(RecruitingPanel::NAME);
}

void BarrackProductPanel::onShowHandler() {
  UIIcon::on(icon_).updateData({GamePowerConfig::Other, product_.num("icon"), 1}, {.isTouchable = false});
  nameTxt_.setText(product_.text("name"));
  unitPrice_ = productPrice(BuildingTypeConfig::MAKE, product_);
  slider_.setEnterCount(maxOrderCount(unitPrice_), UIMoveBtn::Start::Least);
  updateAffordable();
}

// The number that the player has chosen stays, unless he can no longer pay for it.
void BarrackProductPanel::updateAffordable() {
  int maxCount = maxOrderCount(unitPrice_);
  int64_t owned = proxy<RoleProxy>().getRolePowerValue(GamePowerConfig::Item, product_.num("ID"));
  heldTxt_.setText(TextWords::get(Words::owned, owned));
  slider_.setMost(maxCount);
  NodeUtils::setEnable(sureBtn_, maxCount > 0);
}

void BarrackProductPanel::onCountChanged(int count) {
  count_ = std::max(1, count);
  offerOn(sureBtn_, this, &BarrackProductPanel::newOrderOffer);
  countTxt_.setText(TextWords::get(Words::amountOf, count_));

  BuildingPos pos = module<ProductionModule>().pos();
  int seconds = proxy<BuildingProxy>().getBuildingProductionTime(pos, product_.num("ID"), count_);
  timeTxt_.setText(TimeUtils::getStandardFormatTimeString6(seconds));
  fillRows(needList_, unitPrice_, &BarrackProductPanel::drawCost);
}

void BarrackProductPanel::drawCost(RequirementRow& row, const RewardItem& cost) {
  row.show(Requirement({cost.power, cost.typeid_, cost.num * count_}));
}

std::optional<Offer> BarrackProductPanel::newOrderOffer() {
  return Offer{.key = {product_.num("ID")},
               .level = count_,
               .costs = multiplied(unitPrice_, count_),
               .onYes = handler(this, &BarrackProductPanel::placeOrder, count_)};
}

void BarrackProductPanel::placeOrder(int count) {
  AudioManager::playEffect("yx01");
  proxy<BuildingProxy>().produce(module<ProductionModule>().pos(), product_.num("ID"), count);
}
