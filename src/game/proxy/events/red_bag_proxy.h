// The server's red bags: each holds some shares, which the player opens one at a time with a pause in between. And those
// that he hands out himself.
#pragma once
#include "game/game_power_config.h"
#include "game/proxy/basic_proxy.h"

struct NewRedBagInfo {
  int id = 0, num = 0;        // shares that are left
  int time = 0, endTime = 0;  // seconds until it ends; endTime 0: it has ended
  FIELDS(id, num, time, endTime)
};

// A red packet from the bag, for others.
struct RedPacketGift {
  enum Channel { PRIVATE, WORLD, LEGION };
  int itemId = 0;
  int channel = WORLD;
  std::string name = {};  // to whom, of a private one
  FIELDS(itemId, channel, name)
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
  void give(const RedPacketGift& gift) const { send<540000>(gift); }

 private:
  void store(const NewRedBagInfo& redBag);
  void remove(int id);
  void onEnd(const std::vector<int>& ids);
  std::map<int, NewRedBagInfo> redBags_;
};
