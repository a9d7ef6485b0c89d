// The arena, where players fight each other's saved teams.
#pragma once
#include "game/proxy/basic_proxy.h"

struct ArenaInfo {
  static constexpr int REWARD = 1;                    // lastReward: one can be taken
  int challengetimes = 0, money = 0, lastReward = 0;  // challenges left, the price of another
  FIELDS(challengetimes, money, lastReward)
};

class ArenaProxy final : public BasicProxy {
 public:
  void initSyncData(const Message& snapshot) override;
  bool onGetIsSquire() const { return hasTeam_; }  // the player's own team is set
  bool havaTimesOrReward() const;                  // a reason to go there

 private:
  std::optional<ArenaInfo> info_;
  bool hasTeam_ = false;
};
