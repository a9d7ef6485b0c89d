#include "game/proxy/social/chat_proxy.h"

#include "game/game_ui.h"
#include "game/modules.h"
#include "game/text_words.h"

namespace {

struct ChatAnswer {
  int rs = 0;
  std::vector<ChatInfo> chats;
  FIELDS(rs, chats)
};
struct PrivateLine {
  ChatInfo chatInfo;
  FIELDS(chatInfo)
};
struct PlayerAnswer {
  int rs = 0;
  PlayerBriefInfo info;
  FIELDS(rs, info)
};
struct WhichPlayer {
  Id playerId;
  FIELDS(playerId)
};
struct WhichPlayerOfType {
  int type = 0;
  Id playerId;
  FIELDS(type, playerId)
};

}  // namespace

ChatProxy::ChatProxy() {
  onNet<140000>([this](const ChatAnswer& answer) {
    if (answer.rs >= 0) addChats(answer.chats);
  });
  onGranted<140001>([](const PlayerAnswer& answer) {
    MsgCenter::sendNotification(AppEvent::PROXY_GET_CHATPERSON_INFO, answer.info);
  });
  onNet<140003>([this](const PrivateLine& push) {
    setLast(push.chatInfo);
    MsgCenter::sendNotification(AppEvent::PROXY_CHAT_RESP, push.chatInfo);
  });
  onGranted<140004>([](const PlayerAnswer& answer) {
    if (GameUi::current().isModuleShow(Modules::ChatModule.name))
      MsgCenter::sendNotification(AppEvent::PROXY_PRIVATECHAT, answer.info);
    else
      GameUi::current().openModule(Modules::ChatModule, {answer.info});
  });
  onGranted<140005>([] { GameUi::current().showSysMessage(TextWords::get(932)); });
}

void ChatProxy::initSyncData(const Message& snapshot) {
  BasicProxy::initSyncData(snapshot);
  MsgCenter::sendNotification(AppEvent::CLEAR_TOOLBAR_CMD);
  world_.clear(), legion_.clear();
}
void ChatProxy::resetAttr() {
  BasicProxy::resetAttr();
  world_.clear(), legion_.clear();
  last_.reset();  // it may be a private one, and another account may log in
}

void ChatProxy::setLast(const ChatInfo& chat) {
  if (!last_ || chat.time > last_->time) last_ = chat;
}

void ChatProxy::addChats(const std::vector<ChatInfo>& chats) {
  if (chats.empty()) return;
  setLast(*std::ranges::max_element(chats, {}, &ChatInfo::time));
  ChatLines world{ChatChannel::WORLD, {}}, legion{ChatChannel::LEGION, {}};
  for (ChatLines* lines : {&world, &legion}) {
    auto isOfChannel = [&](const ChatInfo& chat) { return chat.type == lines->type; };
    lines->chats.reserve(size_t(std::ranges::count_if(chats, isOfChannel)));
    std::ranges::copy_if(chats, std::back_inserter(lines->chats), isOfChannel);
    auto& kept = lines == &world ? world_ : legion_;
    size_t fresh = std::min(lines->chats.size(), Max_Chat_Count);
    kept.insert(kept.end(), lines->chats.end() - std::ptrdiff_t(fresh), lines->chats.end());
    while (kept.size() > Max_Chat_Count) kept.pop_front();
  }
  for (const ChatLines* lines : {&world, &legion})
    if (!lines->chats.empty()) MsgCenter::sendNotification(AppEvent::PROXY_GET_CHAT_INFO, *lines);
  MsgCenter::sendNotification(AppEvent::PROXY_GET_CHAT_INFO_BARRAGE, chats);
}

void ChatProxy::watchPlayerInfoReq(Id playerId) const { send<140001>(WhichPlayer{playerId}); }
void ChatProxy::enterPrivate(Id playerId) const { send<140004>(WhichPlayerOfType{0, playerId}); }
void ChatProxy::onShieldPlayerReq(bool inChat, Id playerId) const {
  send<140005>(WhichPlayerOfType{inChat ? 1 : 0, playerId});
}
