#include "modules/city/barrack/recruiting_panel.h"

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/city/ui_acceleration.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/guide_manager.h"
#include "game/text_words.h"
#include "game/words.h"

using Types = BuildingTypeConfig;

void RecruitingPanel::refresh() {
  building_ = building();
  std::vector<ProductionInfo> orders = building_ ? building_->productionInfos : std::vector<ProductionInfo>();
  std::ranges::sort(orders, {}, &ProductionInfo::order);

  bool isWorkshop = building_ && building_->buildingType == Types::MAKE;
  // The scene is seen in the room that a short list leaves free.
  TextureManager::updateImageView(find("rest/scene"), isWorkshop ? "bg/rest/forge.jpg" : "bg/rest/drill.jpg");
  fillRows(list_, orders, &RecruitingPanel::drawOrder);
  if (orders.empty()) hideFromGuide("quickBtn1");  // the list keeps its last row for later: no guide must point there
}

void RecruitingPanel::drawOrder(OrderRow& row, const ProductionInfo& info, int index) {
  if (pointer_ && pointer_->parent() == &row.root) stopPointing();  // the row may show another order now
  row.info = info;

  bool isItem = building_->buildingType == Types::MAKE;
  bool isRunning = info.state == ProductionInfo::RUNNING;
  Row product = BuildingConfig::products(building_->buildingType).find(info.typeid_);
  const TableName productTable = isItem ? ConfigData::ItemConfig : ConfigData::ArmKindsConfig;
  const int quality = ConfigDataManager::find(productTable, info.typeid_).num("color");

  row.name.setText(product.text("name"));
  row.name.setColor(ColorUtils::getColorByQuality(quality));
  row.num.setText(TextWords::get(Words::amount) + std::to_string(info.num));

  row.icon.setVisible(isItem);
  row.soldier.setVisible(!isItem);
  if (isItem) {
    UIIcon::on(row.icon).updateData({GamePowerConfig::Other, product.num("icon"), info.num}, {.isTouchable = false});
  } else {
    TextureManager::onUpdateSoldierImg(row.soldier, info.typeid_);
  }

  row.timeBar.setVisible(isRunning);
  row.waitTxt.setVisible(!isRunning);
  NodeUtils::setEnable(row.quick, isRunning);

  offerOn(row.cancel, this, &RecruitingPanel::cancelOffer, RunningOrder{pos(), info});
  if (BuildingConfig::productSpeedItems(building_->buildingType).empty()) {
    offerOn(row.quick, this, &RecruitingPanel::speedUpOffer, RunningOrder{pos(), info});
  } else {
    onTap(row.quick, &RecruitingPanel::onSpeedUp, info);
  }
  exposeToGuide("quickBtn" + std::to_string(index + 1), row.quick);
  drawRunningTime(row);
}

void RecruitingPanel::drawRunningTime(OrderRow& row) {
  if (row.info.state != ProductionInfo::RUNNING) return;
  const auto& city = proxy<BuildingProxy>();
  int totalSeconds = city.getBuildingProductionTime(building_->pos(), row.info.typeid_, row.info.num);
  int secondsLeft = city.getBuildingProLineReTime(building_->pos(), row.info.order);
  row.time.setText(TimeUtils::getStandardFormatTimeString6(secondsLeft));
  row.bar.setProgress(totalSeconds - secondsLeft, totalSeconds);
}

void RecruitingPanel::update() {
  eachShown<OrderRow>(list_, [this](OrderRow& row) { drawRunningTime(row); });
  if (pointer_) pointer_->setVisible(GuideManager::hasLink());  // without a link a tap does nothing
}

// ---- buttons

void RecruitingPanel::onSpeedUp(const ProductionInfo& info, const Tap& tap) {
  stopPointing();
  if (tap.guide) {  // the guide pays without a question
    proxy<BuildingProxy>().speedUpProduction(pos(), info.order, {SpeedUp::GOLD});
  } else {
    module().show<UIAcceleration>(building_, info);
  }
}

void RecruitingPanel::playEffect() {
  stopPointing();
  Node* first = list_.count() > 0 ? list_.item(0) : nullptr;
  if (!first) return;

  Node& quickBtn = first->find("quickBtn");
  pointer_ = std::make_shared<Node>();
  pointer_->setPosition(quickBtn.position());
  first->addChild(pointer_, 100);
  Effects::play("rgb-xszy", *pointer_);
  Effects::play("rgb-xszy-shou", *pointer_).setRotation(90);
}

void RecruitingPanel::stopPointing() {
  if (pointer_) pointer_->removeFromParent();
  pointer_.reset();
}
