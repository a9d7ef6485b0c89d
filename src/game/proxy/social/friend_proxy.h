// The player's friends, the blessings that they send each other once a day, and the places of the world map that he has
// marked.
#pragma once
#include "framework/look_up.h"
#include "game/proxy/basic_proxy.h"

struct FriendInfo {
  Id playerId;
  std::string name;
  int level = 0, iconId = 0, pendantId = 0;
  enum { NOT_BLESSED, BLESSED };
  int blessState = NOT_BLESSED;  // today, by the player
  FIELDS(playerId, name, level, iconId, pendantId, blessState)
};

struct BlessInfo {  // received
  enum { WAITING, COLLECTED };
  Id playerId;  // from whom
  std::string name;
  int level = 0, iconId = 0, pendantId = 0;
  int getState = WAITING;
  FIELDS(playerId, name, level, iconId, pendantId, getState)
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
  int64_t power = 0;           // his fighting power
  std::string legionName = {};
  Id playerId = {};
  // A tap on a row counts even if its tags change under the finger.
  bool operator==(const WorldCollectionInfo& o) const { return tileX == o.tileX && tileY == o.tileY; }
  FIELDS(name, tileX, tileY, level, isPerson, tags, iconId, buildingType, power, legionName, playerId)
};

namespace AppEvent {
// Carries the one friend who is new, if that is all the news.
inline constexpr Event<std::optional<FriendInfo>> PROXY_FRIEND_INFO_UPDATE;
inline constexpr Event<FriendInfo> PROXY_FRIEND_SEARCH;
inline constexpr Event<> PROXY_FRIEND_BLESS_UPDATE;
inline constexpr Event<> PROXY_RECENT_CONTACTS;
}  // namespace AppEvent

class FriendProxy final : public BasicProxy {
 public:
  FriendProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void resetCountSyncData() override;
  void askFriends() const { look<170000>(); }
  std::vector<FriendInfo> getFriends() const;  // the highest level comes first
  bool isFriend(Id playerId) const { return friends_.contains(playerId); }
  void searchReq(const std::string& name) const;  // answered by PROXY_FRIEND_SEARCH

  // Such requests go one at a time: false while an earlier one has no answer.
  bool addFriendReq(Id playerId);
  bool removeFriendReq(Id playerId);
  bool changeFriendship(Id playerId) { return isFriend(playerId) ? removeFriendReq(playerId) : addFriendReq(playerId); }
  bool blessFriendReq(const std::vector<Id>& friends);
  bool getBlessReq(const std::vector<Id>& from);  // collects
  std::vector<Id> getCanBlessPlayerIdList() const;
  std::vector<BlessInfo> getBlessInfos() const;  // those that wait come first
  std::vector<Id> getCanGetBlessPlayerIdList() const;
  int getGetBlessNum() const;         // collected today
  int getBlessRedPointCount() const;  // can still be collected today

  // The players with whom he has had contact lately, as last heard from the server.
  void askRecentContacts() const { look<20400>(); }
  // None before the answer.
  const std::optional<std::vector<RecentContact>>& getRecentContacts() const { return recent_; }

  // Marked places. They are kept by the server as one note, written whole.
  void saveWorldCollectionInfo(const WorldCollectionInfo& info);    // at once; the player is told
  void updateWorldCollectionInfo(const WorldCollectionInfo& info);  // here only, until synWorldCollectionInfo
  void delWorldCollectionInfo(const WorldCollectionInfo& info);     // the same
  const WorldCollectionInfo* findMark(const WorldCollectionInfo& place) const {
    return lookUp(collections_, keyOf(place));
  }
  void synWorldCollectionInfo() { saveChanges(Told::NOBODY); }
  std::vector<WorldCollectionInfo> getWorldCollectionsByIsPerson(WorldCollectionInfo::Kind kind) const;
  // Places that bear all of these tags: without any, all places.
  std::vector<WorldCollectionInfo> getWorldCollectBySelect(const std::vector<int>& tags) const;

 private:
  struct FriendsAndBlessings;
  void onRefused() override { askFriends(); }
  void forgetRequests() override;
  void addFriends(FriendsAndBlessings all);
  void tellBlessings() const;
  enum class Told { PLAYER, NOBODY };
  void saveChanges(Told whom);  // of the marks, if there are any
  // Name and tile: another player who settles on that tile gets a mark of his own.
  using CollectionKey = std::tuple<std::string, int, int>;
  static CollectionKey keyOf(const WorldCollectionInfo& info) { return {info.name, info.tileX, info.tileY}; }
  std::map<Id, FriendInfo> friends_;
  std::map<Id, BlessInfo> blessings_;
  std::optional<std::vector<RecentContact>> recent_;
  std::map<CollectionKey, WorldCollectionInfo> collections_;
  using Changes = std::map<CollectionKey, std::optional<WorldCollectionInfo>>;  // of marks; none: removed
  Changes unsaved_, saving_;  // saving_: are on their way to the server
};
