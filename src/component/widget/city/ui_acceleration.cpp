#include "component/widget/city/ui_acceleration.h"

#include "component/screen/basic_module.h"
#include "component/widget/offer_button.h"
#include "component/widget/trade/ui_goods_panel.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/time_utils.h"
#include "game/item_config.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/trade/item_prices.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/core/whole.h"

namespace {

int ownedCount(int typeId) { return proxy<ItemProxy>().getItemNumByType(typeId); }
int secondsOf(int typeId) { return std::max(1, itemEffect(typeId) * 60); }

}  // namespace

UIAcceleration::UIAcceleration(const PanelPlace& place) : BasicPanel(place) {
  slider_.onChange = handler(this, &UIAcceleration::onCount);
  exposeToGuide("accQuickBtn", goldBtn_);
  exposeToGuide("accFreeBtn", freeBtn_);
  exposeToGuide("accUpBtn", useBtn_);
  listen(AppEvent::PROXY_BUILDING_UPDATE, &UIAcceleration::update);
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &UIAcceleration::refreshItems);
}

void UIAcceleration::showFor(const Building& building, const std::optional<ProductionInfo>& order) {
  const int type = building->buildingType;
  pos_ = building->pos();
  order_ = order;
  level_ = building->level;

  const auto& city = proxy<BuildingProxy>();
  wholeTime_ = order ? city.getBuildingProductionTime(pos_, order->typeid_, order->num)
                     : city.getBuildingUpLevelTime(type, level_);

  const auto& upgradeItems = BuildingConfig::upgradeSpeedItems;
  items_ = order ? BuildingConfig::productSpeedItems(type) : std::vector(upgradeItems.begin(), upgradeItems.end());

  showHeader();
  chooseFirstOwned();
  for (Button* button : {&goldBtn_, &freeBtn_}) offerOn(*button, this, &UIAcceleration::finishAtOnceOffer);
}

void UIAcceleration::showHeader() {
  int type = pos_.buildingType;
  lvTxt_.setVisible(true);
  nameTxt_.setColor(nameTxt_.ownColor());

  if (!order_) {
    setTitle(TextWords::get(332));  // 建筑加速
    nameTxt_.setText(BuildingConfig::name(type));
    lvTxt_.setText(TextWords::get(Words::level, level_));
    UIIcon::on(icon_).updateData({GamePowerConfig::Building, type});
  } else if (type == BuildingTypeConfig::SCIENCE) {
    Row science = TechnologyProxy::rowOf(order_->typeid_);
    setTitle(TextWords::get(334));  // 研究加速
    nameTxt_.setText(science.text("name"));
    lvTxt_.setText(TextWords::get(Words::level, order_->num));  // for a science, num is its level
    UIIcon::on(icon_).updateData({GamePowerConfig::Other, science.num("icon")});
  } else {
    setTitle(TextWords::get(333));  // 生产加速
    UIIcon::on(icon_).updateWithName({GamePowerConfig::SoldierBarrack, order_->typeid_, 1}, nameTxt_);
    lvTxt_.setVisible(false);
  }
}

// ---- time

int UIAcceleration::secondsLeft() const {
  const auto& city = proxy<BuildingProxy>();
  return order_ ? city.getBuildingProLineReTime(pos_, order_->order) : city.getBuildingUpReTime(pos_);
}

int UIAcceleration::secondsToPay() const {
  return order_ ? secondsLeft() : secondsLeft() - proxy<RoleProxy>().getFreeTime();
}

void UIAcceleration::update() {
  int seconds = secondsLeft();
  Building building = proxy<BuildingProxy>().getBuildingInfo(pos_);
  if (seconds == 0 || !building || building->level != level_) return hide();

  bar_.setProgress(wholeTime_ - seconds, wholeTime_);
  remainTxt_.setText(TimeUtils::getStandardFormatTimeString6(seconds));
  goldTxt_.setText(std::to_string(TimeUtils::getTimeCost(secondsToPay())));

  bool isFree = secondsToPay() <= 0;
  freeBtn_.setVisible(isFree);
  for (Node* widget : std::initializer_list<Node*>{&countPanel_, &goldPanel_, &goldBtn_, &useBtn_})
    widget->setVisible(!isFree);

  followMaxCount();
}

// ---- items

void UIAcceleration::drawItems() { fillRows(itemList_, items_, &UIAcceleration::drawItem); }

void UIAcceleration::refreshItems() {
  drawItems();
  followMaxCount();
}

// If the player wanted all items that are of use, he still does. Any other count stays as long as it is of use.
void UIAcceleration::followMaxCount() {
  int most = maxCount(chosen_);
  if (most == lastMaxCount_) return;
  lastMaxCount_ = most;
  if (most == 0 && secondsToPay() > 0) return chooseFirstOwned();  // the last item of the kind is used up
  slider_.followMost(most);
}

void UIAcceleration::drawItem(Item& item, const int& typeId, int index) {
  int num = ownedCount(typeId);
  UIIcon& picture = UIIcon::on(item.icon);
  picture.updateData({GamePowerConfig::Item, typeId, 1}, {.isTouchable = false});
  item.name.setText(picture.look().name);
  item.num.setText(std::to_string(num));
  item.num.setColor(num > 0 ? item.name.color() : ColorUtils::commonColor::Red);

  item.chosen.setVisible(index == chosen_);
  onGuardedTap(item.root, &UIAcceleration::onItem, index);
}

int UIAcceleration::maxCount(int item) const {
  if (items_.empty()) return 0;
  int typeId = items_[size_t(item)];
  double needed = std::ceil(double(secondsToPay()) / secondsOf(typeId));
  return std::max(0, std::min(toWhole(needed), ownedCount(typeId)));
}

void UIAcceleration::chooseFirstOwned() {
  auto owned = std::ranges::find_if(items_, [](int typeId) { return ownedCount(typeId) > 0; });
  const int index = owned == items_.end() ? 0 : int(owned - items_.begin());
  choose(index);
  itemList_.jumpToRow(chosen_);
}

void UIAcceleration::choose(int index) {
  chosen_ = index;
  drawItems();
  lastMaxCount_ = maxCount(index);
  slider_.setEnterCount(lastMaxCount_, UIMoveBtn::Start::Most);
}

void UIAcceleration::onItem(int index) {
  choose(index);
  const int typeId = items_[size_t(index)];
  if (ownedCount(typeId) != 0) return;
  if (Row offer = ItemPrices::offerOf(typeId)) module().show<UIGoodsPanel>(GoodsOffer::ofShop(offer));
}

void UIAcceleration::onCount(int count) {
  count_ = std::clamp(count, 0, maxCount(chosen_));
  offerOn(useBtn_, this, &UIAcceleration::useItemsOffer, Use{chosen_, count_});
  countTxt_.setText(std::to_string(count_));
  int64_t saved = items_.empty() ? 0 : int64_t(count_) * secondsOf(items_[size_t(chosen_)]);
  savedTxt_.setText(TimeUtils::getStandardFormatTimeString6(saved));
}

// ---- requests

std::optional<Offer> UIAcceleration::finishAtOnceOffer() {
  int price = TimeUtils::getTimeCost(std::max(0, secondsToPay()));
  return Offer{.key = {pos_.buildingType, pos_.index, level_, order_ ? order_->order : 0},
               .gold = price,
               .isOnlyAboutGold = true,
               .content = TextWords::get(811, price),  // 是否花费{}元宝立即完成？
               .onYes = handler(this, &UIAcceleration::send, SpeedUp{SpeedUp::GOLD})};
}

// The offer is for fewer items than the player chose if fewer are enough by now.
std::optional<Offer> UIAcceleration::useItemsOffer(const Use& use) {
  int count = std::min(use.count, maxCount(use.item));
  int whyNot = 0;
  if (count <= 0) whyNot = secondsToPay() > 0 ? 8500 : 8501;  // 请选择要使用的道具 / 剩余时间可免费完成，无需使用道具
  const int typeId = items_.empty() ? 0 : items_[size_t(use.item)];
  return Offer{.key = {pos_.buildingType, pos_.index, level_, order_ ? order_->order : 0, use.item},
               .costs = {{GamePowerConfig::Item, typeId, count}},
               .onYes = handler(this, &UIAcceleration::send, SpeedUp{SpeedUp::ITEMS + use.item, count}),
               .whyNot = whyNot};
}

void UIAcceleration::send(SpeedUp by) {
  if (order_) {
    proxy<BuildingProxy>().speedUpProduction(pos_, order_->order, by);
  } else {
    proxy<BuildingProxy>().speedUpUpgrade(pos_, by);
  }
}
