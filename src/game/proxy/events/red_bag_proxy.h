// Red packets of three kinds:
// - `RedBag`: the server's. Each holds some shares, which the player opens one at a time with a pause in between.
// - `RedPacket`: what players hand out in the chat, one share for each who is quick enough.
// - `RedPackage`: what the server announces in the chat. It holds coins for the activity of red_packet_proxy.h.
#pragma once
#include "game/game_power_config.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/social/chat_proxy.h"

struct NewRedBagInfo {
  int id = 0, num = 0;        // shares that are left
  int time = 0, endTime = 0;  // time: seconds until it ends. endTime: 0 if it has ended, else above 0
  FIELDS(id, num, time, endTime)
};

// A red packet from the bag, for others.
struct RedPacketGift {
  enum Channel { PRIVATE, WORLD, LEGION };
  int itemId = 0;
  int channel = WORLD;
  std::string name = {};  // to whom a private one goes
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
  std::vector<Grab> rbrInfo;
  std::string name;     // who gave it
  int64_t showNum = 0;  // 0: nothing
};

// What the player got when he reached into a packet.
struct PersonRedPacketView {
  static constexpr int EMPTY = -5;
  int errorCode = 0;
  ChatInfo line;                        // the chat line that it came with
  std::vector<RedPacketGrabInfo> info;  // who has got something, the first one first
  RedPacketReward reward;               // the player's, also of an earlier time; num 0: nothing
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
  bool give(const RedPacketGift& gift) { return ask<540000>(gift); }
  void grabPlayersPacket(const ChatInfo& line);  // the packet of a chat line; answered by PROXY_SHOW_PERSON_RED_VIEW
  // Answered by PROXY_SHOW_REDPKGVIEW.
  void grabServersPacket(int64_t id, const std::string& from) { askGiftAbout<230018>(from, WhichPackage{id}); }

 private:
  struct WhichPackage {
    int64_t Id = 0;
    FIELDS(Id)
  };
  struct GrabAnswer;
  void onGrabbed(const GrabAnswer& answer, const ChatInfo& line);
  void take(const std::vector<NewRedBagInfo>& redBags);
  void store(const NewRedBagInfo& redBag);
  void remove(int id);
  void onEnd(const std::vector<int>& ids);
  std::map<int, NewRedBagInfo> redBags_;
};
