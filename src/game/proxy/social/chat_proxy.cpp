#include "game/proxy/social/chat_proxy.h"

#include <span>

#include "framework/look_up.h"
#include "framework/string_utils.h"
#include "game/audio_manager.h"
#include "game/game_config.h"
#include "game/modules/social.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/player/honour_proxy.h"
#include "game/say.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"

struct ChatProxy::PlayerAnswer {
  int rs = 0;
  PlayerBriefInfo info;
  FIELDS(rs, info)
};

namespace {

using Power = PlayerPowerDefine;

struct Broadcast {
  std::optional<ChatInfo> chatInfo;
  std::vector<PublicNotice> info;
  FIELDS(chatInfo, info)
};
struct ChatAnswer {
  int rs = 0;
  std::vector<ChatInfo> chats;
  FIELDS(rs, chats)
};
struct PrivateLine {
  ChatInfo chatInfo;
  FIELDS(chatInfo)
};
struct SayRequest {
  ChatChannel type{};
  std::string context;
  int contextType = 0;
  std::string chatClientId;
  int audioSec = 0;
  FIELDS(type, context, contextType, chatClientId, audioSec)
};
struct WhisperRequest {
  Id playerId;
  std::string context;
  int contextType = 0;
  FIELDS(playerId, context, contextType)
};
struct WhichPlayer {
  Id playerId;
  FIELDS(playerId)
};

// Answers to a command come in the order of its requests.
template <class T>
std::optional<T> takeFirst(std::deque<T>& waiting) {
  if (waiting.empty()) return {};
  T first = std::move(waiting.front());
  waiting.pop_front();
  return first;
}

struct PartnerById {
  int type = 0;  // the server looks for the player by his id
  Id playerId;
  FIELDS(type, playerId)
};
struct PartnerByName {
  int type = 1;  // by his name
  std::string name;
  FIELDS(type, name)
};
struct WhichBlocked {
  BlockedIn type{};
  Id playerId;
  FIELDS(type, playerId)
};
struct BlockList {
  BlockedIn type{};
  FIELDS(type)
};
struct MyType {
  int type = 0;
  FIELDS(type)
};
struct SaidBy {
  int type = 0;  // 1: what he has said in the world's channel; 0: in private
  Id playerId;
  FIELDS(type, playerId)
};
struct SaidAnswer {
  int rs = 0;
  std::vector<ReportChatInfo> reportInfo;
  FIELDS(rs, reportInfo)
};
struct BlockedAnswer {
  int rs = 0;
  std::vector<BlockedPlayer> infos;
  FIELDS(rs, infos)
};
struct Partners {
  struct Partner {
    Id playerId;
    std::string name, legionName;
    int iconId = 0;
    int64_t time = 0;
    FIELDS(playerId, name, legionName, iconId, time)
  };
  std::vector<Partner> privatePlayers;
  FIELDS(privatePlayers)
};
struct VoiceRequest {
  std::string chatClientId;
  ChatChannel type{};
  FIELDS(chatClientId, type)
};
struct VoiceAnswer {
  int rs = 0;
  std::string context;
  int audioSec = 0;
  FIELDS(rs, context, audioSec)
};

constexpr int kWords = 1;  // contextType

// Takes the sounds out of voice messages, since they are far longer than any text, and a line only has to name its
// sound. Of many sounds only the last ones are stored on the device.
void shorten(std::span<ChatInfo> chats) {
  constexpr size_t most = AudioManager::mostVoiceMessages / 2;  // a login may tell of both channels one by one
  auto left = size_t(std::ranges::count_if(chats, &ChatInfo::isVoice));
  for (ChatInfo& chat : chats) {
    if (!chat.isVoice()) {
      chat.context = StringUtils::cutIfEndless(std::move(chat.context));
      continue;
    }
    chat.audioSec = std::clamp(chat.audioSec, 1, AudioManager::longestVoiceMessage());
    const std::string sound = std::exchange(chat.context, {});
    if (left <= most && !sound.empty()) AudioManager::saveRecorderSound(chat.voiceId(), sound);
    --left;
  }
}

void dropLine(std::deque<ChatInfo>& chats, int64_t number) {
  std::erase_if(chats, [number](const ChatInfo& chat) { return chat.number == number; });
}

}  // namespace

ChatProxy::ChatProxy() {
  onMessage<SAY>([this](const ChatAnswer& answer) {
    if (answer.rs >= 0) return receive(answer.chats);
    if (auto refused = takeFirst(saying_)) takeBack(*refused);
  });

  onGranted<ASK_ABOUT_PLAYER>([](const PlayerAnswer& answer) {
    MsgCenter::sendNotification(AppEvent::PROXY_GET_CHATPERSON_INFO, answer.info);
  });

  onMessage<WHISPER>([this](const ResultAnswer& answer, const Said& said) { onWhispered(said, answer.rs == 0); });
  onMessage<PARTNER_WHISPERED>([this](const PrivateLine& push) { onPrivateLine(push.chatInfo); });
  onMessage<FIND_PARTNER>(&ChatProxy::onPartner);

  onGranted<BLOCK_PLAYER>([] { ::say(932); });  // 已屏蔽该玩家
  onGranted<ASK_BLOCK_LIST>([](const BlockedAnswer& answer, const BlockList& list) {
    MsgCenter::sendNotification(AppEvent::PROXY_SHIELDCHAT_INFO, {list.type, answer.infos});
  });
  onMessage<UNBLOCK_PLAYER>(
      [this](const ResultAnswer&, const WhichBlocked& unblocked) { onShieldPlayerListReq(unblocked.type); });

  // Only the player's own line is added here: the server sends those of others by itself.
  onMessage<NOTICES_PUBLISHED>([this](const Broadcast& push) {
    MsgCenter::sendNotification(AppEvent::PROXY_PUBLIC_NOTICES, push.info);
    if (push.chatInfo && push.chatInfo->playerId == proxy<RoleProxy>().getPlayerId()) addChats({*push.chatInfo});
  });

  onMessage<ASK_MY_TYPE>([this](const MyType& answer) {
    myType_ = answer.type;
    takeBackUnheard();  // after a login, the server has told all lines that it has heard by now
  });

  onGranted<ASK_WHAT_WAS_SAID>([](const SaidAnswer& answer, const SaidBy& asked) {
    SaidLines said{asked.playerId, answer.reportInfo};
    // The server writes "nil" where a line had no words.
    std::erase_if(said.lines, [](const ReportChatInfo& line) { return line.context.empty() || line.context == "nil"; });
    MsgCenter::sendNotification(AppEvent::PROXY_CHAT_SAID, said);
  });
  onGranted<REPORT_PLAYER>([] { ::say(921); });  // 举报已提交，感谢您的监督

  onMessage<PARTNERS_TOLD>([this](const Partners& push) {
    for (const auto& [playerId, name, legionName, iconId, time] : push.privatePlayers) {
      PrivateChat& chat = private_[playerId];
      chat.partner = {playerId, name, legionName, iconId};
      chat.lastTime = std::max(chat.lastTime, time);
      settleLost(ChatChannel::PRIVATE, playerId, time);
    }
    MsgCenter::delaySendNotification(AppEvent::PROXY_CHAT_LINES);
  });

  onGranted<FETCH_VOICE>([](const VoiceAnswer& answer, const std::string& voiceId) {
    if (GameUi::current().isModuleShow(Modules::ChatModule)) startVoice(voiceId, answer.context, answer.audioSec);
  });

  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &ChatProxy::forgetFormerLegion));
  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_MAINSCENE_BUILDING_UPDATE,
                              handler(this, &ChatProxy::forgetFormerLegion));
}

// The server tells again what the channels hold: none of it is news, and what was read stays read. Only the client
// knows what was said in private.
void ChatProxy::initSyncData(const Message&) {
  MsgCenter::sendNotification(AppEvent::CLEAR_TOOLBAR_CMD);
  for (Channel* channel : {&world_, &legion_}) {
    if (channel->chats.empty()) continue;  // the link broke again before the server had told the lines: keep `before`
    channel->before = std::exchange(channel->chats, {});
  }
  MsgCenter::delaySendNotification(AppEvent::PROXY_CHAT_LINES);
}

void ChatProxy::afterInitSyncData(const Message&) {
  if (!unsure_.empty()) askMyType();  // its answer comes after all chat lines that follow a login
  forgetFormerLegion();
  tellUnread();
}

void ChatProxy::resetAttr() {
  unsure_.clear();  // another account may log in, to which these lines don't belong
  world_ = {};
  legion_ = {};
  private_.clear();
  speeches_.clear();
  last_.reset();
  myType_ = 0;
  toldUnread_ = 0;
}

void ChatProxy::forgetRequests() {
  for (auto* lost : {&saying_, &whispering_}) {
    std::ranges::move(*lost, std::back_inserter(unsure_));
    lost->clear();
  }
}

// After a login the server tells when the player last spoke in a channel, and when he or his partner last did in
// private. If that is later than all lines that the client knew before the lost one, the server has heard the lost one.
// Two lines are at least maxSend seconds apart, which leaves room for a clock that is a little off.
void ChatProxy::settleLost(ChatChannel type, Id partner, int64_t time) {
  std::erase_if(unsure_, [&](const Said& lost) {
    const ChatInfo& chat = lost.chat;
    return chat.type == type && chat.receivePlayerId == partner && time > lost.lastTime &&
           time >= chat.time - maxSend / 2;
  });
}

// The newest line first: taking one back restores what had been said before it.
void ChatProxy::takeBackUnheard() {
  const std::deque<Said> unheard = std::exchange(unsure_, {});
  std::for_each(unheard.rbegin(), unheard.rend(), [this](const Said& said) { takeBack(said); });
  // Words come back into the box in which the player wrote them, but a voice message has to be spoken again.
  if (std::ranges::any_of(unheard, [](const Said& said) { return said.chat.isVoice(); }))
    ::say(934);  // 语音没有送达，请重新录制
}

void ChatProxy::forgetFormerLegion() {
  int64_t legionId = proxy<RoleProxy>().getRoleAttrValue(Power::POWER_LegionId);
  if (legionId == legionId_) return;

  legionId_ = legionId;
  legion_ = {};
  if (last_ && last_->type == ChatChannel::LEGION) {
    last_.reset();
    MsgCenter::sendNotification(AppEvent::CLEAR_TOOLBAR_CMD);
  }

  tellUnread();
  MsgCenter::delaySendNotification(AppEvent::PROXY_CHAT_LINES);
}

// ---- what is heard

void ChatProxy::setLast(const ChatInfo& chat) {
  if (!last_ || chat.time >= last_->time) last_ = chat;
}

void ChatProxy::addChats(const std::vector<ChatInfo>& chats) {
  if (chats.empty()) return;
  setLast(*std::ranges::max_element(chats, {}, &ChatInfo::time));
  addToChannel(ChatChannel::WORLD, chats);
  addToChannel(ChatChannel::LEGION, chats);

  std::vector<ChatInfo> news;
  std::ranges::copy_if(chats, std::back_inserter(news), [this](const ChatInfo& chat) { return !isToldAgain(chat); });
  MsgCenter::sendNotification(AppEvent::PROXY_GET_CHAT_INFO_BARRAGE, news);

  MsgCenter::delaySendNotification(AppEvent::PROXY_CHAT_LINES);
  tellUnread();
}

// Takes those of the lines that belong to the channel.
void ChatProxy::addToChannel(ChatChannel type, const std::vector<ChatInfo>& chats) {
  ChatLines lines{type, {}};
  std::ranges::copy_if(chats, std::back_inserter(lines.chats), [type](const auto& chat) { return chat.type == type; });
  if (lines.chats.empty()) return;

  const Id own = proxy<RoleProxy>().getPlayerId();
  auto isUnread = [&](const ChatInfo& chat) { return chat.playerId != own && !isToldAgain(chat); };
  Channel& target = channel(type);
  target.unread += int(std::ranges::count_if(lines.chats, isUnread));

  size_t first = lines.chats.size() - std::min(lines.chats.size(), Max_Chat_Count);
  for (size_t i = first; i < lines.chats.size(); ++i) {
    if (lines.chats[i].number != 0) continue;  // the line is there already
    target.chats.push_back(lines.chats[i]);
    target.chats.back().number = ++lastNumber_;
  }
  while (target.chats.size() > Max_Chat_Count) target.chats.pop_front();

  MsgCenter::sendNotification(AppEvent::PROXY_GET_CHAT_INFO, lines);
}

bool ChatProxy::isToldAgain(const ChatInfo& chat) const {
  const auto& before = chat.type == ChatChannel::LEGION ? legion_.before : world_.before;
  return std::ranges::any_of(before, [&chat](const ChatInfo& told) {
    return told.playerId == chat.playerId && told.time == chat.time && told.context == chat.context;
  });
}

void ChatProxy::receive(std::vector<ChatInfo> chats) {
  shorten(chats);
  for (ChatInfo& chat : chats) settleOwn(chat);
  addChats(chats);
}

// The server's copy of a line that the player has said here: others read the line as this copy has it.
void ChatProxy::settleOwn(ChatInfo& chat) {
  if (chat.playerId != proxy<RoleProxy>().getPlayerId() || chat.extendValue != ChatInfo::PLAYER) return;
  auto said = std::ranges::find(saying_, chat.type, [](const Said& line) { return line.chat.type; });
  if (said == saying_.end()) {
    settleLost(chat.type, {}, chat.time);
    return;
  }

  chat.number = said->chat.number;
  saying_.erase(said);
  auto& kept = channel(chat.type).chats;
  ChatInfo* echo = lookUp(kept, chat.number, &ChatInfo::number);
  if (!echo) return;  // newer lines have pushed it out

  echo->time = chat.time;
  if (echo->context == chat.context) return;
  echo->context = chat.context;
  echo->number = ++lastNumber_;  // a screen draws each number once
}

void ChatProxy::playVoice(const ChatInfo& chat) {
  if (!startVoice(chat.voiceId(), {}, chat.audioSec))
    queryWithContext<FETCH_VOICE>(chat.voiceId(), VoiceRequest{chat.chatClientId, chat.type});
}

bool ChatProxy::startVoice(const std::string& id, const std::string& sound, int seconds) {
  auto ended = handler([] { MsgCenter::sendNotification(AppEvent::PROXY_CHAT_VOICE, {}); });
  if (!AudioManager::playRecorderSound(id, sound, seconds, ended)) return false;
  MsgCenter::sendNotification(AppEvent::PROXY_CHAT_VOICE, id);
  return true;
}

// ---- what is unread

int ChatProxy::getNotReadChatNum(ChatChannel type) const {
  if (type != ChatChannel::PRIVATE) return type == ChatChannel::LEGION ? legion_.unread : world_.unread;
  int all = 0;
  for (const auto& [partner, chat] : private_) all += chat.unread;
  return all;
}

int ChatProxy::getAllReadChatNum() const {
  return world_.unread + legion_.unread + getNotReadChatNum(ChatChannel::PRIVATE);
}

void ChatProxy::resetNotReadChatNum(ChatChannel type) {
  channel(type).unread = 0;
  tellUnread();
}

void ChatProxy::resetPrivateChatNotReadChatNum(Id partner) {
  if (PrivateChat* chat = lookUp(private_, partner)) chat->unread = 0;
  tellUnread();
}

void ChatProxy::tellUnread() {
  int unread = getAllReadChatNum();
  if (unread == toldUnread_) return;
  toldUnread_ = unread;
  MsgCenter::sendNotification(AppEvent::CHAT_NOSEE_UPDATE, unread);
}

// ---- what the player says

bool ChatProxy::canSpeakOrSay(ChatChannel type) const {
  const Speech* last = lookUp(speeches_, type);
  if (!last || !last->time || Clock::seconds() - *last->time >= maxSend) return true;
  ::say(914);  // 主公说得太快了，请稍后再说
  return false;
}

bool ChatProxy::canSendTextOrSay(ChatChannel type, const std::string& text, Id partner) const {
  if (!canSpeakOrSay(type)) return false;
  const Speech* last = lookUp(speeches_, type);
  if (!last || last->text != text || last->partner != partner) return true;
  ::say(931);  // 不可重复发送相同消息！
  return false;
}

ChatInfo ChatProxy::ownLine(ChatChannel type, const std::string& text) const {
  const RoleProxy& role = proxy<RoleProxy>();
  return {.playerId = role.getPlayerId(),
          .name = role.getRoleName(),
          .iconId = role.getHeadId(),
          .pendantId = role.getPendantId(),
          .frameId = proxy<FrameProxy>().getMyUsingFrameId(),
          .level = role.getRoleAttrInt(Power::POWER_level),
          .vipLevel = role.getRoleAttrInt(Power::POWER_vipLevel),
          .legionName = role.getLegionName(),
          .legionJob = proxy<LegionProxy>().getMineJob(),
          .design = proxy<TitleProxy>().getMyUsingTitle(),
          .context = text,
          .contextType = kWords,
          .type = type,
          .time = int64_t(GameConfig::run().serverTime),
          .playerType = myType_};
}

ChatProxy::Said ChatProxy::rememberSpeech(const ChatInfo& chat) {
  Speech now{chat.context, chat.receivePlayerId, Clock::seconds()};
  return {chat, std::exchange(speeches_[chat.type], now)};
}

bool ChatProxy::say(ChatChannel type, const std::string& text) {
  if (!canSendTextOrSay(type, text)) return false;
  sayAloud(ownLine(type, text), text);
  return true;
}

bool ChatProxy::sayVoice(ChatChannel type, const std::string& sound, int seconds) {
  if (!canSpeakOrSay(type)) return false;
  ChatInfo chat = ownLine(type, {});
  chat.contextType = ChatInfo::VOICE;
  chat.chatClientId = chat.playerId.text() + std::to_string(Clock::now());
  chat.audioSec = seconds;
  AudioManager::saveRecorderSound(chat.voiceId(), sound);
  sayAloud(chat, sound);
  return true;
}

void ChatProxy::sayAloud(ChatInfo chat, const std::string& context) {
  chat.number = ++lastNumber_;
  saying_.push_back(rememberSpeech(chat));
  auto& kept = channel(chat.type).chats;
  kept.push_back(chat);
  if (kept.size() > Max_Chat_Count) kept.pop_front();
  MsgCenter::delaySendNotification(AppEvent::PROXY_CHAT_LINES);
  send<SAY>(SayRequest{chat.type, context, chat.contextType, chat.chatClientId, chat.audioSec});
}

void ChatProxy::takeBack(const Said& said) {
  const ChatInfo& chat = said.chat;
  speeches_[chat.type] = said.before;
  if (chat.type == ChatChannel::PRIVATE) {
    dropFromConversation(said);
  } else {
    dropLine(channel(chat.type).chats, chat.number);
  }

  MsgCenter::delaySendNotification(AppEvent::PROXY_CHAT_LINES);
  if (!chat.isVoice())
    MsgCenter::sendNotification(AppEvent::PROXY_CHAT_REFUSED, {chat.type, chat.receivePlayerId, chat.context});
}

void ChatProxy::dropFromConversation(const Said& said) {
  PrivateChat* conversation = lookUp(private_, said.chat.receivePlayerId);
  if (!conversation) return;
  auto& chats = conversation->chats;
  dropLine(chats, said.chat.number);
  conversation->lastTime = chats.empty() ? said.lastTime : std::max(said.lastTime, chats.back().time);
  if (said.lastTime == 0 && chats.empty()) private_.erase(said.chat.receivePlayerId);
}

// ---- in private

const PrivateChat* ChatProxy::getPrivateChatObj(Id partner) const { return lookUp(private_, partner); }

std::vector<PrivateChat> ChatProxy::getPrivateChats() const {
  std::vector<PrivateChat> all;
  for (const auto& [partner, chat] : private_) all.push_back(chat);
  std::ranges::stable_sort(all, std::greater(), &PrivateChat::lastTime);
  return all;
}

void ChatProxy::addToConversation(ChatInfo chat, const ChatPartner& partner) {
  PrivateChat& conversation = private_[partner.playerId];
  conversation.partner = partner;
  conversation.lastTime = chat.time;
  if (chat.number == 0) chat.number = ++lastNumber_;
  conversation.chats.push_back(std::move(chat));
  if (conversation.chats.size() > Max_PrivateChat_Count) conversation.chats.pop_front();
  MsgCenter::delaySendNotification(AppEvent::PROXY_CHAT_LINES);
}

void ChatProxy::onPrivateLine(const ChatInfo& push) {
  ChatInfo chat = push;
  shorten({&chat, 1});
  if (chat.playerId != proxy<RoleProxy>().getPlayerId()) {
    addToConversation(chat, {chat.playerId, chat.name, chat.legionName, chat.iconId});
    ++private_[chat.playerId].unread;
    // If the player's own lines are taken back, this one is the last of the conversation.
    for (Said& said : whispering_)
      if (said.chat.receivePlayerId == chat.playerId) said.lastTime = chat.time;
  }

  setLast(chat);
  MsgCenter::sendNotification(AppEvent::PROXY_CHAT_RESP, chat);
  tellUnread();
}

// The server looks for the partner first: he may have blocked the player, or be gone.
bool ChatProxy::say(const ChatPartner& partner, const std::string& text) {
  if (!canSendTextOrSay(ChatChannel::PRIVATE, text, partner.playerId)) return false;

  ChatInfo chat = ownLine(ChatChannel::PRIVATE, text);
  chat.receivePlayerId = partner.playerId;
  chat.number = ++lastNumber_;
  Said said = rememberSpeech(chat);
  if (const PrivateChat* before = getPrivateChatObj(partner.playerId)) said.lastTime = before->lastTime;

  addToConversation(chat, partner);
  whispering_.push_back(said);
  requestInParallelWithContext<FIND_PARTNER>(Lookup{said}, PartnerById{.playerId = partner.playerId});
  return true;
}

void ChatProxy::onWhispered(const Said& said, bool isGranted) {
  std::erase_if(whispering_, [&](const Said& line) { return line.chat.number == said.chat.number; });
  if (!isGranted) takeBack(said);
}

void ChatProxy::enterPrivate(Id playerId) {
  queryWithContext<FIND_PARTNER>(Lookup{}, PartnerById{.playerId = playerId});
}

void ChatProxy::enterPrivate(const std::string& name) {
  queryWithContext<FIND_PARTNER>(Lookup{.isInChat = true}, PartnerByName{.name = name});
}

void ChatProxy::onPartner(const PlayerAnswer& answer, const Lookup& lookup) {
  if (lookup.line) return whisper(*lookup.line, answer);
  if (answer.rs != 0) return;

  if (GameUi::current().hasPlayerMovedOn()) {
    logger::info("{} is found too late for a chat", answer.info.name);
  } else if (lookup.isInChat) {
    MsgCenter::sendNotification(AppEvent::PROXY_CHAT_FOUND, answer.info);
  } else {
    GameUi::current().openModule(Modules::ChatModule, {answer.info});
  }
}

void ChatProxy::whisper(const Said& said, const PlayerAnswer& partner) {
  if (partner.rs != 0) return onWhispered(said, false);
  const PlayerBriefInfo& info = partner.info;
  // A conversation that was begun from the list of friends lacks the partner's legion.
  if (PrivateChat* chat = lookUp(private_, info.playerId))
    chat->partner = {info.playerId, info.name, info.legion, info.iconId};
  requestInParallelWithContext<WHISPER>(said, WhisperRequest{info.playerId, said.chat.context, kWords});
}

// ---- other players

void ChatProxy::watchPlayerInfoReq(Id playerId) const { query<ASK_ABOUT_PLAYER>(WhichPlayer{playerId}); }
void ChatProxy::askSaid(bool inWorld, Id playerId) const { query<ASK_WHAT_WAS_SAID>(SaidBy{inWorld, playerId}); }
void ChatProxy::onShieldPlayerReq(BlockedIn where, Id playerId) {
  request<BLOCK_PLAYER>(WhichBlocked{where, playerId});
}
void ChatProxy::onShieldPlayerListReq(BlockedIn where) { query<ASK_BLOCK_LIST>(BlockList{where}); }
void ChatProxy::removeShieldReq(BlockedIn where, Id playerId) {
  request<UNBLOCK_PLAYER>(WhichBlocked{where, playerId});
}
