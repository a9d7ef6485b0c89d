#include "modules/social/chat/chat_module.h"

#include "component/widget/social/shield_chat_panel.h"
#include "game/audio_manager.h"
#include "game/modules/social.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/social/chat/channel_panel.h"
#include "modules/social/chat/chat_private_panel.h"
#include "modules/social/chat/emotion_panel.h"
#include "modules/social/chat/ui_ret_packet.h"

ChatModule::ChatModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<ChatPanel, EmotionPanel, ShieldChatPanel, ChatFriendPanel>();
  listen(AppEvent::PROXY_SHOW_REDPKGVIEW, &ChatModule::onServersPacket);
  listen(AppEvent::PROXY_SHOW_PERSON_RED_VIEW, &ChatModule::onPlayersPacket);
}

void ChatModule::onOpenModule(const ExtraMsg& extraMsg) {
  if (!hasAskedPlayerType_) proxy<ChatProxy>().askMyType();
  hasAskedPlayerType_ = true;

  const ChatOpen* open = extraMsg.get(Modules::ChatModule);
  if (open && !open->partner.playerId.isZero()) {
    getPanel<ChatPanel>().choosePrivate();
    talkTo(open->partner);
  } else {
    getPanel<ChatPanel>().chooseUsualTab();
  }
}

void ChatModule::onOpenedAgain(const ExtraMsg& extraMsg) {
  const ChatOpen* open = extraMsg.get(Modules::ChatModule);
  if (open && !open->partner.playerId.isZero()) {
    talkTo(open->partner);
  } else {
    showAskedPanel(extraMsg);
  }
}

void ChatModule::onHideModule() { AudioManager::stopRecorderSound(); }

void ChatModule::talkTo(const PlayerBriefInfo& partner) {
  getPanel<ChatPrivatePanel>().choosePartner(partner.asPartner());
  if (isShown<ChatPanel>()) getPanel<ChatPanel>().selectTab(ChatPrivatePanel::NAME);
}

// A second packet doesn't cover the first one. A message tells the player of it, as if the chat were closed.
WinningsShown ChatModule::onServersPacket(const RedPackageView& view) {
  if (isShown<UIRetPacket>()) return WinningsShown::NO;
  show<UIRetPacket>(view);
  return WinningsShown::YES;
}

WinningsShown ChatModule::onPlayersPacket(const PersonRedPacketView& view) {
  if (isShown<UIRetPacketNew>()) return WinningsShown::NO;
  show<UIRetPacketNew>(view);
  return WinningsShown::YES;
}

ChatPanel::ChatPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("liaotian");
  tabs_.add<WorldChatPanel>(TextWords::get(302));  // 世界
  tabs_.add<LegionChatPanel>(TextWords::get(Words::legion));
  tabs_.add<ChatPrivatePanel>(TextWords::get(250029));  // 私聊
  onTap(find("shieldBtn"), &ChatPanel::openBlockedPlayers);
  listen(AppEvent::CHAT_NOSEE_UPDATE, &ChatPanel::showUnread);
}

void ChatPanel::chooseUsualTab() {
  const ChatInfo* last = proxy<ChatProxy>().getLastChatInfo();
  ChatChannel channel = last ? last->type : ChatChannel::WORLD;
  if (channel == ChatChannel::PRIVATE) return tabs_.setDefault<ChatPrivatePanel>();
  if (channel == ChatChannel::LEGION) {
    tabs_.setDefault<LegionChatPanel>();
  } else {
    tabs_.setDefault<WorldChatPanel>();
  }
}

void ChatPanel::choosePrivate() { tabs_.setDefault<ChatPrivatePanel>(); }

void ChatPanel::showUnread() {
  const auto& chat = proxy<ChatProxy>();
  tabs_.setBadge<WorldChatPanel>(chat.getNotReadChatNum(ChatChannel::WORLD));
  tabs_.setBadge<LegionChatPanel>(chat.getNotReadChatNum(ChatChannel::LEGION));
  tabs_.setBadge<ChatPrivatePanel>(chat.getNotReadChatNum(ChatChannel::PRIVATE));
}

void ChatPanel::openBlockedPlayers() { module().show<ShieldChatPanel>(BlockedIn::CHAT); }
