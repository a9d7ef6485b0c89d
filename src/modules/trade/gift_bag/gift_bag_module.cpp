#include "modules/trade/gift_bag/gift_bag_module.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "framework/look_up.h"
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

int64_t amountOf(const std::vector<RewardItem>& gold) { return gold.empty() ? 0 : gold[0].num; }

std::string numeral(int number) {  // as it stands before 次
  constexpr const char* words[] = {"一", "两", "三", "四", "五", "六", "七", "八", "九", "十"};
  return number >= 1 && number <= 10 ? words[number - 1] : std::to_string(number);
}

}  // namespace

GiftBagPanel::GiftBagPanel(const PanelPlace& place) : BasicPanel(place) {
  setText("tipTxt", TextWords::get(480003));  // 左右滑动查看更多礼包
  onHarmlessTap(left_, &GiftBagPanel::turn, -1);
  onHarmlessTap(right_, &GiftBagPanel::turn, 1);
  swipe_.watchTouches(handler(this, &GiftBagPanel::onSwipe));
  listen(AppEvent::PROXY_GIFTBAGINFOS_UPDATE, &GiftBagPanel::onBags);
  listen(AppEvent::PROXY_GIFTBAG_CAN_BUY, &GiftBagPanel::onGranted);
}

// The pack in front stays there while it is for sale, whatever comes before it, also until the next opening.
void GiftBagPanel::onBags() {
  bags_ = proxy<GiftBagProxy>().getGiftBagFilterInfos();
  if (bags_.empty()) return module().hideSelf();
  auto same = std::ranges::find(bags_, shownId_, &GiftBagInfo::activityDbId);
  place_ = same == bags_.end() ? std::min(place_, bags_.size() - 1) : size_t(same - bags_.begin());
  draw();
}

const GiftBagInfo* GiftBagPanel::shown() const { return place_ < bags_.size() ? &bags_[place_] : nullptr; }

void GiftBagPanel::draw() {
  const GiftBagInfo& bag = bags_[place_];
  shownId_ = bag.activityDbId;

  TextureManager::updateImageViewFile(picture_, pictureOf(bag));
  TextureManager::updateImageViewFile(nameImg_, fmt::format("bg/giftBag/t{:03}.png", bag.uitype));
  setText("card/limitTxt", TextWords::get(480001, numeral(bag.buyLimit)));  // 限购{}次
  nameImg_.setVisible(true);

  find("card/discount")->setVisible(bag.discount > 0);
  setText("card/discount/num", TextWords::get(480004, bag.discount));  // {}折

  setText("card/baseTxt", std::to_string(amountOf(bag.baseRewardList)));
  setText("card/extraTxt", std::to_string(amountOf(bag.extraRewardList)));
  for (const char* part : {"extraMark", "extraImg", "extraTxt", "extraCaption"})
    find(std::string("card/") + part)->setVisible(amountOf(bag.extraRewardList) > 0);

  setText("buyBtn", TextWords::get(480002, bag.priceLimit));  // ￥{} 购买
  onTap(find("buyBtn"), &GiftBagPanel::onBuy, bag.activityDbId, {.lockMs = 2000});
  ComponentUtils::renderAllGoods(goods_, bag.itemRewardList);

  drawDots();
  drawTime();
  preload();
}

void GiftBagPanel::drawDots() {
  bool isMany = bags_.size() > 1;
  for (const char* node : {"dots", "leftBtn", "rightBtn", "tipTxt"}) find(node)->setVisible(isMany);
  const auto shown = NodeUtils::showRow(dots_, "dot", bags_.size());
  if (place_ < shown.size()) current_.setX(shown[place_]->x());
}

void GiftBagPanel::drawTime() {
  const GiftBagInfo* bag = shown();
  bool isShown = bag && bag->showsTime();
  time_.setVisible(isShown);
  clock_.setVisible(isShown);
  if (!isShown) return;

  int64_t seconds = proxy<GiftBagProxy>().getTimeLeft(bag->activityDbId);
  time_.setText(seconds > 0 ? TimeUtils::getStandardFormatTimeString(seconds) : "0");
}

// The pictures of the neighbours are large, and may be needed next.
void GiftBagPanel::preload() {
  neighbours_.clear();
  for (size_t by : {size_t(1), bags_.size() - 1})  // one pack further, and all but one: the pack before
    neighbours_.push_back(Pictures::find(pictureOf(bags_[(place_ + by) % bags_.size()])));
}

void GiftBagPanel::turn(int by) {
  constexpr int faintOpacity = 80;
  constexpr float fadeTime = 0.3f;
  if (bags_.size() < 2) return;

  place_ = (place_ + bags_.size() + size_t(by)) % bags_.size();
  draw();
  goods_.jumpToTop();

  for (Node* node : std::initializer_list<Node*>{&picture_, &goods_}) {
    node->stopActions();
    node->setOpacity(faintOpacity);
    node->run(act::fadeIn(fadeTime));
  }

  for (const char* gold : {"card/baseImg", "card/extraImg"}) {
    Node& icon = find(gold);
    Effects::play("rgb-rmlb-yuanbao", icon, {.once = true}).setPosition(icon.width() / 2, icon.height() / 2);
  }
}

// The area for swipes lies over the card, whose icons hear the finger, too. A tap that slips a little turns nothing:
// the button beneath it would be another pack's.
FollowsFinger GiftBagPanel::onSwipe(const TouchEvent& event) {
  constexpr float swipeLength = 90;  // more than the width of an icon
  const int way = event.swiped(swipeLength);
  if (event.kind == TouchEvent::Release && way != 0) turn(-way);
  return swipe_.hitTest(event.start);
}

void GiftBagPanel::onBuy(int id) {
  const GiftBagInfo* bag = lookUp(bags_, id, &GiftBagInfo::activityDbId);
  if (bag) {
    proxy<GiftBagProxy>().buy(*bag);
  } else {
    say(Words::changedMeanwhile);
  }
}

// What the phone asks the player to pay is what he has read, here or in the question.
void GiftBagPanel::onGranted(const GiftBagGrant& grant) {
  const GiftBagOrder now{grant.order.giftType, grant.price};
  if (grant.price != grant.order.priceLimit) return Question::ask(this, &GiftBagPanel::atOtherPriceOffer, now);
  SDKManager::charge(now.priceLimit, now.giftType);
}

std::optional<Offer> GiftBagPanel::atOtherPriceOffer(const GiftBagOrder& order) const {
  if (!lookUp(bags_, order.giftType, &GiftBagInfo::type)) return {};  // it is sold out or over by now
  return Offer{.key = {order.giftType, order.priceLimit},
               .content = fmt::format("价格已变为￥{}，是否仍要购买？", order.priceLimit),
               .onYes = handler([order] { SDKManager::charge(order.priceLimit, order.giftType); })};
}
