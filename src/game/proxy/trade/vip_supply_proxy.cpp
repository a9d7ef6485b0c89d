#include "game/proxy/trade/vip_supply_proxy.h"

#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/say.h"
#include "game/words.h"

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
struct Taken {
  int rs = 0, receiveDay = 0;
  FIELDS(rs, receiveDay)
};
struct TakeRequest {
  int receiveDay = 0;
  FIELDS(receiveDay)
};

constexpr auto kOffer = "vipSupply";  // the countdown until the offer ends

bool isVip() { return proxy<VipProxy>().getVipLevel() > 0; }

}  // namespace

VipSupplyProxy::VipSupplyProxy() {
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &VipSupplyProxy::onRoleChanged));
  onGranted<GET_SUPPLY>([this](const Answer& answer) { setInfo(answer.info); });
  onGranted<TAKE_GIFT>([this](const Taken& answer) {
    const int day = answer.receiveDay;
    if (day > 0 && day <= int(info_.receiveTimes.size())) info_.receiveTimes[size_t(day - 1)] = VipSupplyInfo::TAKEN;
    say(Words::received);
    MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_VIPSUPPLY_POINT);
  });
}

void VipSupplyProxy::initSyncData(const Message& snapshot) { setInfo(fromSnapshot<Snapshot>(snapshot).vipSupplyInfo); }
void VipSupplyProxy::afterInitSyncData(const Message&) { wasVip_ = isVip(); }
void VipSupplyProxy::resetAttr() { info_ = {}; }

void VipSupplyProxy::setInfo(const VipSupplyInfo& info) {
  info_ = info;
  pushRemainTime(kOffer, std::max(0, info.remainingTime), handler(this, &VipSupplyProxy::onOfferEnded));
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_VIPSUPPLY_POINT);
}

// The offer ends by the client's own clock: the server isn't asked.
void VipSupplyProxy::onOfferEnded() {
  if (!isVip()) MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_VIPSUPPLY_TIMECOMPLEC);
  MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_VIPSUPPLY_POINT);
}

// The first VIP level opens the days, and the server doesn't say so by itself.
void VipSupplyProxy::onRoleChanged(const RoleInfoChange& change) {
  if (!change.has(PlayerPowerDefine::POWER_vipLevel)) return;
  const bool hasBecomeVip = !wasVip_ && isVip();
  wasVip_ = isVip();
  if (hasBecomeVip) query<GET_SUPPLY>();
}

// Before the player has reached the first VIP level, the offer lasts while he has time for that. Then it lasts until he
// has taken the gifts of all days.
bool VipSupplyProxy::isOnOffer() const {
  const auto& days = info_.receiveTimes;
  bool isBegun = std::ranges::any_of(days, [](int day) { return day != VipSupplyInfo::AHEAD; });
  bool isDone = std::ranges::all_of(days, [](int day) { return day == VipSupplyInfo::TAKEN; });  // also without days
  return !isDone && (isBegun || getRemainTime(kOffer) > 0);
}

int64_t VipSupplyProxy::getTime() const { return getRemainTime(kOffer); }

int VipSupplyProxy::getState(int day) const {
  const bool isListed = day > 0 && day <= int(info_.receiveTimes.size());
  return isListed ? info_.receiveTimes[size_t(day - 1)] : VipSupplyInfo::AHEAD;
}

bool VipSupplyProxy::take(int day) { return requestFree<TAKE_GIFT>(TakeRequest{day}); }
