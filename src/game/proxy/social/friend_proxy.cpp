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

struct NoteStored {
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
  onGranted<170001>([this](const FriendAnswer& answer) {
    friends_[answer.friendInfo.playerId] = answer.friendInfo;
    say(1115, answer.friendInfo.name);  // {}已成为您的好友
    MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_INFO_UPDATE, answer.friendInfo);
  });
  onMessage<170000>([this](const FriendsAndBlessings& all) {
    addFriends(all);
    MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_INFO_UPDATE);
    tellBlessings();
  });
  onGranted<170002>([](const FriendAnswer& answer) {
    MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_SEARCH, answer.friendInfo);
  });
  onGranted<170004>([this](const PlayersAnswer& answer) {
    for (Id id : answer.playerIds)
      if (FriendInfo* one = lookUp(friends_, id)) one->blessState = FriendInfo::BLESSED;
    say(1117);  // 祝福已送达
    MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_INFO_UPDATE);
  });
  onMessage<170005>([this](const Blessings& push) {
    for (const BlessInfo& one : push.blessInfos) blessings_[one.playerId] = one;
    tellBlessings();
  });
  onGranted<170006>([this](const PlayersAnswer& answer) {
    for (Id id : answer.playerIds)
      if (BlessInfo* one = lookUp(blessings_, id)) one->getState = BlessInfo::COLLECTED;
    say(Words::received);
    tellBlessings();
  });
  onGranted<20400>([this](const RecentAnswer& answer) {
    recent_ = answer.infos;
    MsgCenter::sendNotification(AppEvent::PROXY_RECENT_CONTACTS);
  });
  onGranted<170003>([this](const FriendRemoved& answer) {
    auto gone = friends_.extract(answer.playerId);
    if (!gone) return;
    say(1116, gone.mapped().name);  // 已与{}解除好友关系
    MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_INFO_UPDATE);
  });
  onMessage<30101>([this](const NoteStored& answer) {
    if (answer.msgType == ClientCacheType::WORLD_COLLECTION) saving_.clear();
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
  addFriends(fromSnapshot<FriendSnapshot>(snapshot).friBleInfos);
}

void FriendProxy::resetAttr() {
  friends_.clear();
  blessings_.clear();
  recent_.reset();
  collections_.clear();
  unsaved_.clear();  // forgetRequests has moved saving_ in there
}

// What was collected yesterday is gone; what waits can still be collected.
void FriendProxy::resetCountSyncData() {
  for (auto& [id, one] : friends_) one.blessState = FriendInfo::NOT_BLESSED;
  std::erase_if(blessings_, [](const auto& one) { return one.second.getState == BlessInfo::COLLECTED; });
  MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_INFO_UPDATE);
  tellBlessings();
}

// Adds to the lists, which only a login brings whole. Between logins the server names those who are no friends any
// more.
void FriendProxy::addFriends(FriendsAndBlessings all) {
  for (FriendInfo& one : all.friendInfos) friends_[one.playerId] = std::move(one);
  for (BlessInfo& one : all.blessInfos) blessings_[one.playerId] = std::move(one);
}

void FriendProxy::tellBlessings() const {
  proxy<RedPointProxy>().check(RedPointType::FRIEND);
  MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_BLESS_UPDATE);
}

void FriendProxy::searchReq(const std::string& name) const { look<170002>(WhichName{.roleName = name}); }
bool FriendProxy::blessFriendReq(const std::vector<Id>& friends) { return askGift<170004>(WhichPlayers{friends}); }
bool FriendProxy::getBlessReq(const std::vector<Id>& from) { return askGift<170006>(WhichPlayers{from}); }

std::vector<Id> FriendProxy::getCanBlessPlayerIdList() const {
  return idsWhere(friends_, &FriendInfo::blessState, FriendInfo::NOT_BLESSED);
}

std::vector<Id> FriendProxy::getCanGetBlessPlayerIdList() const {
  return idsWhere(blessings_, &BlessInfo::getState, BlessInfo::WAITING);
}

std::vector<FriendInfo> FriendProxy::getFriends() const {
  std::vector<FriendInfo> all;
  for (const auto& [id, one] : friends_) all.push_back(one);
  std::ranges::stable_sort(all, std::greater(), &FriendInfo::level);
  return all;
}

std::vector<BlessInfo> FriendProxy::getBlessInfos() const {
  std::vector<BlessInfo> all;
  for (const auto& [id, one] : blessings_) all.push_back(one);
  std::ranges::stable_sort(all, {}, &BlessInfo::getState);
  return all;
}

int FriendProxy::getGetBlessNum() const {
  return int(idsWhere(blessings_, &BlessInfo::getState, BlessInfo::COLLECTED).size());
}

int FriendProxy::getBlessRedPointCount() const {
  int waiting = int(getCanGetBlessPlayerIdList().size());
  return std::max(0, std::min(waiting, GlobalConfig::BlessEnergyMaxCount - getGetBlessNum()));
}

bool FriendProxy::addFriendReq(Id playerId) { return askGift<170001>(WhichFriend{playerId}); }
bool FriendProxy::removeFriendReq(Id playerId) { return askGift<170003>(WhichFriend{playerId}); }

// Changes that were on their way when the link broke are made again, but for places that have changed once more.
void FriendProxy::forgetRequests() {
  unsaved_.merge(saving_);
  saving_.clear();
}

// What was changed while the link was broken is changed in the note as it is now: the player may have marked places on
// another device since.
void FriendProxy::afterInitSyncData(const Message&) {
  auto note = proxy<SystemProxy>().getCacheProtoMsgByType<WorldCollectionInfos>(ClientCacheType::WORLD_COLLECTION);
  collections_.clear();
  for (const WorldCollectionInfo& info : note.infos) collections_[keyOf(info)] = info;
  for (const auto& [key, info] : unsaved_) {
    if (info) {
      collections_[key] = *info;
    } else {
      collections_.erase(key);
    }
  }
  synWorldCollectionInfo();
}

void FriendProxy::updateWorldCollectionInfo(const WorldCollectionInfo& info) {
  collections_[keyOf(info)] = info;
  unsaved_[keyOf(info)] = info;
}

void FriendProxy::saveWorldCollectionInfo(const WorldCollectionInfo& info) {
  updateWorldCollectionInfo(info);
  saveChanges(Told::PLAYER);
}

void FriendProxy::delWorldCollectionInfo(const WorldCollectionInfo& info) {
  if (collections_.erase(keyOf(info)) > 0) unsaved_[keyOf(info)].reset();
}

void FriendProxy::saveChanges(Told whom) {
  if (!GameConfig::run().isConnected || unsaved_.empty()) return;
  unsaved_.merge(saving_);
  saving_ = std::exchange(unsaved_, {});
  auto& system = proxy<SystemProxy>();
  system.setIsShowCollectSysMsg(whom == Told::PLAYER);
  system.updateProtoGeneratedMessage(ClientCacheType::WORLD_COLLECTION,
                                     WorldCollectionInfos{getWorldCollectBySelect({})});
}

std::vector<WorldCollectionInfo> FriendProxy::getWorldCollectionsByIsPerson(WorldCollectionInfo::Kind kind) const {
  auto found = getWorldCollectBySelect({});
  std::erase_if(found, [kind](const WorldCollectionInfo& info) { return info.isPerson != kind; });
  return found;
}

std::vector<WorldCollectionInfo> FriendProxy::getWorldCollectBySelect(const std::vector<int>& tags) const {
  std::vector<WorldCollectionInfo> found;
  for (const auto& [key, info] : collections_) {
    if (std::ranges::all_of(tags, [&own = info.tags](int tag) { return std::ranges::count(own, tag) > 0; }))
      found.push_back(info);
  }
  return found;
}
