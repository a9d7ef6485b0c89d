// What the player gets for logging in: a gift on each of the first thirty days, a draw of the reel on each later one.
#pragma once
#include "game/game_power_config.h"
#include "game/proxy/basic_proxy.h"

struct OpenServerData {
  // How many days the player has reached. After the last day it tells of the daily reel instead. 0: the reel waits;
  // -1: it was drawn today.
  int allDay = 0;
  std::vector<int> canGet;  // the days whose gifts wait
  int type = 0;             // 2: the first thirty days are over
  FIELDS(allDay, canGet, type)

  enum DayState { TAKEN, AHEAD, CAN_TAKE };
  DayState getState(int day) const {
    if (std::ranges::find(canGet, day) != canGet.end()) return CAN_TAKE;
    return allDay <= 0 || day <= allDay ? TAKEN : AHEAD;
  }
  bool isReelNext() const { return allDay <= 0 && canGet.empty(); }  // gifts that still wait come first
};
struct ReelAnswer {
  struct Prize {  // the reel has three columns, with a prize from each
    int power = 0, itemId = 0, num = 0;
    FIELDS(power, itemId, num)
  };
  int rs = 0;
  std::vector<Prize> rewardInfo;
  FIELDS(rs, rewardInfo)

  std::vector<RewardItem> rewards() const {
    std::vector<RewardItem> all;
    for (const Prize& prize : rewardInfo) all.push_back({prize.power, prize.itemId, prize.num});
    return all;
  }
};

namespace AppEvent {
inline constexpr Event<> PROXY_OPENSERVERGIFT_INFO_UPDATE;
inline constexpr Event<ReelAnswer> PROXY_EVERYDAYLOGGIFT_INFO_UPDATE;
}  // namespace AppEvent

class OpenServerGiftProxy final : public BasicProxy {
 public:
  OpenServerGiftProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;

  const std::optional<OpenServerData>& getOpenServerData() const { return openServerData_; }
  bool takeDayGift(int day);
  enum class Reel { SHOW, DRAW };
  bool askReel(Reel action);  // answered by PROXY_EVERYDAYLOGGIFT_INFO_UPDATE

  // What the server is asked.
  enum Command { TAKE_DAY_GIFT = 20015, ASK_REEL = 20016 };

 private:
  void notifyScreens();
  int countGifts() const;

  std::optional<OpenServerData> openServerData_;
};
