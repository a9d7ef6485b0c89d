#include "modules/social/chat/chat_private_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/node_utils.h"
#include "component/widget/rich_label.h"
#include "component/widget/social/chat_preview.h"
#include "component/widget/ui_head_img.h"
#include "framework/string_utils.h"
#include "game/say.h"
#include "game/words.h"
#include "modules/social/chat/emotion_panel.h"

ChatPrivatePanel::ChatPrivatePanel(const PanelPlace& place) : BasicPanel(place) {
  constexpr int longestName = 38;
  nameBox_.setPlaceholder(TextWords::get(926));  // 输入玩家名称
  nameBox_.setMaxLength(longestName);
  bar_.onSay = handler(this, &ChatPrivatePanel::onSay);
  bar_.tellsEmpty = true;
  lines_.onEnd = handler(this, &ChatPrivatePanel::markRead);

  onHarmlessTap(find("people/top/findBtn"), &ChatPrivatePanel::onFind);
  onHarmlessTap(find("people/top/friendBtn"), &ChatPrivatePanel::onFriends);
  onHarmlessTap(find("talk/top/returnBtn"), &ChatPrivatePanel::onReturn);
  onHarmlessTap(newBtn_, &ChatPrivatePanel::toNewest);

  listen(AppEvent::PROXY_CHAT_LINES, &ChatPrivatePanel::refresh);
  listen(AppEvent::PROXY_CHAT_FOUND, &ChatPrivatePanel::onFound);
  MsgCenter::addEventListener(AppEvent::PROXY_CHAT_REFUSED, handler(this, &ChatPrivatePanel::onRefused));
}

void ChatPrivatePanel::choose(const ChatPartner& partner) {
  if (writesTo_ != partner.playerId) bar_.write("");  // words for somebody else
  writesTo_ = partner.playerId;
  partner_ = partner;
  isChosen_ = true;
}

void ChatPrivatePanel::talkTo(const ChatPartner& partner) {
  choose(partner);
  show();
}

void ChatPrivatePanel::onShowHandler() {
  isChosen_ = false;
  refresh();
  if (!partner_.playerId.isZero()) toNewest();
}

// When the tab is opened again, it begins with the contacts, unless somebody was chosen for it.
void ChatPrivatePanel::onHideHandler() {
  if (!isChosen_) partner_ = {};
  module().getPanel<EmotionPanel>().hide();
}

void ChatPrivatePanel::onReturn() {
  partner_ = {};
  module().getPanel<EmotionPanel>().hide();
  refresh();
}

void ChatPrivatePanel::refresh() {
  bool isTalking = !partner_.playerId.isZero();
  people_.setVisible(!isTalking);
  talk_.setVisible(isTalking);
  if (isTalking) return showLines();

  auto chats = proxy<ChatProxy>().getPrivateChats();
  fillRows(contacts_, std::move(chats), &ChatPrivatePanel::draw);
}

// ---- with whom

void ChatPrivatePanel::draw(Contact& row, const PrivateChat& chat) {
  UIHeadImg::on(row.head).updateData({.icon = chat.partner.iconId, .playerId = chat.partner.playerId});
  row.name.setText(chat.partner.name);
  row.legion.setText(chat.partner.legionName.empty() ? "" : "[" + chat.partner.legionName + "]");
  NodeUtils::alignNodeL2R({&row.name, &row.legion}, 8);
  RichLabel::on(row.last).setString({chat.chats.empty() ? RichLine() : ChatPreview::wordsOf(chat.chats.back())});
  row.dot.setVisible(chat.unread > 0);
  row.unread.setText(std::to_string(chat.unread));

  onHarmlessTap(row.chat, &ChatPrivatePanel::talkTo, chat.partner);
  onHarmlessTap(row.root, &ChatPrivatePanel::talkTo, chat.partner);
}

void ChatPrivatePanel::onFind() {
  std::string name(StringUtils::trim(nameBox_.text()));
  if (name.empty()) return say(929);                              // 请输入玩家名称
  if (name == proxy<RoleProxy>().getRoleName()) return say(930);  // 不能与自己私聊
  proxy<ChatProxy>().enterPrivate(name);
}

// The player may have begun to talk to somebody else meanwhile.
void ChatPrivatePanel::onFound(const PlayerBriefInfo& partner) {
  if (partner_.playerId.isZero()) talkTo({partner.playerId, partner.name, partner.legion, partner.iconId});
}

void ChatPrivatePanel::onFriends() { module().show<ChatFriendPanel>(); }

// ---- what was said

void ChatPrivatePanel::showLines() {
  static const std::deque<ChatInfo> none;
  const PrivateChat* chat = proxy<ChatProxy>().getPrivateChatObj(partner_.playerId);
  setText("talk/top/partnerTxt", partner_.name);

  const auto& said = chat ? chat->chats : none;
  lines_.show(said);
  find("talk/emptyTxt")->setVisible(said.empty());
  // After a new start the client knows with whom he has talked, but not what was said.
  setText("talk/emptyTxt", chat ? "以前说过的话没有保存，接着聊吧" : "还没有说过话，先问候一声吧");

  if (lines_.isAtEnd()) return markRead();
  int unread = chat ? chat->unread : 0;
  newBtn_.setVisible(unread > 0);
  newBtn_.setText(TextWords::get(Words::newMessages, unread));
}

void ChatPrivatePanel::toNewest() {
  lines_.jumpToEnd();
  markRead();
}

void ChatPrivatePanel::markRead() {
  newBtn_.setVisible(false);
  proxy<ChatProxy>().resetPrivateChatNotReadChatNum(partner_.playerId);
}

bool ChatPrivatePanel::onSay(const std::string& text) {
  if (!proxy<ChatProxy>().say(partner_, text)) return false;
  lines_.jumpToEnd();
  return true;
}

void ChatPrivatePanel::onRefused(const ChatRefusal& refusal) {
  if (refusal.channel == ChatChannel::PRIVATE && refusal.partner == writesTo_) bar_.giveBack(refusal.text);
}

// ---- friends

ChatFriendPanel::ChatFriendPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(Words::friends));
  listen(AppEvent::PROXY_FRIEND_INFO_UPDATE, &ChatFriendPanel::onShowHandler);
}

void ChatFriendPanel::onShowHandler() {
  fillRows(find("friends"), proxy<FriendProxy>().getFriends(), &ChatFriendPanel::draw);
}

void ChatFriendPanel::draw(Line& row, const FriendInfo& person) {
  UIHeadImg::on(row.head).updateData({.icon = person.iconId, .playerId = person.playerId});
  row.name.setText(fmt::format("Lv.{} {}", person.level, person.name));
  ChatPartner partner{person.playerId, person.name, {}, person.iconId};
  onHarmlessTap(row.chat, &ChatFriendPanel::onFriend, partner);
  onHarmlessTap(row.root, &ChatFriendPanel::onFriend, partner);
}

void ChatFriendPanel::onFriend(const ChatPartner& partner) {
  hide();
  module().getPanel<ChatPrivatePanel>().talkTo(partner);
}
