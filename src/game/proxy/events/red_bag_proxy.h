// The server's red bags: each holds some shares, which the player opens one at a time with a pause in between.
#pragma once
#include "game/game_power_config.h"
#include "game/proxy/basic_proxy.h"

struct NewRedBagInfo {
  int id = 0, num = 0;         // shares that are left
  int time = 0, endTime = 0;   // seconds until it ends; endTime 0: it has ended
  FIELDS(id, num, time, endTime)
};

namespace AppEvent {
inline constexpr ProxyEvent<> PROXY_UPDATE_REDBAGINFOS{"proxy_update_redbaginfos"};
inline constexpr ProxyEvent<std::vector<RewardItem>> PROXY_REDBAGI_OPEN{"proxy_redbagi_open"};  // what was in it
}  // namespace AppEvent

class RedBagProxy final : public BasicProxy {
 public:
  RedBagProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  const std::map<int, NewRedBagInfo>& getNewRedBagInfos() const { return redBags_; }  // by id
  int getCoolingTime(int id) const;  // seconds until the next share can be opened
  void open(int id) const;

 private:
  void store(const NewRedBagInfo& redBag);
  void remove(int id);
  void onEnd(const std::vector<int>& ids);
  std::map<int, NewRedBagInfo> redBags_;
};
