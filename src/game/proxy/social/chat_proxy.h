// The chat: what is said to the world, to the legion and from one player to another.
//
//   proxy<ChatProxy>().say(ChatChannel::WORLD, "有人在吗？");     // is shown in the channel at once
//
// If the server refuses a line, it disappears again, and PROXY_CHAT_REFUSED gives its words back. The same happens
// after a lost link, unless the server then sends the line with all others.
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
  std::string shareName = {};             // the thing's id, for soldiers their type
  Message shareInfo = {};                 // the server's answer, to read the shared thing from
  std::optional<WorldTile> posInfo = {};  // the place that a notice tells of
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

  Id playerId = {};  // if it is zero or that of notices, the system speaks
  std::string name = {};
  int iconId = 0, pendantId = 0, frameId = 0, level = 0, vipLevel = 0;
  std::string legionName = {};
  int legionJob = 0;
  std::vector<int> design = {};  // titles
  std::string context = {};      // words and faces; of shares and notices a list of pieces (game/chat_text.h)
  int contextType = 0;
  std::string chatClientId = {};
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
  int64_t number = 0;  // tells kept lines apart

  bool operator==(const ChatInfo& o) const { return number == o.number; }
  bool isSystem() const { return playerId.isZero() || playerId.isGmNotice(); }
  bool isVoice() const { return contextType == VOICE; }
  // The name of its sound on this device. chatClientId alone won't do: the speaker's client makes it up, and could have
  // copied somebody else's.
  std::string voiceId() const { return playerId.text() + '-' + chatClientId; }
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
};

struct ChatOpen {           // Modules::ChatModule
  PlayerBriefInfo partner;  // of a private chat
};

struct ChatPartner {
  Id playerId = {};
  std::string name = {}, legionName = {};
  int iconId = 0;
  FIELDS(playerId, name, legionName, iconId)
  bool operator==(const ChatPartner&) const = default;
};
// What the player and another one have said to each other.
struct PrivateChat {
  ChatPartner partner = {};
  int64_t lastTime = 0;
  int unread = 0;
  std::deque<ChatInfo> chats = {};
};
struct ChatRefusal {
  ChatChannel channel{};
  Id partner = {};  // of a private line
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
struct ReportOpen {  // Modules::ReportModule, where a player is reported for what he has said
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
  static constexpr int longest = 40;  // characters, whatever another client has sent
  std::string name, mess;
  int type = 0;  // of the item with which it was sent, which may decorate it
  FIELDS(name, mess, type)
};

struct ChatLines {
  ChatChannel type{};
  std::vector<ChatInfo> chats;
};

namespace AppEvent {
inline constexpr Event<ChatLines> PROXY_GET_CHAT_INFO;  // new ones of a channel
// New lines of both channels, without those that a login tells again.
inline constexpr Event<std::vector<ChatInfo>> PROXY_GET_CHAT_INFO_BARRAGE;
inline constexpr Event<ChatInfo> PROXY_CHAT_RESP;  // a private one
inline constexpr Event<PlayerBriefInfo> PROXY_GET_CHATPERSON_INFO;
inline constexpr Event<PlayerBriefInfo> PROXY_CHAT_FOUND;  // the search in a chat found him
inline constexpr Event<> CLEAR_TOOLBAR_CMD;                // the HUD has no last line to show any more
inline constexpr Event<> PROXY_CHAT_LINES;                 // lines have come or gone; at most once a frame
inline constexpr Event<ChatRefusal> PROXY_CHAT_REFUSED;
inline constexpr Event<std::string> PROXY_CHAT_VOICE;  // the playing one's id; empty: none
inline constexpr Event<SaidLines> PROXY_CHAT_SAID;
inline constexpr Event<std::vector<PublicNotice>> PROXY_PUBLIC_NOTICES;
inline constexpr Event<BlockedPlayers> PROXY_SHIELDCHAT_INFO;
// The number of unread lines in all channels.
inline constexpr Event<int> CHAT_NOSEE_UPDATE;
}  // namespace AppEvent

class ChatProxy final : public BasicProxy {
 public:
  static constexpr size_t Max_Chat_Count = 30, Max_PrivateChat_Count = 15;  // kept of a channel, of a conversation
  static constexpr int maxSend = 5;                                         // s between two lines in a channel

  ChatProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message& snapshot) override;
  void resetAttr() override;

  // What was said, the newest last.
  void addChats(const std::vector<ChatInfo>& chats);  // as if the server had pushed them
  const ChatInfo* getLastChatInfo() const { return last_ ? &*last_ : nullptr; }
  const std::deque<ChatInfo>& getWorldChatList() const { return world_.chats; }
  const std::deque<ChatInfo>& getLegionChatList() const { return legion_.chats; }
  const PrivateChat* getPrivateChatObj(Id partner) const;
  std::vector<PrivateChat> getPrivateChats() const;  // the one with the latest line comes first

  // What the player has not seen yet. A screen that shows lines has to reset their number.
  int getNotReadChatNum(ChatChannel channel) const;
  int getAllReadChatNum() const;  // the unread lines of all channels, for all its name
  void resetNotReadChatNum(ChatChannel channel);
  void resetPrivateChatNotReadChatNum(Id partner);

  // Says something. False when that isn't possible now; the player is told why.
  bool say(ChatChannel channel, const std::string& text);
  bool sayVoice(ChatChannel channel, const std::string& sound, int seconds);  // base64
  bool say(const ChatPartner& partner, const std::string& text);
  bool canSpeakOrSay(ChatChannel channel) const;  // not so soon after the last line
  void playVoice(const ChatInfo& chat);           // a line's sound; the server keeps what isn't here
  void askMyType() const { look<140009>(); }      // ChatInfo::playerType of the player's own lines

  void watchPlayerInfoReq(Id playerId) const;  // answered by PROXY_GET_CHATPERSON_INFO
  void enterPrivate(Id playerId);              // a private chat with him
  void enterPrivate(const std::string& name);  // or with the player of this name
  // Blocked players. PROXY_SHIELDCHAT_INFO brings the list.
  void onShieldPlayerReq(BlockedIn where, Id playerId);
  void onShieldPlayerListReq(BlockedIn where);
  void removeShieldReq(BlockedIn where, Id playerId);
  void askSaid(bool inWorld, Id playerId) const;  // for a report; answered by PROXY_CHAT_SAID
  bool report(const PlayerReport& report) { return ask<140011>(report); }

 private:
  struct Channel {
    std::deque<ChatInfo> chats;
    int unread = 0;
    std::deque<ChatInfo> before = {};  // lines from before the last login: the server tells them again
  };
  // What was said last in a channel, or in private and to whom: the same words aren't said twice.
  struct Speech {
    std::string text = {};
    Id partner = {};
    std::optional<double> time = {};  // Clock::seconds
  };
  // A line that is shown already, while the server hasn't granted it yet.
  struct Said {
    ChatInfo chat = {};
    Speech before = {};    // what was said before: counts as the last again if the line is refused
    int64_t lastTime = 0;  // of the conversation without this line; 0: it began with it
  };
  struct Lookup {                   // the search for a partner
    std::optional<Said> line = {};  // what is said to him; none: a chat with him is to open
    bool isInChat = false;          // asked for in the chat, which the player may have left meanwhile
  };
  struct PlayerAnswer;

  Channel& channel(ChatChannel type) { return type == ChatChannel::LEGION ? legion_ : world_; }
  bool canSendTextOrSay(ChatChannel channel, const std::string& text, Id partner = {}) const;
  ChatInfo ownLine(ChatChannel channel, const std::string& text) const;
  Said rememberSpeech(const ChatInfo& chat);
  void sayAloud(ChatInfo chat, const std::string& context);
  void receive(std::vector<ChatInfo> chats);
  void addToChannel(ChatChannel type, const std::vector<ChatInfo>& chats);
  bool isToldAgain(const ChatInfo& chat) const;
  void settleOwn(ChatInfo& chat);
  void settleLost(ChatChannel type, Id partner, int64_t time);
  static bool startVoice(const std::string& id, const std::string& sound, int seconds);
  void addToConversation(ChatInfo chat, const ChatPartner& partner);
  void onPrivateLine(const ChatInfo& chat);
  void onPartner(const PlayerAnswer& answer, const Lookup& lookup);
  void whisper(const Said& said, const PlayerAnswer& partner);
  void onWhispered(const Said& said, bool isGranted);
  void takeBack(const Said& said);
  void dropFromConversation(const Said& said);
  void takeBackUnheard();
  void forgetRequests() override;
  void forgetFormerLegion();
  void setLast(const ChatInfo& chat);
  void tellUnread();

  Channel world_, legion_;
  std::map<Id, PrivateChat> private_;
  std::optional<ChatInfo> last_;
  std::map<ChatChannel, Speech> speeches_;
  std::deque<Said> saying_;      // in the channels
  std::deque<Said> whispering_;  // in private
  std::deque<Said> unsure_;      // nobody knows whether they were heard before the link was lost
  int64_t lastNumber_ = 0, legionId_ = 0;
  int myType_ = 0, toldUnread_ = 0;
};
