// The players from whom the player doesn't want to hear: in chats, or else by mail.
//
//   module().show<ShieldChatPanel>(BlockedIn::MAIL);
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/social/chat_proxy.h"

class ShieldChatPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ShieldChatPanel";
  explicit ShieldChatPanel(const PanelPlace& place);
  void setSubject(BlockedIn blockedIn) { blockedIn_ = blockedIn; }

 private:
  struct Line {
    Node& root;
    Node& head = root.find("head");
    Text& name = root.find("nameTxt");
    Text& level = root.find("levelTxt");
    Button& clear = root.find("clearBtn");
  };
  void onShowHandler() override;
  void onBlocked(const BlockedPlayers& blocked);
  void draw(Line& row, const BlockedPlayer& player);
  void onClear(Id playerId);

  BlockedIn blockedIn_{};
};
