// Cards that are paid for once and give something every day.
#pragma once
#include "game/proxy/basic_proxy.h"

struct ChargeCardInfo {
  int id = 0;           // a row of ChargeCardConfig
  int remainTimes = 0;  // for how many days it still gives something
  int isGet = 0;        // 1: today's reward was taken
  FIELDS(id, remainTimes, isGet)
};
struct ChargeCardOpenInfo {
  std::vector<int> id;                         // the cards that are for sale
  std::vector<ChargeCardInfo> chargeCardInfo;  // those that the player has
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

  int getWeekCardOpenInfo() const;                // the week card that is for sale; 0: none
  const ChargeCardInfo* getWeekCardInfo() const;  // the player's week card; null: he has none
  bool isRewardReady() const;
  // Asks whether the player may pay for the card: PROXY_ACTIVITY_CANBUY_WEEKCARD.
  bool buy(int id) { return request<ORDER>(IdRequest{id}); }
  bool takeReward(int id) { return requestFree<TAKE_REWARD>(IdRequest{id}); }

  // What the server is asked, and what it tells by itself.
  enum Command { ORDER = 490000, TAKE_REWARD = 490001, CARDS_CHANGED = 490002 };

 private:
  void notifyScreens();

  ChargeCardOpenInfo cards_;
};
