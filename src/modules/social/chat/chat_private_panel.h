// Talks between two. First a list of those to whom the player has talked, then what was said with one of them.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/badge.h"
#include "game/proxy/social/friend_proxy.h"
#include "modules/social/chat/chat_list.h"
#include "modules/social/chat/speech_bar.h"

class ChatPrivatePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ChatPrivatePanel";
  explicit ChatPrivatePanel(const PanelPlace& place);
  void choosePartner(const ChatPartner& partner);  // the next show opens the talk with this player
  void talkTo(const ChatPartner& partner);         // opens it at once

 private:
  struct Contact {
    Node& root;
    Node& head = root.find("head");
    Badge unread{root.find("unreadDot")};
    Text& name = root.find("nameTxt");
    Text& legion = root.find("legionTxt");
    Text& last = root.find("lastTxt");
    Button& chat = root.find("chatBtn");
  };
  void refresh();
  void onShowHandler() override;
  void onHideHandler() override;
  void drawContact(Contact& row, const PrivateChat& chat);
  void showLines();
  void onFind();
  void onPlayerFound(const PlayerBriefInfo& partner);
  void openFriends();
  void onReturn();
  void markRead();
  bool onSay(const std::string& text);
  void onRefused(const ChatRefusal& refusal);

  ChatPartner partner_;           // without an id, the contacts are shown
  bool isPartnerChosen_ = false;  // whether choosePartner() has named him for the next show
  // The player for whom the words in the bar are meant. They stay there while the contacts are shown.
  Id addresseeId_;
  Node& contactsPage_ = find("people");
  Node& talkPage_ = find("talk");
  EditBox& nameBox_ = find("people/top/nameBox");
  ListView& contacts_ = find("people/contacts");
  ChatList& lines_ = ChatList::on(find("talk/lines"));
  SpeechBar& bar_ = SpeechBar::on(find("talk/bar"));
};

// The friends whom the player can choose to talk to.
class ChatFriendPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ChatFriendPanel";
  explicit ChatFriendPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Node& head = root.find("head");
    Text& name = root.find("nameTxt");
    Button& chat = root.find("clearBtn");  // 聊天
  };
  void onShowHandler() override;
  void drawFriend(Line& row, const FriendInfo& person);
  void onFriend(const ChatPartner& partner);
};
