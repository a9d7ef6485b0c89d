// The arena, where players fight each other's saved teams.
#pragma once
#include "game/proxy/basic_proxy.h"

class ArenaProxy final : public BasicProxy {
 public:
  void initSyncData(const Message& snapshot) override;
  bool onGetIsSquire() const { return hasTeam_; }  // the player's own team is set

 private:
  bool hasTeam_ = false;
};
