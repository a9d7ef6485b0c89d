#include "modules/trade/gift_bag/gift_bag_module.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "framework/look_up.h"
#include "framework/nth.h"
#include "framework/time_utils.h"
#include "game/say.h"
#include "game/sdk_manager.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/action.h"
#include "platform/scene/pictures.h"
#include "platform/scene/touch_area.h"

namespace {

std::string pictureOf(const GiftBagInfo& bag) {
  return fmt::format("bg/giftBag/{:03}{}", bag.uitype, TextureManager::bg_type);
}

std::string numeral(int number) {  // in the form that is used before 次
  constexpr const char* words[] = {"一", "两", "三", "四", "五", "六", "七", "八", "九", "十"};
  return number >= 1 && number <= 10 ? words[number - 1] : std::to_string(number);
}

}  // namespace

GiftBagPanel::GiftBagPanel(const PanelPlace& place) : BasicPanel(place) {
  setText("tipTxt", TextWords::get(480003));  // 左右滑动查看更多礼包
  onTap(leftBtn_, &GiftBagPanel::showNeighbour, -1);
  onTap(rightBtn_, &GiftBagPanel::showNeighbour, 1);
  swipeArea_.watchTouches(handler(this, &GiftBagPanel::onSwipe));
  listen(AppEvent::PROXY_GIFTBAGINFOS_UPDATE, &GiftBagPanel::updateBags);
  listen(AppEvent::PROXY_GIFTBAG_CAN_BUY, &GiftBagPanel::onGranted);
}

// The pack that is shown stays the same while it is for sale, even if the list has changed or the popup was closed
// meanwhile.
void GiftBagPanel::updateBags() {
  bags_ = proxy<GiftBagProxy>().getGiftBagFilterInfos();
  if (bags_.empty()) return module().hideSelf();
  auto same = std::ranges::find(bags_, shownDbId_, &GiftBagInfo::activityDbId);
  shownIndex_ = same == bags_.end() ? std::min(shownIndex_, bags_.size() - 1) : size_t(same - bags_.begin());
  drawBag();
}

const GiftBagInfo* GiftBagPanel::shownBag() const { return shownIndex_ < bags_.size() ? &bags_[shownIndex_] : nullptr; }

void GiftBagPanel::drawBag() {
  const GiftBagInfo& bag = bags_[shownIndex_];
  shownDbId_ = bag.activityDbId;

  TextureManager::updateImageViewFile(picture_, pictureOf(bag));
  TextureManager::updateImageViewFile(nameImg_, fmt::format("bg/giftBag/t{:03}.png", bag.uitype));
  setText("card/limitTxt", TextWords::get(480001, numeral(bag.buyLimit)));  // 限购{}次
  nameImg_.setVisible(true);

  find("card/discount")->setVisible(bag.discount > 0);
  setText("card/discount/num", TextWords::get(480004, bag.discount));  // {}折

  setText("card/baseTxt", std::to_string(firstOf(bag.baseRewardList).num));
  setText("card/extraTxt", std::to_string(firstOf(bag.extraRewardList).num));
  for (const char* part : {"extraMark", "extraImg", "extraTxt", "extraCaption"})
    find(std::string("card/") + part)->setVisible(firstOf(bag.extraRewardList).num > 0);

  setText("buyBtn", TextWords::get(480002, bag.priceLimit));  // ￥{} 购买
  onGuardedTap(find("buyBtn"), &GiftBagPanel::onBuy, bag.activityDbId, {.lockMs = 2000});
  ComponentUtils::renderAllGoods(goods_, bag.itemRewardList);

  drawDots();
  drawTime();
  loadNeighbourPictures();
}

void GiftBagPanel::drawDots() {
  bool isMany = bags_.size() > 1;
  for (const char* node : {"dots", "leftBtn", "rightBtn", "tipTxt"}) find(node)->setVisible(isMany);
  const auto shownDots = NodeUtils::showRow(dots_, "dot", bags_.size());
  if (shownIndex_ < shownDots.size()) currentDot_.setX(shownDots[shownIndex_]->x());
}

void GiftBagPanel::drawTime() {
  const GiftBagInfo* bag = shownBag();
  bool isShown = bag && bag->showsTime();
  time_.setVisible(isShown);
  clock_.setVisible(isShown);
  if (!isShown) return;

  int64_t seconds = proxy<GiftBagProxy>().getTimeLeft(bag->activityDbId);
  time_.setText(seconds > 0 ? TimeUtils::getStandardFormatTimeString(seconds) : "0");
}

size_t GiftBagPanel::neighbour(int step) const { return size_t(wrapped(int(shownIndex_) + step, int(bags_.size()))); }

// These pictures are large, so they are loaded before the player turns to them.
void GiftBagPanel::loadNeighbourPictures() {
  neighbourPictures_.clear();
  for (int step : {1, -1}) neighbourPictures_.push_back(Pictures::find(pictureOf(bags_[neighbour(step)])));
}

void GiftBagPanel::showNeighbour(int step) {
  constexpr int faintOpacity = 80;
  constexpr float fadeTime = 0.3f;
  if (bags_.size() < 2) return;

  shownIndex_ = neighbour(step);
  drawBag();
  goods_.jumpToTop();

  for (Node* node : std::initializer_list<Node*>{&picture_, &goods_}) {
    node->stopActions();
    node->setOpacity(faintOpacity);
    node->run(act::fadeIn(fadeTime));
  }

  for (const char* goldIcon : {"card/baseImg", "card/extraImg"}) {
    Node& icon = find(goldIcon);
    Effects::playInMiddle("rgb-rmlb-yuanbao", icon, {.once = true});
  }
}

// The area for swipes lies over the card, whose icons get the touches, too. A tap that slips a little mustn't change
// the pack: the button beneath the finger would then buy another one.
FollowsFinger GiftBagPanel::onSwipe(const TouchEvent& event) {
  constexpr float swipeLength = 90;  // more than the width of an icon
  const int direction = event.swipeDirection(swipeLength);
  if (event.kind == TouchEvent::Release && direction != 0) showNeighbour(-direction);
  return swipeArea_.hitTest(event.start);
}

void GiftBagPanel::onBuy(int activityDbId) {
  const GiftBagInfo* bag = lookUp(bags_, activityDbId, &GiftBagInfo::activityDbId);
  if (bag) {
    proxy<GiftBagProxy>().buy(*bag);
  } else {
    say(Words::changedMeanwhile);
  }
}

// If the price has changed since the player read it, he is asked first, so that the phone never charges another one.
void GiftBagPanel::onGranted(const GiftBagGrant& grant) {
  const GiftBagOrder order{grant.order.giftType, grant.price};
  const bool hasPriceChanged = grant.price != grant.order.priceLimit;
  if (hasPriceChanged) return Question::ask(this, &GiftBagPanel::changedPriceOffer, order);
  SDKManager::charge(order.priceLimit, order.giftType);
}

std::optional<Offer> GiftBagPanel::changedPriceOffer(const GiftBagOrder& order) const {
  if (!lookUp(bags_, order.giftType, &GiftBagInfo::type)) return {};  // it is sold out or over by now
  return Offer{.key = {order.giftType, order.priceLimit},
               .content = TextWords::get(480005, order.priceLimit),  // 价格已变为￥{}，是否仍要购买？
               .onYes = handler([order] { SDKManager::charge(order.priceLimit, order.giftType); })};
}
