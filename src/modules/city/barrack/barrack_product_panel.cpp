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

int mostToOrder(const std::vector<RewardItem>& priceOfOne) {
  int64_t most = 100;
  for (const RewardItem& part : priceOfOne)
    if (part.num > 0) most = std::min(most, proxy<RoleProxy>().getRolePowerValue(part) / part.num);
  return int(std::max<int64_t>(0, most));
}

BarrackProductPanel::BarrackProductPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(8105));  // 制作
  slider_.onChange = handler(this, &BarrackProductPanel::onCount);
  exposeToGuide("sureBtn", sureBtn_);
  listen(AppEvent::PROXY_BUILDING_PROD_UPDATE, &BarrackProductPanel::onOrdered);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &BarrackProductPanel::showHoldings);
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &BarrackProductPanel::showHoldings);
}

// Shows the player his order in the queue. If he has closed the popup since, he may be preparing the next one in it.
void BarrackProductPanel::onOrdered() {
  if (!isOwnAnswer()) return;
  hide();
  module().getMainPanel()->selectTab(RecruitingPanel::NAME);
}

void BarrackProductPanel::onShowHandler() {
  UIIcon::on(icon_).updateData({GamePowerConfig::Other, product_.num("icon"), 1}, {.isTouchable = false});
  nameTxt_.setText(product_.text("name"));
  price_ = productPrice(BuildingTypeConfig::MAKE, product_);
  slider_.setEnterCount(mostToOrder(price_), UIMoveBtn::Start::Least);
  showHoldings();
}

// The number that the player has chosen stays, as far as it can be paid.
void BarrackProductPanel::showHoldings() {
  int most = mostToOrder(price_);
  heldTxt_.setText(
      TextWords::get(Words::held, proxy<RoleProxy>().getRolePowerValue(GamePowerConfig::Item, product_.num("ID"))));
  slider_.setMost(most);
  NodeUtils::setEnable(sureBtn_, most > 0);
}

void BarrackProductPanel::onCount(int count) {
  count_ = std::max(1, count);
  offerOn(sureBtn_, this, &BarrackProductPanel::newOrderOffer);
  countTxt_.setText(TextWords::get(Words::amountOf, count_));

  BuildingPos pos = module<ProductionModule>().pos();
  int seconds =
      proxy<BuildingProxy>().getBuildingProductionTime(pos.buildingType, pos.index, product_.num("ID"), count_);
  timeTxt_.setText(TimeUtils::getStandardFormatTimeString6(seconds));
  fillRows(needList_, price_, &BarrackProductPanel::drawNeed);
}

void BarrackProductPanel::drawNeed(RequirementRow& row, const RewardItem& part) {
  row.show(Requirement({part.power, part.typeid_, part.num * count_}));
}

std::optional<Offer> BarrackProductPanel::newOrderOffer() {
  return Offer{.key = {product_.num("ID")},
               .level = count_,
               .costs = multiplied(price_, count_),
               .onYes = handler(this, &BarrackProductPanel::make, count_)};
}

void BarrackProductPanel::make(int count) {
  AudioManager::playEffect("yx01");
  proxy<BuildingProxy>().produce(module<ProductionModule>().pos(), product_.num("ID"), count);
}
