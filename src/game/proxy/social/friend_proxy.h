// The player's friends.
#pragma once
#include "game/proxy/basic_proxy.h"

struct FriendInfo {
  Id playerId;
  std::string name;
  int level = 0, iconId = 0, pendantId = 0;
  int blessState = 0;  // 1: blessed today
  FIELDS(playerId, name, level, iconId, pendantId, blessState)
};

namespace AppEvent {
inline constexpr ProxyEvent<> PROXY_FRIEND_INFO_UPDATE{"proxy_friend_info_update"};
}

class FriendProxy final : public BasicProxy {
 public:
  FriendProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  const std::map<Id, FriendInfo>& getFriends() const { return friends_; }
  bool isFriend(Id playerId) const { return friends_.contains(playerId); }
  void addFriendReq(Id playerId) const;
  void removeFriendReq(Id playerId) const;

 private:
  std::map<Id, FriendInfo> friends_;
};
