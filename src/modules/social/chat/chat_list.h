// The lines of a channel or a conversation as the model holds them, the newest at the foot. A tap on a head opens the
// player's card, one on a bubble whatever the line leads to. While the player reads older lines, the "newBtn" beside the
// list says how many are new, and leads to them.
//
//   ChatList& lines = ChatList::on(find("lines"));
//   lines.onEnd = handler(this, &X::markRead);
//   lines.show(proxy<ChatProxy>().getWorldChatList(), unread);       // draws what is new, drops what is gone
#pragma once
#include <deque>

#include "component/screen/basic_component.h"
#include "game/proxy/social/chat_proxy.h"
#include "platform/scene/button.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

class ChatList : public BasicComponent {
 public:
  static ChatList& on(ListView& view) { return view.getOrAttach<ChatList>(); }
  explicit ChatList(Node& view);  // called by on()

  void show(const std::deque<ChatInfo>& chats, int unread);
  void jumpToEnd();
  Handler<void()> onEnd;  // called when the player sees the newest line

 private:
  struct Line {
    Node& root;
  };
  struct Speech {
    Node& root;
    Node& head = root.find("head");
    Text& name = root.find("nameTxt");
    Text& vip = root.find("vipTxt");
    Text& title = root.find("titleTxt");
    Text& legion = root.find("legionTxt");
    Text& content = root.find("contentTxt");
    Sprite& bubble = root.find("bubble");
    Sprite& audio = root.find("audio");
  };
  struct Speaker {
    Id playerId;
    ChatChannel channel{};
    bool operator==(const Speaker&) const = default;
  };
  struct Voice {
    std::string id;
    std::weak_ptr<Node> icon;
  };

  // A float that is returned is the height of what was drawn.
  float drawLine(Line& line, const ChatInfo& chat);
  float drawNotice(Node& row, const ChatInfo& chat);
  float drawSpeech(Node& row, const ChatInfo& chat, bool isOwn);
  void drawHead(Speech& speech, const ChatInfo& chat);
  void drawNames(Speech& speech, const ChatInfo& chat, bool isOwn);
  float drawContent(Speech& speech, const ChatInfo& chat, bool isOwn);
  Node& drawPacket(Speech& speech, const ChatInfo& chat, bool isOwn);

  void slideIn(Node& body, float offset) const;  // starts `offset` beside its place; below 0: on the left
  void showChanges(const std::deque<ChatInfo>& chats);
  void removeMissing(const std::deque<ChatInfo>& chats);  // removes the lines that `chats` no longer has
  bool isAtEnd() const;
  void noteEnd();
  void restHeadsOutOfSight();
  void onScroll(ScrollView::Event event);
  void onHead(const Speaker& speaker);
  void onBubble(const ChatInfo& chat);
  void onVoicePlaying(const std::string& id);  // an empty id: none plays any more

  ListView& list_;
  Button& newBtn_ = getPanelRoot().parent()->find("newBtn");
  std::vector<int64_t> shownNumbers_;  // ChatInfo::number of each line
  std::vector<Voice> voices_;
  bool slidesIn_ = false;  // whether the line that is being drawn slides in
};
