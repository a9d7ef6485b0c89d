#include "game/proxy/events/cooking_wine_proxy.h"

#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/winnings.h"

namespace {

struct Cooks {
  std::vector<CookInfo> cookInfos;
  FIELDS(cookInfos)
};
struct SeatRequest {
  int activityId = 0, pos = 0, typeId = 0;
  FIELDS(activityId, pos, typeId)
};
struct SeatAnswer {
  int rs = 0, activityId = 0, pos = 0, typeId = 0;
  FIELDS(rs, activityId, pos, typeId)
};
struct ToastRequest {
  int activityId = 0, times = 0;
  FIELDS(activityId, times)
};
struct ToastAnswer {
  int rs = 0;
  std::vector<CookSeatInfo> info;
  int64_t integral = 0;
  std::vector<RewardItem> rewardList;
  FIELDS(rs, info, integral, rewardList)
};

}  // namespace

CookingProxy::CookingProxy() : ActivityRecords(ActivityDefine::LIMIT_COOKINGWINE_ID, &Cooks::cookInfos) {
  onGranted<SEAT_HERO>([this](const SeatAnswer& answer) {
    auto& seats = editRecord(answer.activityId).info;
    std::erase_if(seats, [&](const CookSeatInfo& seat) { return seat.pos == answer.pos; });
    seats.push_back({answer.pos, answer.typeId});
    notifyScreens();
    MsgCenter::sendNotification(AppEvent::PROXY_CLOSE_COOKSELECTPANEL, {answer.activityId, answer.pos});
  });

  onGranted<TOAST>([this](const ToastAnswer& answer, const ToastRequest& request) {
    CookInfo& cook = editRecord(request.activityId);
    if (request.times == FREE) ++cook.free;
    cook.info = answer.info;
    cook.integral = answer.integral;
    const Toast toast{request.activityId, answer.rewardList};
    showWinnings(AppEvent::PROXY_AFTER_TOAST, toast, toast.rewardList);
    notifyScreens();
  });

  followRole({PlayerPowerDefine::POWER_vipLevel});  // the first rank of the nobles brings free cups
}

int CookingProxy::getPrice(int activityId, Times times) const {
  return LimitedActivityProxy::getPrice(getRules(activityId), "onePrice", times);
}

int CookingProxy::getCookFreeTime(int activityId) const {
  const bool isNoble = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_vipLevel) > 0;
  const int freeCups = getRules(activityId).num(isNoble ? "vFreeTimes" : "freeTimes");
  return freeLeft(activityId, freeCups, recordOf(activityId).free);
}

std::vector<int> CookingProxy::getGuests(int activityId) const {
  const auto& heroes = proxy<HeroProxy>();
  auto isOwned = [&heroes](int hero) { return heroes.findHeroWithTypeId(hero); };
  std::vector<int> guests;
  for (int hero : getRules(activityId).cells<int>("changeHero")) {
    const bool isKnownToPlayer = isOwned(hero) || heroes.getHeroPieceNumByID(hero) > 0;
    const bool isSeated = lookUp(recordOf(activityId).info, hero, &CookSeatInfo::typeId);
    if (isKnownToPlayer && !isSeated) guests.push_back(hero);
  }
  std::ranges::sort(guests, std::greater(), [&](int hero) { return std::pair(isOwned(hero), hero); });
  return guests;
}

bool CookingProxy::seat(int activityId, int pos, int hero) {
  return request<SEAT_HERO>(SeatRequest{activityId, pos, hero});
}
bool CookingProxy::toast(int activityId, Times times) { return request<TOAST>(ToastRequest{activityId, times}); }
