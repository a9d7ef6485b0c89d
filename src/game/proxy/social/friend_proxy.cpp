#include "game/proxy/social/friend_proxy.h"

#include "framework/look_up.h"
#include "game/game_config.h"
#include "game/global_config.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/start/system_proxy.h"
#include "game/say.h"
#include "game/words.h"

struct FriendProxy::FriendsAndBlessings {
  std::vector<FriendInfo> friendInfos;
  std::vector<BlessInfo> blessInfos;
  FIELDS(friendInfos, blessInfos)
};

namespace {

struct WhichFriend {
  Id playerId;
  FIELDS(playerId)
};
struct FriendAnswer {
  int rs = 0;
  FriendInfo friendInfo;
  FIELDS(rs, friendInfo)
};
struct FriendRemoved {
  int rs = 0;
  Id playerId;
  FIELDS(rs, playerId)
};
struct RecentAnswer {
  int rs = 0;
  std::vector<RecentContact> infos;
  FIELDS(rs, infos)
};
struct WhichName {
  static constexpr int byName = 1;
  int type = byName;
  std::string roleName;
  FIELDS(type, roleName)
};
struct WhichPlayers {
  std::vector<Id> playerIds;
  FIELDS(playerIds)
};
struct PlayersAnswer {
  int rs = 0;
  std::vector<Id> playerIds;
  FIELDS(rs, playerIds)
};
struct Blessings {
  std::vector<BlessInfo> blessInfos;
  FIELDS(blessInfos)
};

struct RecordStored {
  ClientCacheType msgType{};
  FIELDS(msgType)
};
struct WorldCollectionInfos {
  std::vector<WorldCollectionInfo> infos;
  FIELDS(infos)
};

template <class T>
std::vector<Id> idsWhere(const std::map<Id, T>& people, int T::* state, int value) {
  std::vector<Id> ids;
  for (const auto& [id, person] : people)
    if (person.*state == value) ids.push_back(id);
  return ids;
}

}  // namespace

FriendProxy::FriendProxy() {
  onGranted<ADD_FRIEND>([this](const FriendAnswer& answer) {
    friends_[answer.friendInfo.playerId] = answer.friendInfo;
    say(1115, answer.friendInfo.name);  // {}已成为您的好友
    MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_INFO_UPDATE, answer.friendInfo);
  });
  onMessage<ASK_FRIENDS>([this](const FriendsAndBlessings& all) {
    addFriendsAndBlessings(all);
    MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_INFO_UPDATE);
    notifyBlessings();
  });
  onGranted<SEARCH_PLAYER>([](const FriendAnswer& answer) {
    MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_SEARCH, answer.friendInfo);
  });

  onGranted<BLESS_FRIENDS>([this](const PlayersAnswer& answer) {
    for (Id id : answer.playerIds)
      if (FriendInfo* blessed = lookUp(friends_, id)) blessed->blessState = FriendInfo::BLESSED;
    say(1117);  // 祝福已送达
    MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_INFO_UPDATE);
  });
  onMessage<BLESSINGS_RECEIVED>([this](const Blessings& push) {
    for (const BlessInfo& blessing : push.blessInfos) blessings_[blessing.playerId] = blessing;
    notifyBlessings();
  });
  onGranted<COLLECT_BLESSINGS>([this](const PlayersAnswer& answer) {
    for (Id id : answer.playerIds)
      if (BlessInfo* blessing = lookUp(blessings_, id)) blessing->getState = BlessInfo::COLLECTED;
    say(Words::received);
    notifyBlessings();
  });

  onGranted<ASK_RECENT_CONTACTS>([this](const RecentAnswer& answer) {
    recent_ = answer.infos;
    MsgCenter::sendNotification(AppEvent::PROXY_RECENT_CONTACTS);
  });
  onGranted<REMOVE_FRIEND>([this](const FriendRemoved& answer) {
    auto former = friends_.extract(answer.playerId);
    if (!former) return;
    say(1116, former.mapped().name);  // 已与{}解除好友关系
    MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_INFO_UPDATE);
  });

  onMessage<SystemProxy::STORE_RECORD>([this](const RecordStored& answer) {
    if (answer.msgType == ClientCacheType::WORLD_COLLECTION) savingMarks_.clear();
  });

  proxy<RedPointProxy>().addCounter(RedPointType::FRIEND, handler(this, &FriendProxy::getBlessRedPointCount));
}

void FriendProxy::initSyncData(const Message& snapshot) {
  struct FriendSnapshot {
    FriendsAndBlessings friBleInfos;
    FIELDS(friBleInfos)
  };
  friends_.clear();
  blessings_.clear();
  addFriendsAndBlessings(fromSnapshot<FriendSnapshot>(snapshot).friBleInfos);
}

void FriendProxy::resetAttr() {
  friends_.clear();
  blessings_.clear();
  recent_.reset();
  marks_.clear();
  unsavedMarks_.clear();  // savingMarks_ is empty: forgetRequests has moved its changes to unsavedMarks_
}

// Blessings that were collected yesterday are removed. Those that wait can still be collected.
void FriendProxy::resetCountSyncData() {
  for (auto& [id, person] : friends_) person.blessState = FriendInfo::NOT_BLESSED;
  std::erase_if(blessings_, [](const auto& blessing) { return blessing.second.getState == BlessInfo::COLLECTED; });
  MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_INFO_UPDATE);
  notifyBlessings();
}

// Only adds, as the lists are complete only after a login. Between logins REMOVE_FRIEND says who is no longer a friend.
void FriendProxy::addFriendsAndBlessings(FriendsAndBlessings all) {
  for (FriendInfo& person : all.friendInfos) friends_[person.playerId] = std::move(person);
  for (BlessInfo& blessing : all.blessInfos) blessings_[blessing.playerId] = std::move(blessing);
}

void FriendProxy::notifyBlessings() const {
  proxy<RedPointProxy>().recount(RedPointType::FRIEND);
  MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_BLESS_UPDATE);
}

void FriendProxy::searchReq(const std::string& name) const { query<SEARCH_PLAYER>(WhichName{.roleName = name}); }
bool FriendProxy::blessFriendReq(const std::vector<Id>& friends) {
  return requestFree<BLESS_FRIENDS>(WhichPlayers{friends});
}
bool FriendProxy::getBlessReq(const std::vector<Id>& from) {
  return requestFree<COLLECT_BLESSINGS>(WhichPlayers{from});
}

std::vector<Id> FriendProxy::getCanBlessPlayerIdList() const {
  return idsWhere(friends_, &FriendInfo::blessState, FriendInfo::NOT_BLESSED);
}

std::vector<Id> FriendProxy::getCanGetBlessPlayerIdList() const {
  return idsWhere(blessings_, &BlessInfo::getState, BlessInfo::WAITING);
}

std::vector<FriendInfo> FriendProxy::getFriends() const {
  auto all = valuesOf(friends_);
  std::ranges::stable_sort(all, std::greater(), &FriendInfo::level);
  return all;
}

std::vector<BlessInfo> FriendProxy::getBlessInfos() const {
  auto all = valuesOf(blessings_);
  std::ranges::stable_sort(all, {}, &BlessInfo::getState);
  return all;
}

int FriendProxy::getGetBlessNum() const {
  return int(idsWhere(blessings_, &BlessInfo::getState, BlessInfo::COLLECTED).size());
}

int FriendProxy::getBlessRedPointCount() const {
  int waiting = int(getCanGetBlessPlayerIdList().size());
  int leftToday = GlobalConfig::BlessEnergyMaxCount - getGetBlessNum();
  return std::max(0, std::min(waiting, leftToday));
}

bool FriendProxy::addFriendReq(Id playerId) { return requestFree<ADD_FRIEND>(WhichFriend{playerId}); }
bool FriendProxy::removeFriendReq(Id playerId) { return requestFree<REMOVE_FRIEND>(WhichFriend{playerId}); }

// Changes that were on their way when the link broke are sent again, except for places that were changed once more.
void FriendProxy::forgetRequests() {
  unsavedMarks_.merge(savingMarks_);
  savingMarks_.clear();
}

// Changes made while the link was broken are applied to the record that the server has now: the player may have marked
// places on another device meanwhile.
void FriendProxy::afterInitSyncData(const Message&) {
  auto stored = proxy<SystemProxy>().getCacheProtoMsgByType<WorldCollectionInfos>(ClientCacheType::WORLD_COLLECTION);
  marks_.clear();
  for (const WorldCollectionInfo& info : stored.infos) marks_[keyOf(info)] = info;

  for (const auto& [key, info] : unsavedMarks_) {
    if (info) {
      marks_[key] = *info;
    } else {
      marks_.erase(key);
    }
  }

  synWorldCollectionInfo();
}

void FriendProxy::updateWorldCollectionInfo(const WorldCollectionInfo& info) {
  marks_[keyOf(info)] = info;
  unsavedMarks_[keyOf(info)] = info;
}

void FriendProxy::saveWorldCollectionInfo(const WorldCollectionInfo& info) {
  updateWorldCollectionInfo(info);
  saveMarks(Feedback::SHOWN);
}

void FriendProxy::delWorldCollectionInfo(const WorldCollectionInfo& info) {
  const bool wasMarked = marks_.erase(keyOf(info)) > 0;
  if (wasMarked) unsavedMarks_[keyOf(info)].reset();
}

void FriendProxy::saveMarks(Feedback feedback) {
  if (!GameConfig::run().isConnected || unsavedMarks_.empty()) return;

  // This record also has the changes that are still on their way.
  unsavedMarks_.merge(savingMarks_);
  savingMarks_ = std::exchange(unsavedMarks_, {});

  auto& system = proxy<SystemProxy>();
  system.setIsShowCollectSysMsg(feedback == Feedback::SHOWN);
  system.updateProtoGeneratedMessage(ClientCacheType::WORLD_COLLECTION, WorldCollectionInfos{valuesOf(marks_)});
}

std::vector<WorldCollectionInfo> FriendProxy::getWorldCollectionsByIsPerson(WorldCollectionInfo::Kind kind) const {
  return valuesOf(marks_, [kind](const WorldCollectionInfo& info) { return info.isPerson == kind; });
}

std::vector<WorldCollectionInfo> FriendProxy::getWorldCollectBySelect(const std::vector<int>& tags) const {
  return valuesOf(marks_, [&tags](const WorldCollectionInfo& info) {
    return std::ranges::all_of(tags, [&info](int tag) { return std::ranges::count(info.tags, tag) > 0; });
  });
}
