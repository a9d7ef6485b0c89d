#include "game/proxy/events/gift_bag_proxy.h"

namespace {
struct GiftBags {
  GiftBagDataInfo giftBagDataInfo;
  FIELDS(giftBagDataInfo)
};
struct Change {
  GiftBagInfo giftBagInfo;
  FIELDS(giftBagInfo)
};
}  // namespace

GiftBagProxy::GiftBagProxy() {
  onNet<430000>([this](const Change& push) {
    const GiftBagInfo& changed = push.giftBagInfo;
    auto held = std::ranges::find(bags_, changed.activityDbId, &GiftBagInfo::activityDbId);
    if (held == bags_.end()) return;
    changed.alreadyBuy == changed.buyLimit ? void(bags_.erase(held)) : void(*held = changed);
    MsgCenter::sendNotification(AppEvent::PROXY_GIFTBAGINFOS_UPDATE);
  });
  onNet<430001>([this](const GiftBags& answer) { setGiftBagInfos(answer.giftBagDataInfo); });
}

void GiftBagProxy::initSyncData(const Message& snapshot) {
  BasicProxy::initSyncData(snapshot);
  setGiftBagInfos(fromSnapshot<GiftBags>(snapshot).giftBagDataInfo);
}
void GiftBagProxy::resetAttr() {
  BasicProxy::resetAttr();
  bags_.clear();
}

// The list is asked for again when the first of them ends or the next one comes.
void GiftBagProxy::setGiftBagInfos(const GiftBagDataInfo& data) {
  bags_ = data.giftBagInfos;
  int next = std::max(0, data.nextOpenTime);
  for (const GiftBagInfo& bag : bags_)
    if (bag.durationTime > 0 && (next == 0 || bag.durationTime < next)) next = bag.durationTime;
  pushRemainTime("giftBags", next, 430001, &GiftBagProxy::askAgain);
  MsgCenter::sendNotification(AppEvent::PROXY_GIFTBAGINFOS_UPDATE);
}
