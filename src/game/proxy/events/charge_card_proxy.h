// Cards that are paid for once and give something every day.
#pragma once
#include "game/proxy/basic_proxy.h"

struct ChargeCardInfo {
  int id = 0;
  int remainTimes = 0;  // days
  int isGet = 0;        // 1: taken today
  FIELDS(id, remainTimes, isGet)
};
struct ChargeCardOpenInfo {
  std::vector<int> id;                         // for sale
  std::vector<ChargeCardInfo> chargeCardInfo;  // the player's own
  FIELDS(id, chargeCardInfo)
};

namespace AppEvent {
inline constexpr Event<> PROXY_ACTIVITY_WEEKCARD_UPDATE;
inline constexpr Event<int> PROXY_ACTIVITY_CANBUY_WEEKCARD;  // the card that the player may pay for now
}  // namespace AppEvent

class ChargeCardProxy final : public BasicProxy {
 public:
  ChargeCardProxy();
  void initSyncData(const Message& snapshot) override;
  void resetCountSyncData() override;
  void resetAttr() override;

  int getWeekCardOpenInfo() const;                // the one for sale; 0: none
  const ChargeCardInfo* getWeekCardInfo() const;  // the player's
  bool isRewardReady() const;
  bool buy(int id) { return ask<490000>(WhichOne{id}); }  // the server allows it before anything is paid
  bool takeReward(int id) { return askGift<490001>(WhichOne{id}); }

 private:
  void tell();
  ChargeCardOpenInfo cards_;
};
