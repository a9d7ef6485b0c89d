// The player's friends, and the places of the world map that he has marked.
#pragma once
#include "game/proxy/basic_proxy.h"

struct FriendInfo {
  Id playerId;
  std::string name;
  int level = 0, iconId = 0, pendantId = 0;
  int blessState = 0;  // 1: blessed today
  FIELDS(playerId, name, level, iconId, pendantId, blessState)
};

struct RecentContact {
  Id playerId;
  std::string name;
  int iconId = 0;
  FIELDS(playerId, name, iconId)
};

// A marked place: another player's city, or a resource point.
struct WorldCollectionInfo {
  static constexpr int TAGS = 3;
  enum Kind { CITY, RESOURCE };
  std::string name = {};
  int tileX = 0, tileY = 0, level = 0;
  int isPerson = CITY;         // a Kind, for all its name
  std::vector<int> tags = {};  // 1 to TAGS, ascending
  int iconId = 0;              // his head
  int buildingType = 0;        // the icon of the kind of resource
  int64_t power = 0;
  std::string legionName = {};
  Id playerId = {};
  FIELDS(name, tileX, tileY, level, isPerson, tags, iconId, buildingType, power, legionName, playerId)
};

namespace AppEvent {
inline constexpr ProxyEvent<> PROXY_FRIEND_INFO_UPDATE{"proxy_friend_info_update"};
inline constexpr ProxyEvent<> PROXY_RECENT_CONTACTS{"proxy_recent_contacts"};
}  // namespace AppEvent

class FriendProxy final : public BasicProxy {
 public:
  FriendProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message& snapshot) override;
  void resetAttr() override;
  const std::map<Id, FriendInfo>& getFriends() const { return friends_; }
  bool isFriend(Id playerId) const { return friends_.contains(playerId); }
  void addFriendReq(Id playerId) const;
  void removeFriendReq(Id playerId) const;

  // With whom the player had to do of late, as the server told when it was asked last.
  void askRecentContacts() const { send<20400>(); }
  const std::vector<RecentContact>& getRecentContacts() const { return recent_; }

  // Marked places. They are kept by the server as one note, written whole.
  void updateWorldCollectionInfo(const WorldCollectionInfo& info, bool isSaved);
  void delWorldCollectionInfo(const WorldCollectionInfo& info);  // not saved yet
  void synWorldCollectionInfo(bool tellsPlayer = false);         // if anything has changed
  std::vector<WorldCollectionInfo> getWorldCollectionsByIsPerson(WorldCollectionInfo::Kind kind) const;
  std::vector<WorldCollectionInfo> getWorldCollectBySelect(
      const std::vector<int>& tags) const;  // that bear all of them

 private:
  using CollectionKey = std::tuple<std::string, int, int>;
  static CollectionKey keyOf(const WorldCollectionInfo& info) { return {info.name, info.tileX, info.tileY}; }
  std::map<Id, FriendInfo> friends_;
  std::vector<RecentContact> recent_;
  std::map<CollectionKey, WorldCollectionInfo> collections_;
  bool isUnsaved_ = false;
};
