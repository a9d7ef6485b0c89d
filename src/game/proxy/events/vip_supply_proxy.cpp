#include "game/proxy/events/vip_supply_proxy.h"

namespace {
struct Snapshot {
  VipSupplyInfo vipSupplyInfo;
  FIELDS(vipSupplyInfo)
};
struct Answer {
  int rs = 0;
  VipSupplyInfo info;
  FIELDS(rs, info)
};
constexpr auto offer = "vipSupply";
}  // namespace

VipSupplyProxy::VipSupplyProxy() {
  onGranted<380000>([this](const Answer& answer) { setInfo(answer.info); });
}
void VipSupplyProxy::initSyncData(const Message& snapshot) {
  BasicProxy::initSyncData(snapshot);
  setInfo(fromSnapshot<Snapshot>(snapshot).vipSupplyInfo);
}
void VipSupplyProxy::resetAttr() {
  BasicProxy::resetAttr();
  info_ = {};
}

void VipSupplyProxy::setInfo(const VipSupplyInfo& info) {
  info_ = info;
  pushRemainTime(offer, std::max(0, info.remainingTime), 380000, &VipSupplyProxy::onEnd);
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_VIPSUPPLY_POINT);
}
void VipSupplyProxy::onEnd() {
  pushRemainTime(offer, 0);
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_VIPSUPPLY_POINT);
}

// Once a day was reached, it lasts until all are taken; until then, while time is left.
bool VipSupplyProxy::isOnOffer() const {
  const auto& days = info_.receiveTimes;
  bool isBegun = std::ranges::any_of(days, [](int day) { return day != VipSupplyInfo::AHEAD; });
  bool isDone = std::ranges::all_of(days, [](int day) { return day == VipSupplyInfo::TAKEN; });  // also without days
  return !isDone && (isBegun || getRemainTime(offer) > 0);
}
