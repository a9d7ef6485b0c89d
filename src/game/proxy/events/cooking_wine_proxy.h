// Wine cooking, a limited activity: two heroes at a table come to like each other better with every cup.
#pragma once
#include "framework/table.h"
#include "game/proxy/events/activity_records.h"

struct CookSeatInfo {
  int pos = 0;       // 1 left, 2 right
  int typeId = 0;    // the hero
  int fidelity = 0;  // how much he likes the other one
  FIELDS(pos, typeId, fidelity)
};
struct CookInfo {
  int activityId = 0;
  int free = 0;  // free cups used today
  std::vector<CookSeatInfo> info = {};
  int64_t integral = 0;  // points
  FIELDS(activityId, free, info, integral)

  CookSeatInfo seat(int pos) const {  // an empty seat has no hero
    const CookSeatInfo* found = lookUp(info, pos, &CookSeatInfo::pos);
    return found ? *found : CookSeatInfo{pos};
  }
};
struct Seated {
  int activityId = 0, pos = 0;
};
struct Toast {
  int activityId = 0;
  std::vector<RewardItem> rewardList = {};
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_COOKINFO;  // after every change
inline constexpr Event<Seated> PROXY_CLOSE_COOKSELECTPANEL;
inline constexpr Event<Toast> PROXY_AFTER_TOAST;
}  // namespace AppEvent

class CookingProxy final : public ActivityRecords<&CookInfo::activityId> {
 public:
  enum Times { FREE = 0, ONE = 1, FIVE = 5 };

  CookingProxy();
  int getPrice(int activityId, Times times) const;
  int getCookFreeTime(int activityId) const;         // the free cups that are left today
  std::vector<int> getGuests(int activityId) const;  // heroes who can be asked: the player's own first

  bool seat(int activityId, int pos, int hero);
  bool toast(int activityId, Times times);

  // What the server is asked.
  enum Command { SEAT_HERO = 230033, TOAST = 230034 };

 private:
  void onNewDay(CookInfo& cook) const override { cook.free = 0; }
  int badge(const CookInfo& cook) const override { return getCookFreeTime(cook.activityId); }
  void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_COOKINFO); }
};
