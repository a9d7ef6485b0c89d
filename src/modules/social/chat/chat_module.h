// The chat: the channels of the world and of the legion, and talks between two.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/events/red_bag_proxy.h"
#include "game/proxy/social/chat_proxy.h"

class ChatModule : public BasicModule {
 public:
  ChatModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onOpenedAgain(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void talkTo(const PlayerBriefInfo& partner);
  WinningsShown onServersPacket(const RedPackageView& view);
  WinningsShown onPlayersPacket(const PersonRedPacketView& view);

  bool hasAskedPlayerType_ = false;  // whether the server was asked if the player is a 向导
};

class ChatPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ChatPanel";
  explicit ChatPanel(const PanelPlace& place);
  void chooseUsualTab();  // the channel in which something was said last
  void choosePrivate();

 private:
  void onShowHandler() override { showUnread(); }
  void openBlockedPlayers();
  void showUnread();

  UITabControl tabs_{*this};
};
