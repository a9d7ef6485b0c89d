#include "game/proxy/social/friend_proxy.h"

#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/proxy/start/system_proxy.h"
#include "game/text_words.h"

namespace {

struct WhichFriend {
  Id playerId;
  FIELDS(playerId)
};
struct FriendAdded {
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
struct FriendSnapshot {
  struct All {
    std::vector<FriendInfo> friendInfos;
    FIELDS(friendInfos)
  };
  All friBleInfos;
  FIELDS(friBleInfos)
};

struct WorldCollectionInfos {
  std::vector<WorldCollectionInfo> infos;
  FIELDS(infos)
};

void tell(int text, const std::string& name) {
  GameUi::current().showSysMessage(TextWords::get(text, name));
  MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_INFO_UPDATE);
}

}  // namespace

FriendProxy::FriendProxy() {
  onGranted<170001>([this](const FriendAdded& answer) {
    friends_[answer.friendInfo.playerId] = answer.friendInfo;
    tell(1115, answer.friendInfo.name);
  });
  onGranted<20400>([this](const RecentAnswer& answer) {
    recent_ = answer.infos;
    MsgCenter::sendNotification(AppEvent::PROXY_RECENT_CONTACTS);
  });
  onNet<170003>([this](const FriendRemoved& answer) {
    auto gone = answer.rs == 0 ? friends_.extract(answer.playerId) : decltype(friends_)::node_type();
    if (gone) tell(1116, gone.mapped().name);
  });
}

void FriendProxy::initSyncData(const Message& snapshot) {
  BasicProxy::initSyncData(snapshot);
  friends_.clear();
  for (FriendInfo& one : fromSnapshot<FriendSnapshot>(snapshot).friBleInfos.friendInfos)
    friends_[one.playerId] = std::move(one);
}
void FriendProxy::resetAttr() {
  BasicProxy::resetAttr();
  friends_.clear();
  recent_.clear();
  collections_.clear();
  isUnsaved_ = false;
}

void FriendProxy::addFriendReq(Id playerId) const { send<170001>(WhichFriend{playerId}); }
void FriendProxy::removeFriendReq(Id playerId) const { send<170003>(WhichFriend{playerId}); }

void FriendProxy::afterInitSyncData(const Message&) {
  if (isUnsaved_) return synWorldCollectionInfo();  // changed while the link was broken
  collections_.clear();
  for (auto& info :
       proxy<SystemProxy>().getCacheProtoMsgByType<WorldCollectionInfos>(ClientCacheType::WORLD_COLLECTION).infos)
    collections_[keyOf(info)] = info;
}
void FriendProxy::updateWorldCollectionInfo(const WorldCollectionInfo& info, bool isSaved) {
  collections_[keyOf(info)] = info;
  isUnsaved_ = true;
  if (isSaved) synWorldCollectionInfo(true);
}
void FriendProxy::delWorldCollectionInfo(const WorldCollectionInfo& info) {
  if (collections_.erase(keyOf(info)) > 0) isUnsaved_ = true;
}
void FriendProxy::synWorldCollectionInfo(bool tellsPlayer) {
  if (!GameConfig::run().isConnected || !std::exchange(isUnsaved_, false)) return;
  auto& system = proxy<SystemProxy>();
  system.setIsShowCollectSysMsg(tellsPlayer);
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
  for (const auto& [key, info] : collections_)
    if (std::ranges::all_of(tags, [&own = info.tags](int tag) { return std::ranges::count(own, tag) > 0; }))
      found.push_back(info);
  return found;
}
