// The chat: what is said to the world, to the legion and from one player to another.
//
//   proxy<ChatProxy>().speak(ChatChannel::WORLD, "有人在吗？");     // is shown in the channel at once
//
// If the server refuses a line, it disappears from the channel, and PROXY_CHAT_REFUSED gives its words back. The same
// happens if the link is lost before the server's answer, unless the server sends the line after the next login.
#pragma once
#include <deque>

#include "framework/message.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/player/role_proxy.h"

enum class ChatChannel { PRIVATE = 0, WORLD = 1, LEGION = 2 };
enum class ChatShareType {
  SOLDIRE_TYPE = 1,
  REPORT_TYPE,
  ARENA_TYPE,
  RECRUIT_TYPE,
  ADVISER_TYPE,
  GMNOTIFIER_TYPE,  // a notice of the server's
  HERO_TYPE,
  PROP_TYPE,  // an item
  ORDNANCE_TYPE,
  RESOURCE_TYPE,  // a place of the world map
};

// What a shared line shows.
struct ChatShare {
  ChatShareType shareId{};
  std::string shareName = {};             // the thing's id; for soldiers their type
  Message shareInfo = {};                 // the server's answer, which describes the shared thing
  std::optional<WorldTile> posInfo = {};  // the place that a notice is about
};

// A red packet that a player hands out: its own id, and its kind (RedPacketConfig).
struct RedBagRef {
  int64_t id = 0;
  int typeId = 0;
  FIELDS(id, typeId)
};

struct ChatInfo {
  enum Extend {
    PLAYER,  // what somebody says
    // Somebody throws a red packet with an activity's coins. The server writes the line, in pieces as notices have them:
    // one is his name, another bears the packet's id. It comes as his own line or as the system's.
    SERVERS_PACKET,
    NO_BARRAGE,     // doesn't rise over other screens (UIChatBarrage)
    PLAYERS_PACKET  // a player's own line: he hands out `redBag`
  };
  static constexpr int VOICE = 2;  // contextType

  Id playerId = {};  // who speaks; for the system see isSystem()
  std::string name = {};
  int iconId = 0, pendantId = 0, frameId = 0, level = 0, vipLevel = 0;
  std::string legionName = {};
  int legionJob = 0;
  std::vector<int> design = {};  // titles
  // Words and faces. For shares and notices a list of pieces (game/chat_text.h).
  std::string context = {};
  int contextType = 0;            // 1: words, VOICE: a voice message
  std::string chatClientId = {};  // see voiceId()
  int audioSec = 0;
  ChatChannel type{};
  int64_t time = 0;
  int extendValue = PLAYER;
  int playerType = 0;  // above 0: 【向导】 stands before the name
  Id receivePlayerId = {};
  RedBagRef redBag = {};
  FIELDS(playerId, name, iconId, pendantId, frameId, level, vipLevel, legionName, legionJob, design, context,
         contextType, chatClientId, audioSec, type, time, extendValue, playerType, receivePlayerId, redBag)
  // Set by the client:
  std::optional<ChatShare> share = {};
  int64_t number = 0;  // tells apart the lines that are kept; 0: not kept yet

  bool operator==(const ChatInfo& o) const { return number == o.number; }
  bool isSystem() const { return playerId.isZero() || playerId.isGmNotice(); }
  bool isVoice() const { return contextType == VOICE; }
  // The name under which this device keeps the line's sound. chatClientId alone won't do: the speaker's client makes it
  // up, and could have copied somebody else's.
  std::string voiceId() const { return playerId.text() + '-' + chatClientId; }
};

// With whom the player talks in private.
struct ChatPartner {
  Id playerId = {};
  std::string name = {}, legionName = {};
  int iconId = 0;
  FIELDS(playerId, name, legionName, iconId)
  bool operator==(const ChatPartner&) const = default;
};

// Another player, as the server describes him to whoever asks.
struct PlayerBriefInfo {
  Id playerId = {};
  std::string name = {};
  int level = 0, vipLv = 0, militaryRank = 0;
  int64_t capacity = 0;
  std::string legion = {};
  int iconId = 0, pendantId = 0;
  int cityIcon = 0, boom = 0, boomUpLimit = 0;  // his city and its prosperity
  FIELDS(playerId, name, level, vipLv, militaryRank, capacity, legion, iconId, pendantId, cityIcon, boom, boomUpLimit)
  ChatPartner asPartner() const { return {playerId, name, legion, iconId}; }
};

struct ChatOpen {           // Modules::ChatModule
  PlayerBriefInfo partner;  // with whom a private chat is to open
};

// What the player and another one have said to each other.
struct PrivateChat {
  ChatPartner partner = {};
  int64_t lastTime = 0;  // when one of them spoke last
  int unread = 0;
  std::deque<ChatInfo> chats = {};
};
struct ChatRefusal {
  ChatChannel channel{};
  Id partner = {};  // to whom a private line was said
  std::string text = {};
};

struct BlockedPlayer {
  Id playerId = {};
  std::string name = {};
  int iconId = 0, level = 0;
  FIELDS(playerId, name, iconId, level)
};
enum class BlockedIn { MAIL, CHAT };
struct BlockedPlayers {
  static constexpr int most = 30;
  BlockedIn where{};
  std::vector<BlockedPlayer> players = {};
};
// Modules::ReportModule, where a player is reported for what he has said.
struct ReportOpen {
  bool inWorldChat = false;
  Id playerId;
  std::string playerName = {};
};

// One of a player's lines, as the server keeps it for reports.
struct ReportChatInfo {
  int64_t reportId = 0;
  int type = 0;  // 1: said to the world, 0: in private
  std::string context;
  Id playerId;
  int64_t time = 0;
  FIELDS(reportId, type, context, playerId, time)
};
struct PlayerReport {
  int reason = 0;
  std::string context;
  std::vector<ReportChatInfo> reportInfo;
  FIELDS(reason, context, reportInfo)
};

// What another player has said lately. The server keeps it for reports.
struct SaidLines {
  Id playerId;
  std::vector<ReportChatInfo> lines;
};

// What a player tells everybody, over all screens.
struct PublicNotice {
  // In characters. Screens cut longer texts, which another client may have sent.
  static constexpr int longest = 40;
  std::string name, mess;
  int type = 0;  // the item with which it was sent; some items decorate it
  FIELDS(name, mess, type)
};

struct ChatLines {
  ChatChannel type{};
  std::vector<ChatInfo> chats;
};

namespace AppEvent {
inline constexpr Event<ChatLines> PROXY_GET_CHAT_INFO;  // the new lines of one channel
// New lines of both channels, without those that the server repeats after a login.
inline constexpr Event<std::vector<ChatInfo>> PROXY_GET_CHAT_INFO_BARRAGE;
inline constexpr Event<ChatInfo> PROXY_CHAT_RESP;  // a private line has come
inline constexpr Event<PlayerBriefInfo> PROXY_GET_CHATPERSON_INFO;
inline constexpr Event<PlayerBriefInfo> PROXY_CHAT_FOUND;  // the player whom enterPrivate has looked for by his name
inline constexpr Event<> CLEAR_TOOLBAR_CMD;                // the HUD has no last line to show any more
inline constexpr Event<> PROXY_CHAT_LINES;                 // lines have come or gone; sent at most once a frame
inline constexpr Event<ChatRefusal> PROXY_CHAT_REFUSED;
inline constexpr Event<std::string> PROXY_CHAT_VOICE;  // the voiceId() that is playing; empty: it has ended
inline constexpr Event<SaidLines> PROXY_CHAT_SAID;
inline constexpr Event<std::vector<PublicNotice>> PROXY_PUBLIC_NOTICES;
inline constexpr Event<BlockedPlayers> PROXY_SHIELDCHAT_INFO;
// The number of unread lines in all channels.
inline constexpr Event<int> CHAT_NOSEE_UPDATE;
}  // namespace AppEvent

class ChatProxy final : public BasicProxy {
 public:
  // How many lines are kept of each channel and of each private chat.
  static constexpr size_t Max_Chat_Count = 30, Max_PrivateChat_Count = 15;
  static constexpr int maxSend = 5;  // the least seconds between two lines in a channel

  ChatProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message& snapshot) override;
  void resetAttr() override;

  // What was said, the newest last.
  void addChats(const std::vector<ChatInfo>& chats);  // as if the server had pushed them
  const ChatInfo* getLastChatInfo() const { return lastLine_ ? &*lastLine_ : nullptr; }
  const std::deque<ChatInfo>& getWorldChatList() const { return world_.chats; }
  const std::deque<ChatInfo>& getLegionChatList() const { return legion_.chats; }
  const PrivateChat* getPrivateChatObj(Id partner) const;
  std::vector<PrivateChat> getPrivateChats() const;  // the one with the latest line comes first

  // What the player has not seen yet. A screen that shows lines has to reset their number.
  int getNotReadChatNum(ChatChannel channel) const;
  int getAllReadChatNum() const;  // how many are unread in all channels, in spite of its name
  void resetNotReadChatNum(ChatChannel channel);
  void resetPrivateChatNotReadChatNum(Id partner);

  // Sends what the player says. False when he can't speak now; he is told why.
  bool speak(ChatChannel channel, const std::string& text);
  bool speakVoice(ChatChannel channel, const std::string& sound, int seconds);  // sound: in base64
  bool speak(const ChatPartner& partner, const std::string& text);
  bool canSpeakOrSay(ChatChannel channel) const;    // the last line was said at least maxSend seconds ago
  void playVoice(const ChatInfo& chat);             // asks the server for the sound if it isn't here
  void askMyType() const { query<ASK_MY_TYPE>(); }  // ChatInfo::playerType for the player's own lines

  void watchPlayerInfoReq(Id playerId) const;  // answered by PROXY_GET_CHATPERSON_INFO
  void enterPrivate(Id playerId);              // opens a private chat with the player
  void enterPrivate(const std::string& name);  // answered by PROXY_CHAT_FOUND
  // Blocks players, lists the blocked ones (PROXY_SHIELDCHAT_INFO), and unblocks them.
  void onShieldPlayerReq(BlockedIn where, Id playerId);
  void onShieldPlayerListReq(BlockedIn where);
  void removeShieldReq(BlockedIn where, Id playerId);
  void askSaidLines(bool inWorld, Id playerId) const;  // for a report; answered by PROXY_CHAT_SAID
  bool report(const PlayerReport& report) { return request<REPORT_PLAYER>(report); }

  // What the server is asked, and what it tells by itself.
  enum Command {
    SAY = 140000,
    ASK_ABOUT_PLAYER = 140001,
    WHISPER = 140002,
    PARTNER_WHISPERED = 140003,
    FIND_PARTNER = 140004,
    BLOCK_PLAYER = 140005,
    ASK_BLOCK_LIST = 140006,
    UNBLOCK_PLAYER = 140007,
    NOTICES_PUBLISHED = 140008,
    ASK_MY_TYPE = 140009,
    ASK_WHAT_WAS_SAID = 140010,
    REPORT_PLAYER = 140011,
    PARTNERS_LISTED = 140012,
    FETCH_VOICE = 140100
  };

 private:
  struct Channel {
    std::deque<ChatInfo> chats;
    int unread = 0;
    // The lines from before the last login, which the server repeats after it.
    std::deque<ChatInfo> beforeLogin = {};
  };
  // What the player has said last in a channel or in private: he can't say the same words twice running.
  struct Speech {
    std::string text = {};
    Id partner = {};                  // in private: to whom
    std::optional<double> time = {};  // by Clock::seconds
  };
  // A line that is shown already, while the server hasn't granted it yet.
  struct SentLine {
    ChatInfo chat = {};
    // What the player had said before this line. It counts as his last words again if the line is refused.
    Speech speechBefore = {};
    // PrivateChat::lastTime without this line. 0: the conversation began with it.
    int64_t lastTimeBefore = 0;
  };
  // What is to happen when the server has found a partner.
  struct Lookup {
    std::optional<SentLine> line = {};  // the line that is said to him; none: a chat with him opens
    bool isInChat = false;              // the player has looked for him in the chat itself
  };
  struct PlayerAnswer;

  Channel& channelOf(ChatChannel type) { return type == ChatChannel::LEGION ? legion_ : world_; }
  bool canSendTextOrSay(ChatChannel channel, const std::string& text, Id partner = {}) const;
  ChatInfo makeOwnLine(ChatChannel channel, const std::string& text) const;
  SentLine rememberSpeech(const ChatInfo& chat);
  void speakInChannel(ChatInfo chat, const std::string& context);
  void receiveLines(std::vector<ChatInfo> chats);
  void addToChannel(ChatChannel type, const std::vector<ChatInfo>& chats);
  bool isRepeated(const ChatInfo& chat) const;
  void confirmOwnLine(ChatInfo& chat);
  void dropHeardLines(ChatChannel type, Id partner, int64_t time);
  static bool startVoice(const std::string& id, const std::string& sound, int seconds);
  void addToConversation(ChatInfo chat, const ChatPartner& partner);
  void onPrivateLine(const ChatInfo& push);
  void onPartner(const PlayerAnswer& answer, const Lookup& lookup);
  void sendPrivateLine(const SentLine& sent, const PlayerAnswer& partner);
  void onPrivateLineAnswered(const SentLine& sent, bool isGranted);
  void takeBack(const SentLine& sent);
  void dropFromConversation(const SentLine& sent);
  void takeBackLostLines();
  void forgetRequests() override;
  void forgetFormerLegion();
  void updateLastLine(const ChatInfo& chat);
  void notifyUnread();

  Channel world_, legion_;
  std::map<Id, PrivateChat> privateChats_;
  std::optional<ChatInfo> lastLine_;
  std::map<ChatChannel, Speech> lastSpeeches_;
  std::deque<SentLine> unconfirmedLines_;         // lines in the channels that the server hasn't granted yet
  std::deque<SentLine> unconfirmedPrivateLines_;  // the same in private
  std::deque<SentLine> lostLines_;                // lines that may have been heard before the link was lost
  int64_t lastNumber_ = 0, legionId_ = 0;
  int ownPlayerType_ = 0, notifiedUnread_ = 0;
};
