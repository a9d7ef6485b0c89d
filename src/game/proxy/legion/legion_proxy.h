// The player's own legion.
#pragma once
#include "game/proxy/basic_proxy.h"

struct LegionMineInfo {
  std::string name;
  int level = 0;
  int64_t myContribute = 0;  // what the player has earned by donations and not spent yet
  FIELDS(name, level, myContribute)
};

namespace AppEvent {
inline constexpr ProxyEvent<> PROXY_LEGION_INFO_UPDATE{"proxy_legion_info_update"};
}

class LegionProxy final : public BasicProxy {
 public:
  LegionProxy();
  void resetAttr() override;
  const LegionMineInfo& getMineInfo() const { return mineInfo_; }
  void ask() const { send<220200>(); }

 private:
  struct MineAnswer;
  void onMine(const MineAnswer& answer);
  LegionMineInfo mineInfo_;
};
