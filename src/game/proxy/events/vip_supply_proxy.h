// Some days of gifts for players with a VIP level; the others see for how long they are still offered.
#pragma once
#include "game/proxy/basic_proxy.h"

struct VipSupplyInfo {
  enum { AHEAD, READY, TAKEN };
  int remainingTime = 0;
  std::vector<int> receiveTimes;  // the state of each day
  FIELDS(remainingTime, receiveTimes)
};

namespace AppEvent {
inline constexpr ProxyEvent<> PROXY_UPDATE_VIPSUPPLY_POINT{"proxy_update_vipsupply_point"};
}

class VipSupplyProxy final : public BasicProxy {
 public:
  VipSupplyProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override { send<380000>(); }

  bool isOnOffer() const;
  int getReadyDays() const { return int(std::ranges::count(info_.receiveTimes, VipSupplyInfo::READY)); }

 private:
  void setInfo(const VipSupplyInfo& info);
  void onEnd();
  VipSupplyInfo info_;
};
