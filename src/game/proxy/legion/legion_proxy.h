// The player's own legion: its members.
#pragma once
#include "game/proxy/basic_proxy.h"

struct LegionMemberInfo {
  Id id;  // the player's
  std::string name;
  int level = 0, vipLevel = 0, iconId = 0, pendantId = 0, job = 0;
  int64_t capacity = 0;  // fighting power
  FIELDS(id, name, level, vipLevel, iconId, pendantId, job, capacity)
};

namespace AppEvent {
inline constexpr ProxyEvent<> PROXY_LEGION_INFO_UPDATE{"proxy_legion_info_update"};
}

class LegionProxy final : public BasicProxy {
 public:
  LegionProxy();
  void resetAttr() override;

  void askForLegion() const { send<220200>(); }
  std::vector<LegionMemberInfo> getMemberInfoList(bool withPlayer = true) const;

 private:
  std::map<Id, LegionMemberInfo> members_;
};
