// The VIP supply: the first VIP level brings a gift on each of a few days, if the player reaches it in time. The gifts
// wait until he takes them.
#pragma once
#include "game/proxy/basic_proxy.h"

struct RoleInfoChange;

struct VipSupplyInfo {
  enum { AHEAD, READY, TAKEN };   // the states of a day's gift
  int remainingTime = 0;          // seconds left to reach the first VIP level
  std::vector<int> receiveTimes;  // the state of each day's gift
  FIELDS(remainingTime, receiveTimes)
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_VIPSUPPLY_POINT;        // after every change
inline constexpr Event<> PROXY_UPDATE_VIPSUPPLY_TIMECOMPLEC;  // the time to reach the first VIP level is over
}  // namespace AppEvent

class VipSupplyProxy final : public BasicProxy {
 public:
  static constexpr int DAYS = 5;
  VipSupplyProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message&) override;
  void resetAttr() override;
  void resetCountSyncData() override { query<GET_SUPPLY>(); }  // each day brings the next gift

  bool isOnOffer() const;
  int64_t getTime() const;      // seconds left to reach the first VIP level
  int getState(int day) const;  // the days count from 1
  int getReadyDays() const { return int(std::ranges::count(info_.receiveTimes, VipSupplyInfo::READY)); }
  bool take(int day);

  // What the server is asked.
  enum Command { GET_SUPPLY = 380000, TAKE_GIFT = 380001 };

 private:
  void onRefused() override { query<GET_SUPPLY>(); }
  void setInfo(const VipSupplyInfo& info);
  void onRoleChanged(const RoleInfoChange& change);
  void onOfferEnded();

  VipSupplyInfo info_;
  bool wasVip_ = false;  // so that the first VIP level is noticed
};
