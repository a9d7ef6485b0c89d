// The player's own legion and its members.
#pragma once
#include "game/proxy/basic_proxy.h"

struct LegionMineInfo {
  std::string name;
  int level = 0;
  int64_t myContribute = 0;  // what the player has earned by donations and not spent yet
  FIELDS(name, level, myContribute)
};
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
  const LegionMineInfo& getMineInfo() const { return mineInfo_; }
  std::vector<LegionMemberInfo> getMemberInfoList(bool withPlayer = true) const;
  int getMineJob() const;  // 0: none, or not told yet
  std::string getJobName(int job) const;
  void ask() const { send<220200>(); }

 private:
  struct MineAnswer;
  void onMine(const MineAnswer& answer);
  LegionMineInfo mineInfo_;
  std::map<Id, LegionMemberInfo> members_;
};
