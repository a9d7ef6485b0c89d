// Red packets of three kinds, which names tell apart:
// - `RedBag`: from the server. Each holds some shares, which the player opens one at a time with a pause in between.
// - `RedPacket`: what players hand out in the chat, one share for each who is quick enough.
// - `RedPackage`: what the server announces in the chat. It holds coins for the activity of red_packet_proxy.h.
#pragma once
#include "game/game_power_config.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/social/chat_proxy.h"

struct NewRedBagInfo {
  int id = 0;
  int num = 0;      // shares that are left
  int time = 0;     // seconds until it ends
  int endTime = 0;  // 0: it has ended. `time` tells when it ends
  FIELDS(id, num, time, endTime)
};

// A red packet from the bag, for others.
struct RedPacketGift {
  enum Channel { PRIVATE, WORLD, LEGION };
  int itemId = 0;
  int channel = WORLD;
  std::string name = {};  // the player to whom a private one goes
  FIELDS(itemId, channel, name)
};

struct RedPacketReward {
  int typeid_ = 0;
  int64_t num = 0;
  FIELDS(typeid_, num)
};
struct RedPacketGrabInfo {
  std::string name;
  int64_t time = 0;
  RedPacketReward reward;
  int icon = 0;
  Id playerId;
  FIELDS(name, time, reward, icon, playerId)
};
// Who has got coins from a package, and how many the player has got.
struct RedPackageView {
  struct Grab {
    std::string name;
    int64_t num = 0;
    FIELDS(name, num)
  };
  std::vector<Grab> rbrInfo;  // who has got something
  std::string name;           // who gave the package
  int64_t showNum = 0;        // what the player has got; 0: nothing
};

// What the player got when he reached into a packet.
struct PersonRedPacketView {
  static constexpr int EMPTY = -5;
  int errorCode = 0;
  ChatInfo line;                        // the chat line that it came with
  std::vector<RedPacketGrabInfo> info;  // who has got something, the first one first
  RedPacketReward reward;               // what the player got, now or earlier; num 0: nothing
  Id bestHand = {};                     // who got the largest share; nobody while shares are left
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_REDBAGINFOS;
inline constexpr Event<std::vector<RewardItem>> PROXY_REDBAGI_OPEN;  // what was in it
inline constexpr Event<PersonRedPacketView> PROXY_SHOW_PERSON_RED_VIEW;
inline constexpr Event<RedPackageView> PROXY_SHOW_REDPKGVIEW;
}  // namespace AppEvent

class RedBagProxy final : public BasicProxy {
 public:
  RedBagProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  const std::map<int, NewRedBagInfo>& getNewRedBagInfos() const { return redBags_; }  // by id
  int getCoolingTime(int id) const;  // seconds until the next share can be opened
  bool open(int id);
  bool give(const RedPacketGift& gift) { return request<GIVE_PACKET>(gift); }
  // Grabs the packet of a chat line. Answered by PROXY_SHOW_PERSON_RED_VIEW.
  void grabPlayersPacket(const ChatInfo& line);
  // Answered by PROXY_SHOW_REDPKGVIEW.
  void grabServersPacket(int64_t id, const std::string& from) {
    requestFreeWithContext<GRAB_SERVERS_PACKET>(from, WhichPackage{id});
  }

  // What the server is asked, and what it tells by itself.
  enum Command {
    GRAB_SERVERS_PACKET = 230018,
    OPEN_SHARE = 230027,
    RED_BAG_CHANGED = 230028,
    SHARES_CHANGED = 230029,
    GIVE_PACKET = 540000,
    GRAB_PLAYERS_PACKET = 540001
  };

 private:
  struct WhichPackage {
    int64_t Id = 0;
    FIELDS(Id)
  };
  struct GrabAnswer;
  void onGrabbed(const GrabAnswer& answer, const ChatInfo& line);
  void updateRedBags(const std::vector<NewRedBagInfo>& redBags);
  void storeRedBag(const NewRedBagInfo& redBag);
  void removeRedBag(int id);

  std::map<int, NewRedBagInfo> redBags_;
};
