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
  int blessState = NOT_BLESSED;  // whether the player has blessed him today
  FIELDS(playerId, name, level, iconId, pendantId, blessState)
};

// A blessing that the player has received.
struct BlessInfo {
  enum { WAITING, COLLECTED };
  Id playerId;  // who has sent it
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
  int isPerson = CITY;         // a Kind, in spite of its name
  std::vector<int> tags = {};  // some of the numbers from 1 to TAGS, ascending
  int iconId = 0;              // the head of the city's lord
  int buildingType = 0;        // the icon for the kind of resource
  int64_t power = 0;           // the lord's fighting power
  std::string legionName = {};
  Id playerId = {};
  // A tap on a row counts even if its tags change under the finger.
  bool operator==(const WorldCollectionInfo& o) const { return tileX == o.tileX && tileY == o.tileY; }
  FIELDS(name, tileX, tileY, level, isPerson, tags, iconId, buildingType, power, legionName, playerId)
};

namespace AppEvent {
// Carries the new friend if nothing else has changed.
inline constexpr Event<std::optional<FriendInfo>> PROXY_FRIEND_INFO_UPDATE;
inline constexpr Event<FriendInfo> PROXY_FRIEND_SEARCH;  // the player whom searchReq has found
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
  void askFriends() const { query<ASK_FRIENDS>(); }
  std::vector<FriendInfo> getFriends() const;  // the highest level comes first
  bool isFriend(Id playerId) const { return friends_.contains(playerId); }
  void searchReq(const std::string& name) const;

  // Requests. They return false while the same request has no answer.
  bool addFriendReq(Id playerId);
  bool removeFriendReq(Id playerId);
  bool changeFriendship(Id playerId) { return isFriend(playerId) ? removeFriendReq(playerId) : addFriendReq(playerId); }
  bool blessFriendReq(const std::vector<Id>& friends);
  bool getBlessReq(const std::vector<Id>& from);  // collects the blessings of these players

  std::vector<Id> getCanBlessPlayerIdList() const;     // the friends whom the player can still bless today
  std::vector<BlessInfo> getBlessInfos() const;        // those that wait come first
  std::vector<Id> getCanGetBlessPlayerIdList() const;  // whose blessings wait
  int getGetBlessNum() const;                          // how many blessings were collected today
  int getBlessRedPointCount() const;                   // how many can still be collected today

  // The players with whom he has had contact lately. None before the first answer to askRecentContacts.
  void askRecentContacts() const { query<ASK_RECENT_CONTACTS>(); }
  const std::optional<std::vector<RecentContact>>& getRecentContacts() const { return recent_; }

  // Marked places. The server keeps all of them in one record, which is always written whole.
  void saveWorldCollectionInfo(const WorldCollectionInfo& info);  // sends the record at once, and tells the player
  // These two change the marks only here. synWorldCollectionInfo sends the record.
  void updateWorldCollectionInfo(const WorldCollectionInfo& info);
  void delWorldCollectionInfo(const WorldCollectionInfo& info);
  const WorldCollectionInfo* findMark(const WorldCollectionInfo& place) const { return lookUp(marks_, keyOf(place)); }
  void synWorldCollectionInfo() { saveMarks(Feedback::NONE); }
  std::vector<WorldCollectionInfo> getWorldCollectionsByIsPerson(WorldCollectionInfo::Kind kind) const;
  // The places that bear all of these tags. Without tags, all places.
  std::vector<WorldCollectionInfo> getWorldCollectBySelect(const std::vector<int>& tags) const;

  // What the server is asked, and what it tells by itself.
  enum Command {
    ASK_RECENT_CONTACTS = 20400,
    ASK_FRIENDS = 170000,
    ADD_FRIEND = 170001,
    SEARCH_PLAYER = 170002,
    REMOVE_FRIEND = 170003,
    BLESS_FRIENDS = 170004,
    BLESSINGS_RECEIVED = 170005,
    COLLECT_BLESSINGS = 170006
  };

 private:
  struct FriendsAndBlessings;
  void onRefused() override { askFriends(); }
  void forgetRequests() override;
  void addFriendsAndBlessings(FriendsAndBlessings all);
  void notifyBlessings() const;
  enum class Feedback { SHOWN, NONE };  // whether the player is told that his marks are saved
  void saveMarks(Feedback feedback);    // sends the record of marked places if they have changed
  // Name and tile: another player who settles on that tile gets a mark of his own.
  using MarkKey = std::tuple<std::string, int, int>;
  static MarkKey keyOf(const WorldCollectionInfo& info) { return {info.name, info.tileX, info.tileY}; }
  std::map<Id, FriendInfo> friends_;
  std::map<Id, BlessInfo> blessings_;
  std::optional<std::vector<RecentContact>> recent_;
  std::map<MarkKey, WorldCollectionInfo> marks_;
  // Changes of marked places. None stands for a mark that was removed.
  using Changes = std::map<MarkKey, std::optional<WorldCollectionInfo>>;
  Changes unsavedMarks_;  // not sent yet
  Changes savingMarks_;   // on their way to the server
};
