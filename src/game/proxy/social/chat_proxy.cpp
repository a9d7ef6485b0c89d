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

// Cuts endless texts, and moves the sounds of voice messages to the device's store: they are far longer than any text,
// and a line only has to name its sound. Of many sounds only the last ones are stored.
void shortenLines(std::span<ChatInfo> chats) {
  constexpr size_t maxStored = AudioManager::mostVoiceMessages / 2;  // a login may send both channels one by one
  auto soundsLeft = size_t(std::ranges::count_if(chats, &ChatInfo::isVoice));
  for (ChatInfo& chat : chats) {
    if (!chat.isVoice()) {
      chat.context = StringUtils::cutIfEndless(std::move(chat.context));
      continue;
    }
    chat.audioSec = std::clamp(chat.audioSec, 1, AudioManager::longestVoiceMessage());
    const std::string sound = std::exchange(chat.context, {});
    if (soundsLeft <= maxStored && !sound.empty()) AudioManager::saveRecorderSound(chat.voiceId(), sound);
    --soundsLeft;
  }
}

void dropLine(std::deque<ChatInfo>& chats, int64_t number) {
  std::erase_if(chats, [number](const ChatInfo& chat) { return chat.number == number; });
}

}  // namespace

ChatProxy::ChatProxy() {
  onMessage<SAY>([this](const ChatAnswer& answer) {
    if (answer.rs >= 0) return receiveLines(answer.chats);
    const std::optional<SentLine> refused = takeFirst(unconfirmedLines_);
    if (refused) takeBack(*refused);
  });

  onGranted<ASK_ABOUT_PLAYER>([](const PlayerAnswer& answer) {
    MsgCenter::sendNotification(AppEvent::PROXY_GET_CHATPERSON_INFO, answer.info);
  });

  onMessage<WHISPER>(
      [this](const ResultAnswer& answer, const SentLine& sent) { onPrivateLineAnswered(sent, answer.rs == 0); });
  onMessage<PARTNER_WHISPERED>([this](const PrivateLine& push) { onPrivateLine(push.chatInfo); });
  onMessage<FIND_PARTNER>(&ChatProxy::onPartner);

  onGranted<BLOCK_PLAYER>([] { say(932); });  // 已屏蔽该玩家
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
    ownPlayerType_ = answer.type;
    takeBackLostLines();  // after a login, the server has sent all lines that it knows by now
  });

  onGranted<ASK_WHAT_WAS_SAID>([](const SaidAnswer& answer, const SaidBy& asked) {
    SaidLines said{asked.playerId, answer.reportInfo};
    // The server writes "nil" where a line had no words.
    std::erase_if(said.lines, [](const ReportChatInfo& line) { return line.context.empty() || line.context == "nil"; });
    MsgCenter::sendNotification(AppEvent::PROXY_CHAT_SAID, said);
  });
  onGranted<REPORT_PLAYER>([] { say(921); });  // 举报已提交，感谢您的监督

  onMessage<PARTNERS_LISTED>([this](const Partners& push) {
    for (const auto& [playerId, name, legionName, iconId, time] : push.privatePlayers) {
      PrivateChat& chat = privateChats_[playerId];
      chat.partner = {playerId, name, legionName, iconId};
      chat.lastTime = std::max(chat.lastTime, time);
      dropHeardLines(ChatChannel::PRIVATE, playerId, time);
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

// After a login the server repeats the lines of the channels. They aren't new, and what was read stays read. Private
// lines stay, as only the client keeps them.
void ChatProxy::initSyncData(const Message&) {
  MsgCenter::sendNotification(AppEvent::CLEAR_TOOLBAR_CMD);
  for (Channel* channel : {&world_, &legion_}) {
    if (channel->chats.empty()) continue;  // the link broke again before the lines came: beforeLogin is still needed
    channel->beforeLogin = std::exchange(channel->chats, {});
  }
  MsgCenter::delaySendNotification(AppEvent::PROXY_CHAT_LINES);
}

void ChatProxy::afterInitSyncData(const Message&) {
  if (!lostLines_.empty()) askMyType();  // its answer comes after all chat lines that follow a login
  forgetFormerLegion();
  notifyUnread();
}

void ChatProxy::resetAttr() {
  lostLines_.clear();  // another account may log in, to which these lines don't belong
  world_ = {};
  legion_ = {};
  privateChats_.clear();
  lastSpeeches_.clear();
  lastLine_.reset();
  ownPlayerType_ = 0;
  notifiedUnread_ = 0;
}

void ChatProxy::forgetRequests() {
  for (auto* lost : {&unconfirmedLines_, &unconfirmedPrivateLines_}) {
    std::ranges::move(*lost, std::back_inserter(lostLines_));
    lost->clear();
  }
}

// Removes the lost lines that the server has heard after all. After a login it says at what `time` the player last spoke
// in a channel, and when he or his partner last did in private. If that is later than all lines that the client knew
// before the lost one, the server has heard the lost one. Two lines are at least maxSend seconds apart, which leaves
// room for a clock that is a little off.
void ChatProxy::dropHeardLines(ChatChannel type, Id partner, int64_t time) {
  std::erase_if(lostLines_, [&](const SentLine& lost) {
    const ChatInfo& chat = lost.chat;
    return chat.type == type && chat.receivePlayerId == partner && time > lost.lastTimeBefore &&
           time >= chat.time - maxSend / 2;
  });
}

// The newest line comes first: taking a line back restores what the player had said before it.
void ChatProxy::takeBackLostLines() {
  const std::deque<SentLine> unheard = std::exchange(lostLines_, {});
  std::for_each(unheard.rbegin(), unheard.rend(), [this](const SentLine& sent) { takeBack(sent); });
  // Words come back into the box in which the player wrote them, but a voice message has to be spoken again.
  if (std::ranges::any_of(unheard, [](const SentLine& sent) { return sent.chat.isVoice(); }))
    say(934);  // 语音没有送达，请重新录制
}

void ChatProxy::forgetFormerLegion() {
  int64_t legionId = proxy<RoleProxy>().getRoleAttrValue(Power::POWER_LegionId);
  if (legionId == legionId_) return;

  legionId_ = legionId;
  legion_ = {};
  if (lastLine_ && lastLine_->type == ChatChannel::LEGION) {
    lastLine_.reset();
    MsgCenter::sendNotification(AppEvent::CLEAR_TOOLBAR_CMD);
  }

  notifyUnread();
  MsgCenter::delaySendNotification(AppEvent::PROXY_CHAT_LINES);
}

// ---- what is heard

void ChatProxy::updateLastLine(const ChatInfo& chat) {
  if (!lastLine_ || chat.time >= lastLine_->time) lastLine_ = chat;
}

void ChatProxy::addChats(const std::vector<ChatInfo>& chats) {
  if (chats.empty()) return;
  updateLastLine(*std::ranges::max_element(chats, {}, &ChatInfo::time));
  addToChannel(ChatChannel::WORLD, chats);
  addToChannel(ChatChannel::LEGION, chats);

  std::vector<ChatInfo> newChats;
  std::ranges::copy_if(chats, std::back_inserter(newChats), [this](const ChatInfo& chat) { return !isRepeated(chat); });
  MsgCenter::sendNotification(AppEvent::PROXY_GET_CHAT_INFO_BARRAGE, newChats);

  MsgCenter::delaySendNotification(AppEvent::PROXY_CHAT_LINES);
  notifyUnread();
}

// Adds those of the lines that belong to the channel.
void ChatProxy::addToChannel(ChatChannel type, const std::vector<ChatInfo>& chats) {
  ChatLines lines{type, {}};
  std::ranges::copy_if(chats, std::back_inserter(lines.chats), [type](const auto& chat) { return chat.type == type; });
  if (lines.chats.empty()) return;

  const Id ownId = proxy<RoleProxy>().getPlayerId();
  auto isUnread = [&](const ChatInfo& chat) { return chat.playerId != ownId && !isRepeated(chat); };
  Channel& target = channelOf(type);
  target.unread += int(std::ranges::count_if(lines.chats, isUnread));

  const size_t addedCount = std::min(lines.chats.size(), Max_Chat_Count);
  for (size_t i = lines.chats.size() - addedCount; i < lines.chats.size(); ++i) {
    if (lines.chats[i].number != 0) continue;  // the line is there already
    target.chats.push_back(lines.chats[i]);
    target.chats.back().number = ++lastNumber_;
  }
  while (target.chats.size() > Max_Chat_Count) target.chats.pop_front();

  MsgCenter::sendNotification(AppEvent::PROXY_GET_CHAT_INFO, lines);
}

bool ChatProxy::isRepeated(const ChatInfo& chat) const {
  const auto& beforeLogin = chat.type == ChatChannel::LEGION ? legion_.beforeLogin : world_.beforeLogin;
  return std::ranges::any_of(beforeLogin, [&chat](const ChatInfo& known) {
    return known.playerId == chat.playerId && known.time == chat.time && known.context == chat.context;
  });
}

void ChatProxy::receiveLines(std::vector<ChatInfo> chats) {
  shortenLines(chats);
  for (ChatInfo& chat : chats) confirmOwnLine(chat);
  addChats(chats);
}

// If the player has said the line here, it is shown already, and the server has granted it now. The shown line takes
// over the server's time and words, so the player reads it as others do.
void ChatProxy::confirmOwnLine(ChatInfo& chat) {
  if (chat.playerId != proxy<RoleProxy>().getPlayerId() || chat.extendValue != ChatInfo::PLAYER) return;
  auto sent = std::ranges::find(unconfirmedLines_, chat.type, [](const SentLine& line) { return line.chat.type; });
  if (sent == unconfirmedLines_.end()) {
    dropHeardLines(chat.type, {}, chat.time);
    return;
  }

  chat.number = sent->chat.number;
  unconfirmedLines_.erase(sent);
  auto& chats = channelOf(chat.type).chats;
  ChatInfo* shown = lookUp(chats, chat.number, &ChatInfo::number);
  if (!shown) return;  // newer lines have pushed it out

  shown->time = chat.time;
  if (shown->context == chat.context) return;
  shown->context = chat.context;
  shown->number = ++lastNumber_;  // a screen draws each number once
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

int ChatProxy::getNotReadChatNum(ChatChannel channel) const {
  if (channel != ChatChannel::PRIVATE) return channel == ChatChannel::LEGION ? legion_.unread : world_.unread;
  int all = 0;
  for (const auto& [partner, chat] : privateChats_) all += chat.unread;
  return all;
}

int ChatProxy::getAllReadChatNum() const {
  return world_.unread + legion_.unread + getNotReadChatNum(ChatChannel::PRIVATE);
}

void ChatProxy::resetNotReadChatNum(ChatChannel channel) {
  channelOf(channel).unread = 0;
  notifyUnread();
}

void ChatProxy::resetPrivateChatNotReadChatNum(Id partner) {
  if (PrivateChat* chat = lookUp(privateChats_, partner)) chat->unread = 0;
  notifyUnread();
}

void ChatProxy::notifyUnread() {
  int unread = getAllReadChatNum();
  if (unread == notifiedUnread_) return;
  notifiedUnread_ = unread;
  MsgCenter::sendNotification(AppEvent::CHAT_NOSEE_UPDATE, unread);
}

// ---- what the player says

bool ChatProxy::canSpeakOrSay(ChatChannel channel) const {
  const Speech* last = lookUp(lastSpeeches_, channel);
  if (!last || !last->time || Clock::seconds() - *last->time >= maxSend) return true;
  say(914);  // 主公说得太快了，请稍后再说
  return false;
}

bool ChatProxy::canSendTextOrSay(ChatChannel channel, const std::string& text, Id partner) const {
  if (!canSpeakOrSay(channel)) return false;
  const Speech* last = lookUp(lastSpeeches_, channel);
  if (!last || last->text != text || last->partner != partner) return true;
  say(931);  // 不可重复发送相同消息！
  return false;
}

ChatInfo ChatProxy::makeOwnLine(ChatChannel channel, const std::string& text) const {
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
          .type = channel,
          .time = int64_t(GameConfig::run().serverTime),
          .playerType = ownPlayerType_};
}

// Notes the line as the player's last words. Returns it with those that it replaces.
ChatProxy::SentLine ChatProxy::rememberSpeech(const ChatInfo& chat) {
  Speech speech{chat.context, chat.receivePlayerId, Clock::seconds()};
  Speech speechBefore = std::exchange(lastSpeeches_[chat.type], speech);
  return {chat, std::move(speechBefore)};
}

bool ChatProxy::speak(ChatChannel channel, const std::string& text) {
  if (!canSendTextOrSay(channel, text)) return false;
  speakInChannel(makeOwnLine(channel, text), text);
  return true;
}

bool ChatProxy::speakVoice(ChatChannel channel, const std::string& sound, int seconds) {
  if (!canSpeakOrSay(channel)) return false;
  ChatInfo chat = makeOwnLine(channel, {});
  chat.contextType = ChatInfo::VOICE;
  chat.chatClientId = chat.playerId.text() + std::to_string(Clock::now());
  chat.audioSec = seconds;
  AudioManager::saveRecorderSound(chat.voiceId(), sound);
  speakInChannel(chat, sound);
  return true;
}

void ChatProxy::speakInChannel(ChatInfo chat, const std::string& context) {
  chat.number = ++lastNumber_;
  unconfirmedLines_.push_back(rememberSpeech(chat));
  auto& chats = channelOf(chat.type).chats;
  chats.push_back(chat);
  if (chats.size() > Max_Chat_Count) chats.pop_front();
  MsgCenter::delaySendNotification(AppEvent::PROXY_CHAT_LINES);
  send<SAY>(SayRequest{chat.type, context, chat.contextType, chat.chatClientId, chat.audioSec});
}

void ChatProxy::takeBack(const SentLine& sent) {
  const ChatInfo& chat = sent.chat;
  lastSpeeches_[chat.type] = sent.speechBefore;
  if (chat.type == ChatChannel::PRIVATE) {
    dropFromConversation(sent);
  } else {
    dropLine(channelOf(chat.type).chats, chat.number);
  }

  MsgCenter::delaySendNotification(AppEvent::PROXY_CHAT_LINES);
  if (!chat.isVoice())
    MsgCenter::sendNotification(AppEvent::PROXY_CHAT_REFUSED, {chat.type, chat.receivePlayerId, chat.context});
}

void ChatProxy::dropFromConversation(const SentLine& sent) {
  PrivateChat* conversation = lookUp(privateChats_, sent.chat.receivePlayerId);
  if (!conversation) return;
  auto& chats = conversation->chats;
  dropLine(chats, sent.chat.number);
  conversation->lastTime = chats.empty() ? sent.lastTimeBefore : std::max(sent.lastTimeBefore, chats.back().time);
  if (sent.lastTimeBefore == 0 && chats.empty()) privateChats_.erase(sent.chat.receivePlayerId);
}

// ---- in private

const PrivateChat* ChatProxy::getPrivateChatObj(Id partner) const { return lookUp(privateChats_, partner); }

std::vector<PrivateChat> ChatProxy::getPrivateChats() const {
  auto all = valuesOf(privateChats_);
  std::ranges::stable_sort(all, std::greater(), &PrivateChat::lastTime);
  return all;
}

void ChatProxy::addToConversation(ChatInfo chat, const ChatPartner& partner) {
  PrivateChat& conversation = privateChats_[partner.playerId];
  conversation.partner = partner;
  conversation.lastTime = chat.time;
  if (chat.number == 0) chat.number = ++lastNumber_;
  conversation.chats.push_back(std::move(chat));
  if (conversation.chats.size() > Max_PrivateChat_Count) conversation.chats.pop_front();
  MsgCenter::delaySendNotification(AppEvent::PROXY_CHAT_LINES);
}

void ChatProxy::onPrivateLine(const ChatInfo& push) {
  ChatInfo chat = push;
  shortenLines({&chat, 1});
  if (chat.playerId != proxy<RoleProxy>().getPlayerId()) {
    addToConversation(chat, {chat.playerId, chat.name, chat.legionName, chat.iconId});
    ++privateChats_[chat.playerId].unread;
    // If the player's own lines are taken back, this one is the last of the conversation.
    for (SentLine& sent : unconfirmedPrivateLines_)
      if (sent.chat.receivePlayerId == chat.playerId) sent.lastTimeBefore = chat.time;
  }

  updateLastLine(chat);
  MsgCenter::sendNotification(AppEvent::PROXY_CHAT_RESP, chat);
  notifyUnread();
}

// The server looks for the partner first: he may have blocked the player, or no longer exist.
bool ChatProxy::speak(const ChatPartner& partner, const std::string& text) {
  if (!canSendTextOrSay(ChatChannel::PRIVATE, text, partner.playerId)) return false;

  ChatInfo chat = makeOwnLine(ChatChannel::PRIVATE, text);
  chat.receivePlayerId = partner.playerId;
  chat.number = ++lastNumber_;
  SentLine sent = rememberSpeech(chat);
  if (const PrivateChat* conversation = getPrivateChatObj(partner.playerId))
    sent.lastTimeBefore = conversation->lastTime;

  addToConversation(chat, partner);
  unconfirmedPrivateLines_.push_back(sent);
  requestInParallelWithContext<FIND_PARTNER>(Lookup{sent}, PartnerById{.playerId = partner.playerId});
  return true;
}

void ChatProxy::onPrivateLineAnswered(const SentLine& sent, bool isGranted) {
  std::erase_if(unconfirmedPrivateLines_, [&](const SentLine& line) { return line.chat.number == sent.chat.number; });
  if (!isGranted) takeBack(sent);
}

void ChatProxy::enterPrivate(Id playerId) {
  queryWithContext<FIND_PARTNER>(Lookup{}, PartnerById{.playerId = playerId});
}

void ChatProxy::enterPrivate(const std::string& name) {
  queryWithContext<FIND_PARTNER>(Lookup{.isInChat = true}, PartnerByName{.name = name});
}

void ChatProxy::onPartner(const PlayerAnswer& answer, const Lookup& lookup) {
  if (lookup.line) return sendPrivateLine(*lookup.line, answer);
  if (answer.rs != 0) return;

  if (GameUi::current().hasPlayerMovedOn()) {
    logger::info("玩家已转到别处，不再打开私聊：{}", answer.info.name);
  } else if (lookup.isInChat) {
    MsgCenter::sendNotification(AppEvent::PROXY_CHAT_FOUND, answer.info);
  } else {
    GameUi::current().openModule(Modules::ChatModule, {answer.info});
  }
}

void ChatProxy::sendPrivateLine(const SentLine& sent, const PlayerAnswer& partner) {
  if (partner.rs != 0) return onPrivateLineAnswered(sent, false);
  const PlayerBriefInfo& info = partner.info;
  // A conversation that was begun from the list of friends lacks the partner's legion.
  if (PrivateChat* chat = lookUp(privateChats_, info.playerId)) chat->partner = info.asPartner();
  requestInParallelWithContext<WHISPER>(sent, WhisperRequest{info.playerId, sent.chat.context, kWords});
}

// ---- other players

void ChatProxy::watchPlayerInfoReq(Id playerId) const { query<ASK_ABOUT_PLAYER>(WhichPlayer{playerId}); }
void ChatProxy::askSaidLines(bool inWorld, Id playerId) const { query<ASK_WHAT_WAS_SAID>(SaidBy{inWorld, playerId}); }
void ChatProxy::onShieldPlayerReq(BlockedIn where, Id playerId) {
  request<BLOCK_PLAYER>(WhichBlocked{where, playerId});
}
void ChatProxy::onShieldPlayerListReq(BlockedIn where) { query<ASK_BLOCK_LIST>(BlockList{where}); }
void ChatProxy::removeShieldReq(BlockedIn where, Id playerId) {
  request<UNBLOCK_PLAYER>(WhichBlocked{where, playerId});
}
