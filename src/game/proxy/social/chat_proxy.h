// The chat: what is said to the world and to the legion.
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
  GMNOTIFIER_TYPE,
  HERO_TYPE,
  PROP_TYPE,
  ORDNANCE_TYPE,
  RESOURCE_TYPE,
};

// What a line shows that was shared.
struct ChatShare {
  ChatShareType shareId{};
  std::string shareName = {};             // which one of its kind
  Message shareInfo = {};                 // the server's answer, to read the shared thing from
  std::optional<WorldTile> posInfo;  // the place that a notice tells of
};

struct ChatInfo {
  enum Extend { PLAYER = 0, RED_PACKET_NOTICE = 1, NO_BARRAGE = 2, RED_BAG = 3 };
  static constexpr int VOICE = 2;  // contextType

  Id playerId = {};  // nobody and the sender of notices are the system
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
  int extendValue = 0, playerType = 0;
  Id receivePlayerId = {};
  FIELDS(playerId, name, iconId, pendantId, frameId, level, vipLevel, legionName, legionJob, design, context, contextType,
         chatClientId, audioSec, type, time, extendValue, playerType, receivePlayerId)
  std::optional<ChatShare> share = {};  // by the client

  bool isSystem() const { return playerId.isZero() || playerId.isGmNotice(); }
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

struct ChatOpen {  // Modules::ChatModule
  PlayerBriefInfo partner;  // of a private chat
};
struct ReportOpen {  // Modules::ReportModule
  bool inWorldChat = false;
  Id playerId;
  std::string playerName = {};
};

struct ChatLines {
  ChatChannel type{};
  std::vector<ChatInfo> chats;
};

namespace AppEvent {
inline constexpr ProxyEvent<ChatLines> PROXY_GET_CHAT_INFO{"proxy_get_chat_info"};  // new ones of a channel
inline constexpr ProxyEvent<std::vector<ChatInfo>> PROXY_GET_CHAT_INFO_BARRAGE{"proxy_get_chat_info_barrage"};
inline constexpr ProxyEvent<ChatInfo> PROXY_CHAT_RESP{"proxy_chat_resp"};  // a private one
inline constexpr ProxyEvent<PlayerBriefInfo> PROXY_GET_CHATPERSON_INFO{"proxy_get_chatperson_info"};
inline constexpr ProxyEvent<PlayerBriefInfo> PROXY_PRIVATECHAT{"proxy_privatechat"};  // to a chat that is open
inline constexpr ProxyEvent<> CLEAR_TOOLBAR_CMD{"clear_toolbar_cmd"};
// The player has closed the chat: so many lines of all channels are left unread.
inline constexpr Event<int> CHAT_NOSEE_UPDATE{"net_chatnotice", "chat_nosee_update"};
}  // namespace AppEvent

class ChatProxy final : public BasicProxy {
 public:
  static constexpr size_t Max_Chat_Count = 30;  // kept of a channel

  ChatProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;

  void addChats(const std::vector<ChatInfo>& chats);  // as if the server had pushed them
  const ChatInfo* getLastChatInfo() const { return last_ ? &*last_ : nullptr; }
  const std::deque<ChatInfo>& getWorldChatList() const { return world_; }
  const std::deque<ChatInfo>& getLegionChatList() const { return legion_; }

  void watchPlayerInfoReq(Id playerId) const;              // answered by PROXY_GET_CHATPERSON_INFO
  void enterPrivate(Id playerId) const;                    // a private chat with him
  void onShieldPlayerReq(bool inChat, Id playerId) const;  // of chats, or else of mail

 private:
  void setLast(const ChatInfo& chat);
  std::deque<ChatInfo> world_, legion_;
  std::optional<ChatInfo> last_;
};
