#include "game/proxy/social/friend_proxy.h"

#include "game/game_ui.h"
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
struct FriendSnapshot {
  struct All {
    std::vector<FriendInfo> friendInfos;
    FIELDS(friendInfos)
  };
  All friBleInfos;
  FIELDS(friBleInfos)
};

void tell(int text, const std::string& name) {
  GameUi::current().showSysMessage(TextWords::get(text, name));
  MsgCenter::sendNotification(AppEvent::PROXY_FRIEND_INFO_UPDATE);
}

}  // namespace

FriendProxy::FriendProxy() {
  onNet<170001>([this](const FriendAdded& answer) {
    if (answer.rs != 0) return;
    friends_[answer.friendInfo.playerId] = answer.friendInfo;
    tell(1115, answer.friendInfo.name);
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
}

void FriendProxy::addFriendReq(Id playerId) const { send<170001>(WhichFriend{playerId}); }
void FriendProxy::removeFriendReq(Id playerId) const { send<170003>(WhichFriend{playerId}); }
