#include "modules/social/chat/chat_list.h"

#include "component/screen/basic_module.h"
#include "component/screen/effects.h"
#include "component/widget/rich_label.h"
#include "component/widget/social/ui_watch_player_info.h"
#include "component/widget/ui_head_img.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "framework/time_utils.h"
#include "game/chat_text.h"
#include "game/modules/player.h"
#include "game/proxy/events/red_bag_proxy.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/social/chat/chat_links.h"
#include "platform/scene/action.h"
#include "platform/scene/layout.h"
#include "platform/scene/pictures.h"

namespace {

constexpr float kFaceScale = 0.6f;
constexpr float kBubbleTop = 32, kBelowBubble = 16, kLeastHeight = 104;  // measures of a row
constexpr float kBesideText = 42, kOverText = 24;  // by which a bubble is wider and higher than its text
constexpr float kTail = 26;                        // of a bubble, towards the head
constexpr float kOwnEdge = 524;                    // where the player's own bubbles end on the right
constexpr float kOwnText = kOwnEdge - kTail;       // where the text in them ends
constexpr float kSlide = 90;                       // how far a new line slides to its place

UIWatchPlayerInfo::From originOf(ChatChannel channel) {
  if (channel == ChatChannel::PRIVATE) return UIWatchPlayerInfo::From::PRIVATE_CHAT;
  if (channel == ChatChannel::LEGION) return UIWatchPlayerInfo::From::LEGION_CHAT;
  return UIWatchPlayerInfo::From::WORLD_CHAT;
}

// Whether a tap on the line opens something. Such lines consist of pieces, as notices do.
bool isLink(const ChatInfo& chat) { return chat.share || chat.extendValue == ChatInfo::SERVERS_PACKET; }

RichLine wordsOf(const ChatInfo& chat) {
  if (chat.isVoice()) return {{fmt::format("{}″", chat.audioSec)}};
  if (!chat.isSystem() && !isLink(chat)) return ChatText::getChatItem(chat.context, kFaceScale);
  RichLine pieces = ChatText::getNoticeParams(chat.context);
  return pieces.empty() ? RichLine{{chat.context}} : pieces;
}

// What stands behind a name: in the legion's channel the speaker's job, elsewhere his legion.
std::string legionTagOf(const ChatInfo& chat) {
  if (chat.legionName.empty()) return "";
  const bool isAmongMembers = chat.type == ChatChannel::LEGION;
  std::string tag = isAmongMembers ? proxy<LegionProxy>().getJobName(chat.legionJob) : chat.legionName;
  return tag.empty() ? "" : "[" + tag + "]";
}

// The id of the red packet that a notice leads to, which one of its pieces bears. 0: none does.
int64_t packetIdIn(const RichLine& notice) {
  for (const RichText& piece : notice)
    if (int64_t id = std::atoll(piece.meaning.c_str()); id != 0) return id;
  return 0;
}

RichLine titlesOf(const ChatInfo& chat) {
  std::vector<int> titleTypes = chat.design;
  std::ranges::sort(titleTypes);
  RichLine line;
  for (int type : titleTypes) {
    if (Row title = ConfigDataManager::table(ConfigData::TitleConfig).find({{"type", type}})) {
      line.push_back({(line.empty() ? "" : " ") + std::string(title.text("title")),
                      ColorUtils::getColorByQuality(title.num("titleLv"))});
    }
  }
  return line;
}

// Puts the visible texts side by side, the first one next to the head. False if they need more room than there is.
bool alignFrom(bool fromRight, const std::vector<Text*>& texts) {
  constexpr float gap = 8;
  const Text* previous = nullptr;
  for (Text* text : texts) {
    if (!text->isVisible()) continue;
    if (previous) {
      Rect last = previous->box();
      Rect box = text->box();
      const float shift = fromRight ? last.x - gap - box.right() : last.right() + gap - box.x;
      text->setX(text->x() + shift);
    }
    previous = text;
  }
  if (!previous) return true;

  constexpr float edge = 8;
  Rect last = previous->box();
  return fromRight ? last.x >= edge : last.right() <= previous->parent()->width() - edge;
}

void setTextOrHide(Text& place, const std::string& text) {
  place.setVisible(!text.empty());
  place.setText(text);
}

}  // namespace

ChatList::ChatList(Node& view) : BasicComponent(view), list_(view.as<ListView>()) {
  list_.onScroll(handler(this, &ChatList::onScroll));
  onTap(newBtn_, &ChatList::jumpToEnd);
  MsgCenter::addEventListener(AppEvent::PROXY_CHAT_VOICE, handler(this, &ChatList::onVoicePlaying));
}

// ---- the list

// The list moves only when its lines change. Otherwise each refresh would stop the player's swipe.
void ChatList::show(const std::deque<ChatInfo>& chats, int unread) {
  const bool isUnchanged = std::ranges::equal(shownNumbers_, chats, {}, {}, &ChatInfo::number);
  if (!isUnchanged) showChanges(chats);
  if (isAtEnd()) return noteEnd();

  newBtn_.setVisible(unread > 0);
  newBtn_.setText(TextWords::get(927, unread));  // 有{}条新消息
}

void ChatList::showChanges(const std::deque<ChatInfo>& chats) {
  const bool wasAtEnd = isAtEnd();
  const bool wasEmpty = shownNumbers_.empty();
  const float heightBelow = -list_.inner().y();  // of the lines below those that are seen
  removeMissing(chats);
  list_.layOut();
  const float heightAbove = list_.hiddenLength() - heightBelow;

  for (const ChatInfo& chat : chats) {
    if (std::ranges::count(shownNumbers_, chat.number) > 0) continue;
    slidesIn_ = !wasEmpty && wasAtEnd;  // only while the player is looking at the newest lines
    shownNumbers_.push_back(chat.number);
    addLine(list_, chat, &ChatList::drawLine);
  }
  list_.layOut();

  if (wasAtEnd) {
    list_.jumpToBottom();
  } else {  // the player reads on where he is
    list_.jumpPast(heightAbove);
  }
  restHeadsOutOfSight();
}

void ChatList::removeMissing(const std::deque<ChatInfo>& chats) {
  for (size_t i = shownNumbers_.size(); i-- > 0;) {
    if (lookUp(chats, shownNumbers_[i], &ChatInfo::number)) continue;
    list_.remove(int(i));
    shownNumbers_.erase(shownNumbers_.begin() + std::ptrdiff_t(i));
  }
  std::erase_if(voices_, [](const Voice& voice) { return voice.icon.expired(); });
}

bool ChatList::isAtEnd() const {
  constexpr float tolerance = 20;
  list_.layOut();
  return list_.inner().y() >= -tolerance;
}

void ChatList::jumpToEnd() {
  list_.jumpToBottom();
  restHeadsOutOfSight();
}

void ChatList::onScroll(ScrollView::Event event) {
  restHeadsOutOfSight();
  if (event == ScrollView::ScrolledToBottom) noteEnd();
}

void ChatList::noteEnd() {
  newBtn_.setVisible(false);
  onEnd();
}

// The rings and pendants of heads stand still while nobody sees them.
void ChatList::restHeadsOutOfSight() {
  for (int i = 0; i < list_.count(); ++i) {
    Node& row = *list_.item(i);  // never null: chat lines stay built, even out of sight
    if (Node* head = row.lookUp("body/head")) UIHeadImg::on(*head).setResting(row.isCulled());
  }
}

// ---- a line

float ChatList::drawLine(Line& line, const ChatInfo& chat) {
  if (chat.isSystem()) return drawNotice(line.root, chat);
  const bool isOwn = chat.playerId == proxy<RoleProxy>().getPlayerId();
  return drawSpeech(line.root, chat, isOwn);
}

void ChatList::slideIn(Node& body, float offset) const {
  constexpr float seconds = 0.25f;
  if (!slidesIn_) return;

  Vec2 home = body.position();
  body.setPosition(home + Vec2{offset, 0});
  body.setOpacity(0);
  body.run(act::ease(act::Curve::SineOut, act::moveTo(seconds, home)));
  body.run(act::fadeIn(seconds));
}

float ChatList::drawNotice(Node& row, const ChatInfo& chat) {
  Node& body = row.addChild(Layout::make("chatNotice"));
  body.setName("notice");
  Text& content = body.find("contentTxt");
  RichLabel::on(content).setString({wordsOf(chat)});
  Node& ground = body.find("bubble");
  ground.setSize(ground.width(), content.height() + kOverText);

  float height = ground.height() + kBelowBubble;
  body.setAnchor(0, 1);
  body.setPosition(0, height);
  if (isLink(chat)) onTap(ground, &ChatList::onBubble, chat);
  slideIn(body, -kSlide);
  return height;
}

float ChatList::drawSpeech(Node& row, const ChatInfo& chat, bool isOwn) {
  Node& body = row.addChild(Layout::make(isOwn ? "chatOwn" : "chatOther"));
  body.setName("body");
  Speech& speech = body.getOrAttach<Speech>();
  drawHead(speech, chat);
  drawNames(speech, chat, isOwn);

  const float bubbleHeight = drawContent(speech, chat, isOwn);
  float height = std::max(kLeastHeight, kBubbleTop + bubbleHeight + kBelowBubble);
  body.setAnchor(0, 1);
  body.setPosition(0, height);
  slideIn(body, isOwn ? kSlide : -kSlide);
  return height;
}

void ChatList::drawHead(Speech& speech, const ChatInfo& chat) {
  constexpr int violetRing = 4, goldRing = 8;  // VIP levels
  UIHeadImg& head = UIHeadImg::on(speech.head);
  head.updateData({.icon = chat.iconId, .pendant = chat.pendantId, .frameId = chat.frameId, .playerId = chat.playerId});
  head.runPendantAction();
  if (chat.vipLevel >= violetRing && chat.frameId == 0)
    Effects::play(chat.vipLevel >= goldRing ? "rgb-vippinzi-jin" : "rgb-vippinzi-zi", head.getVipEffectNode());
  onTap(head.getButton(), &ChatList::onHead, Speaker{chat.playerId, chat.type});
}

void ChatList::drawNames(Speech& speech, const ChatInfo& chat, bool isOwn) {
  const bool isGuide = chat.playerType > 0;
  setTextOrHide(speech.name, isGuide ? fmt::format("【{}】{}", TextWords::get(908), chat.name) : chat.name);  // 向导
  setTextOrHide(speech.vip, chat.vipLevel > 0 ? fmt::format("V{}", chat.vipLevel) : "");
  setTextOrHide(speech.legion, legionTagOf(chat));
  if (chat.legionJob == LegionProxy::LEADER) speech.legion.setColor(ColorUtils::wordGreenColor);

  std::vector<Text*> parts{&speech.name, &speech.vip, &speech.title, &speech.legion};
  if (!isOwn) {
    parts.push_back(&speech.root.find<Text>("timeTxt"));
    setTextOrHide(*parts.back(), chat.time > 0 ? TimeUtils::setTimestampToString5(chat.time) : "");
  }

  auto showTitles = [&](const RichLine& titles) {
    speech.title.setVisible(!titles.empty());
    if (!titles.empty()) RichLabel::on(speech.title).setString({titles});
    return alignFrom(isOwn, parts);
  };
  // Shows as many titles as leave room for the rest.
  RichLine titles = titlesOf(chat);
  bool hasRoom = showTitles(titles);
  while (!hasRoom && !titles.empty()) {
    titles.pop_back();
    hasRoom = showTitles(titles);
  }
}

// Returns the height of the bubble, which fits the words.
float ChatList::drawContent(Speech& speech, const ChatInfo& chat, bool isOwn) {
  constexpr float speakerWidth = 36, leastWidth = 70, leastHeight = 52;
  if (chat.extendValue == ChatInfo::PLAYERS_PACKET) {
    Node& packet = drawPacket(speech, chat, isOwn);
    onTap(packet, &ChatList::onBubble, chat);
    return packet.height();
  }

  if (chat.extendValue == ChatInfo::SERVERS_PACKET) {
    speech.bubble.setFrame(Pictures::find(isOwn ? "images/chat/bgMy" : "images/chat/redbagBg"));
    speech.content.setOwnColor(color(0xfff0c4));
  }

  RichLabel& words = RichLabel::on(speech.content);
  words.setString({wordsOf(chat)});
  const float iconWidth = chat.isVoice() ? speakerWidth : 0;
  const float width = words.realWidth() + iconWidth;
  speech.bubble.setSize(std::max(leastWidth, width + kBesideText),
                        std::max(leastHeight, speech.content.height() + kOverText));
  speech.content.setX(isOwn ? kOwnText - width : speech.content.x() + iconWidth);

  speech.audio.setVisible(chat.isVoice());
  if (chat.isVoice()) voices_.push_back({chat.voiceId(), speech.audio.weak_from_this()});
  if (chat.isVoice() || isLink(chat)) onTap(speech.bubble, &ChatList::onBubble, chat);
  return speech.bubble.height();
}

Node& ChatList::drawPacket(Speech& speech, const ChatInfo& chat, bool isOwn) {
  speech.bubble.setVisible(false);
  speech.content.setVisible(false);

  auto packet = std::static_pointer_cast<Sprite>(Layout::make("chatPacket"));
  packet->setName("packet");
  packet->setFrame(Pictures::find(isOwn ? "images/chat/redBagNewBgMy" : "images/chat/redBagNewBg"));
  packet->setAnchor(speech.bubble.anchor().x, speech.bubble.anchor().y);
  packet->setPosition(speech.bubble.position());

  Row kind = ConfigDataManager::find(ConfigData::RedPacketConfig, chat.redBag.typeId);
  packet->find<Text>("wishTxt").setText(kind ? kind.text("describes") : chat.name + TextWords::get(Words::sentRedBag));
  packet->find<Text>("hintTxt").setText(TextWords::get(391010));  // 点击抢红包
  return speech.root.addChild(std::move(packet));
}

// ---- taps

void ChatList::onHead(const Speaker& speaker) {
  if (speaker.playerId == proxy<RoleProxy>().getPlayerId()) {
    GameUi::current().openModule(Modules::HeadAndPendantModule);
  } else if (BasicModule* chat = BasicModule::of(list_)) {
    chat->getPanel<UIWatchPlayerInfo>().ask(speaker.playerId, originOf(speaker.channel));
  }
}

void ChatList::onBubble(const ChatInfo& chat) {
  if (chat.isVoice()) return proxy<ChatProxy>().playVoice(chat);
  if (chat.extendValue == ChatInfo::PLAYERS_PACKET) return proxy<RedBagProxy>().grabPlayersPacket(chat);
  if (chat.extendValue == ChatInfo::SERVERS_PACKET) {
    RichLine notice = ChatText::getNoticeParams(chat.context);
    std::string giver = notice.empty() ? "" : notice[0].text;
    return proxy<RedBagProxy>().grabServersPacket(packetIdIn(notice), giver);
  }
  if (BasicModule* module = BasicModule::of(list_)) openChatLink(*module, chat);
}

void ChatList::onVoicePlaying(const std::string& id) {
  for (const Voice& voice : voices_) {
    auto icon = voice.icon.lock();
    if (!icon) continue;
    icon->stopActions();
    icon->setOpacity(255);
    if (voice.id == id) icon->run(act::forever(act::sequence(act::fadeOut(0.2f), act::fadeIn(0.2f))));
  }
}
