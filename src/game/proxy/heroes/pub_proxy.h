// The tavern, where feasts draw heroes and treasure.
#pragma once
#include "game/proxy/basic_proxy.h"

class PubProxy final : public BasicProxy {
 public:
  static constexpr int norItem = 4014, speItem = 4042;  // tokens for a banquet and for a feast

  PubProxy();
  void initSyncData(const Message& snapshot) override;
  int getPubFreeData(int kind) const { return free_.at(size_t(kind) - 1); }  // free draws left: 1 banquet, 2 feast

 private:
  int redPoint() const;
  std::array<int, 2> free_{};
};
