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
  bar_.warnsOfEmpty = true;
  lines_.onEnd = handler(this, &ChatPrivatePanel::markRead);

  onTap(find("people/top/findBtn"), &ChatPrivatePanel::onFind);
  onTap(find("people/top/friendBtn"), &ChatPrivatePanel::openFriends);
  onTap(find("talk/top/returnBtn"), &ChatPrivatePanel::onReturn);

  listen(AppEvent::PROXY_CHAT_LINES, &ChatPrivatePanel::refresh);
  listen(AppEvent::PROXY_CHAT_FOUND, &ChatPrivatePanel::onPlayerFound);
  MsgCenter::addEventListener(AppEvent::PROXY_CHAT_REFUSED, handler(this, &ChatPrivatePanel::onRefused));
}

void ChatPrivatePanel::choosePartner(const ChatPartner& partner) {
  if (addresseeId_ != partner.playerId) bar_.write("");  // removes words that were meant for another player
  addresseeId_ = partner.playerId;
  partner_ = partner;
  isPartnerChosen_ = true;
}

void ChatPrivatePanel::talkTo(const ChatPartner& partner) {
  choosePartner(partner);
  show();
}

void ChatPrivatePanel::onShowHandler() {
  isPartnerChosen_ = false;
  refresh();
  if (!partner_.playerId.isZero()) lines_.jumpToEnd();
}

// When the tab is opened again, it begins with the contacts, unless somebody was chosen for it.
void ChatPrivatePanel::onHideHandler() {
  if (!isPartnerChosen_) partner_ = {};
  module().callIfShown(&EmotionPanel::close);
}

void ChatPrivatePanel::onReturn() {
  partner_ = {};
  module().callIfShown(&EmotionPanel::close);
  refresh();
}

void ChatPrivatePanel::refresh() {
  bool isTalking = !partner_.playerId.isZero();
  contactsPage_.setVisible(!isTalking);
  talkPage_.setVisible(isTalking);
  if (isTalking) return showLines();

  auto chats = proxy<ChatProxy>().getPrivateChats();
  fillRows(contacts_, std::move(chats), &ChatPrivatePanel::drawContact);
}

// ---- the contacts

void ChatPrivatePanel::drawContact(Contact& row, const PrivateChat& chat) {
  UIHeadImg::on(row.head).updateData({.icon = chat.partner.iconId, .playerId = chat.partner.playerId});
  row.name.setText(chat.partner.name);
  row.legion.setText(chat.partner.legionName.empty() ? "" : "[" + chat.partner.legionName + "]");
  NodeUtils::alignNodeL2R({&row.name, &row.legion}, 8);
  const RichLine lastWords = chat.chats.empty() ? RichLine() : ChatPreview::wordsOf(chat.chats.back());
  RichLabel::on(row.last).setString({lastWords});
  row.unread.show(chat.unread);

  onTap(row.chat, &ChatPrivatePanel::talkTo, chat.partner);
  onTap(row.root, &ChatPrivatePanel::talkTo, chat.partner);
}

void ChatPrivatePanel::onFind() {
  std::string name(StringUtils::trim(nameBox_.text()));
  if (name.empty()) return say(929);                              // 请输入玩家名称
  if (name == proxy<RoleProxy>().getRoleName()) return say(930);  // 不能与自己私聊
  proxy<ChatProxy>().enterPrivate(name);
}

// If the player has begun to talk to somebody else meanwhile, that talk stays open.
void ChatPrivatePanel::onPlayerFound(const PlayerBriefInfo& partner) {
  if (partner_.playerId.isZero()) talkTo(partner.asPartner());
}

void ChatPrivatePanel::openFriends() { module().show<ChatFriendPanel>(); }

// ---- what was said

void ChatPrivatePanel::showLines() {
  static const std::deque<ChatInfo> noLines;
  const PrivateChat* chat = proxy<ChatProxy>().getPrivateChatObj(partner_.playerId);
  setText("talk/top/partnerTxt", partner_.name);

  const auto& said = chat ? chat->chats : noLines;
  lines_.show(said, chat ? chat->unread : 0);
  find("talk/emptyTxt")->setVisible(said.empty());
  // After a new start, the client still knows with whom the player has talked, but not what was said.
  // 以前说过的话没有保存，接着聊吧 / 还没有说过话，先问候一声吧
  setText("talk/emptyTxt", TextWords::get(chat ? 938 : 939));
}

void ChatPrivatePanel::markRead() { proxy<ChatProxy>().resetPrivateChatNotReadChatNum(partner_.playerId); }

bool ChatPrivatePanel::onSay(const std::string& text) {
  const bool isSent = proxy<ChatProxy>().speak(partner_, text);
  if (isSent) lines_.jumpToEnd();
  return isSent;
}

void ChatPrivatePanel::onRefused(const ChatRefusal& refusal) {
  if (refusal.channel == ChatChannel::PRIVATE && refusal.partner == addresseeId_) bar_.giveBack(refusal.text);
}

// ---- friends

ChatFriendPanel::ChatFriendPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(Words::friends));
  listen(AppEvent::PROXY_FRIEND_INFO_UPDATE, &ChatFriendPanel::onShowHandler);
}

void ChatFriendPanel::onShowHandler() {
  fillRows(find("friends"), proxy<FriendProxy>().getFriends(), &ChatFriendPanel::drawFriend);
}

void ChatFriendPanel::drawFriend(Line& row, const FriendInfo& person) {
  UIHeadImg::on(row.head).updateData({.icon = person.iconId, .playerId = person.playerId});
  row.name.setText(fmt::format("Lv.{} {}", person.level, person.name));
  ChatPartner partner{person.playerId, person.name, {}, person.iconId};
  onTap(row.chat, &ChatFriendPanel::onFriend, partner);
  onTap(row.root, &ChatFriendPanel::onFriend, partner);
}

void ChatFriendPanel::onFriend(const ChatPartner& partner) {
  hide();
  module().getPanel<ChatPrivatePanel>().talkTo(partner);
}
