#include "game/proxy/trade/gift_bag_proxy.h"

#include "framework/timer_manager.h"
#include "platform/core/phone_bridge.h"

namespace {

constexpr int kNextPack = 0;  // in place of a pack's id: for the countdown until the next pack comes

struct GiftBags {
  GiftBagDataInfo giftBagDataInfo;
  FIELDS(giftBagDataInfo)
};
struct Change {
  GiftBagInfo giftBagInfo;
  FIELDS(giftBagInfo)
};
struct OrderAnswer {
  int rs = 0;
  std::optional<int> priceLimit;
  FIELDS(rs, priceLimit)
};

}  // namespace

GiftBagProxy::GiftBagProxy() {
  onMessage<PACK_CHANGED>([this](const Change& push) {
    const GiftBagInfo& changed = push.giftBagInfo;
    auto bag = std::ranges::find(bags_, changed.activityDbId, &GiftBagInfo::activityDbId);
    if (bag == bags_.end()) return;

    const bool isSoldOut = changed.alreadyBuy >= changed.buyLimit;
    if (isSoldOut) {
      removeRemainTime(keyOf(changed.activityDbId));
      bags_.erase(bag);
    } else {
      *bag = changed;
    }
    MsgCenter::sendNotification(AppEvent::PROXY_GIFTBAGINFOS_UPDATE);
  });

  onMessage<GET_PACKS>([this](const GiftBags& answer) { setGiftBagInfos(answer.giftBagDataInfo); });
  onGranted<ORDER_PACK>([](const OrderAnswer& answer, const GiftBagOrder& order) {
    MsgCenter::sendNotification(AppEvent::PROXY_GIFTBAG_CAN_BUY, {order, answer.priceLimit.value_or(order.priceLimit)});
  });
}

void GiftBagProxy::initSyncData(const Message& snapshot) {
  setGiftBagInfos(fromSnapshot<GiftBags>(snapshot).giftBagDataInfo);
}

void GiftBagProxy::resetAttr() { bags_.clear(); }

// The list of packs is asked for again when one of them ends or the next one comes.
void GiftBagProxy::setGiftBagInfos(const GiftBagDataInfo& data) {
  for (const GiftBagInfo& bag : bags_) removeRemainTime(keyOf(bag.activityDbId));

  bags_ = data.giftBagInfos;
  std::ranges::stable_sort(bags_, {}, [](const GiftBagInfo& bag) { return std::pair(bag.startTime, bag.sort); });

  const auto onEnd = handler(this, &GiftBagProxy::onBagEnded);
  for (const GiftBagInfo& bag : bags_) pushRemainTime(keyOf(bag.activityDbId), std::max(0, bag.durationTime), onEnd);
  pushRemainTime(keyOf(kNextPack), std::max(0, data.nextOpenTime), onEnd);
  MsgCenter::sendNotification(AppEvent::PROXY_GIFTBAGINFOS_UPDATE);
}

// Asks the server a little later: if it rounds the seconds down, it doesn't have the next pack yet at the countdown's
// end, and doesn't tell of it by itself.
void GiftBagProxy::onBagEnded() {
  constexpr int delay = 2000;  // ms
  TimerManager::addOnce(delay, handler(this, &GiftBagProxy::askBags));
}

void GiftBagProxy::askBags() { query<GET_PACKS>(); }

std::vector<GiftBagInfo> GiftBagProxy::getGiftBagFilterInfos() const {
  const size_t most = runsOn(Phone::IOS) ? 50 : 5;
  const size_t shown = std::min(most, bags_.size());
  return {bags_.begin(), bags_.begin() + std::ptrdiff_t(shown)};
}

bool GiftBagProxy::buy(const GiftBagInfo& bag) { return request<ORDER_PACK>(GiftBagOrder{bag.type, bag.priceLimit}); }
