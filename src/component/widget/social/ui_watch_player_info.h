// Another player: who he is, and what can be done with him.
//
//   module().getPanel<UIWatchPlayerInfo>().ask(playerId, UIWatchPlayerInfo::From::WORLD_CHAT);  // opens with the answer
//   module().show<UIWatchPlayerInfo>(info);                                                     // who is known already
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/social/chat_proxy.h"

class UIWatchPlayerInfo : public BasicPanel {
 public:
  static constexpr auto NAME = "UIWatchPlayerInfo";
  // Players met in chats and by mail can be blocked; those met in open or private chats can also be reported.
  enum class From { OTHER, MAIL, LEGION_CHAT, PRIVATE_CHAT, WORLD_CHAT };
  explicit UIWatchPlayerInfo(const PanelPlace& place);
  void ask(Id playerId, From from = From::OTHER);
  void setSubject(const PlayerBriefInfo& info, From from = From::OTHER);

 private:
  void onPlayer(const PlayerBriefInfo& info);
  void showFriendship();
  void onFriend();
  void onWrite();
  void onPrivateChat();
  void onShield();
  void onReport();

  PlayerBriefInfo info_;
  From from_{}, awaitedFrom_{};
  // The player whom the server was asked about, until the answer comes.
  std::optional<Id> awaitedPlayer_;
  Button& friendBtn_ = find("buttons/addFriendBtn");
  Button& writeBtn_ = find("buttons/writeBtn");
  Button& chatBtn_ = find("buttons/privateChatBtn");
  Button& shieldBtn_ = find("buttons/shieldBtn");
  Button& reportBtn_ = find("reportBtn");
};
