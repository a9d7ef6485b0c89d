// Another player: who he is, and what can be done with him.
//
//   proxy<ChatProxy>().watchPlayerInfoReq(playerId);                                     // answered by an event
//   module().show<UIWatchPlayerInfo>(info, UIWatchPlayerInfo::From::WORLD_CHAT);
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/social/chat_proxy.h"

class UIWatchPlayerInfo : public BasicPanel {
 public:
  static constexpr auto NAME = "UIWatchPlayerInfo";
  // Players met in chats and mail can be blocked, those in chats that all can join or that are private reported, too.
  enum class From { OTHER, MAIL, LEGION_CHAT, PRIVATE_CHAT, WORLD_CHAT };
  explicit UIWatchPlayerInfo(const PanelPlace& place);
  void onShow(const PlayerBriefInfo& info, From from = From::OTHER);

 private:
  void onFriend();
  void onWrite();
  void onPrivateChat();
  void onShield();
  void onReport();

  PlayerBriefInfo info_;
  bool isFriend_ = false;  // as its button says
  From from_{};
  Button &friendBtn = find("buttons/addFriendBtn"), &writeBtn = find("buttons/writeBtn"),
         &chatBtn = find("buttons/privateChatBtn"), &shieldBtn = find("buttons/shieldBtn"),
         &reportBtn = find("reportBtn");
};
