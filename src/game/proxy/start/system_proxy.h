// The server's system messages: the gate with its queue, being replaced by another login, notes that the server keeps
// for the client.
#pragma once
#include "game/game_ui.h"
#include "game/proxy/basic_proxy.h"

enum class GateLogin { FIRST = 1, RECONNECT = 2 };

struct GateAnswer {
  int rs = 0, queueNum = 0;
  FIELDS(rs, queueNum)
};
struct GameLoginAnswer {
  int rs = 0;  // 0 done, 5 done and a new player
  int64_t serverTime = 0;
  std::string reason;
  FIELDS(rs, serverTime, reason)
};
struct OtherLogin {
  std::string reason;
  int rs = 0;
  FIELDS(reason, rs)
  std::string text() const;  // for the player
};
struct Heartbeat {
  int64_t serverTime = 0;
  FIELDS(serverTime)
};
struct ChargeSuccess {
  int amount = 0;  // yuan
  FIELDS(amount)
};

namespace AppEvent {
inline constexpr Event<GateAnswer> PROXY_SYSTEM_LOGINGATE;  // not while queued
inline constexpr Event<GameLoginAnswer> PROXY_SYSTEM_LOGIN;
inline constexpr Event<OtherLogin> PROXY_SYSTEM_OTHERLOGIN;
inline constexpr Event<Heartbeat> PROXY_SYSTEM_HEARTBEAT;
inline constexpr Event<ChargeSuccess> PROXY_SYSTEM_CHARGESUCESS;
}  // namespace AppEvent

// A kind of note, with the record that it holds.
enum class ClientCacheType { WORLD_COLLECTION = 1, WORLD_ENTER = 2 };
struct ClientCacheInfo {
  ClientCacheType msgType{};
  std::string msg;
  FIELDS(msgType, msg)
};
struct EnterWorld {
  int enter = 0;  // 1: the player has been on the world map without the guide
  FIELDS(enter)
};

class SystemProxy final : public BasicProxy {
 public:
  SystemProxy();
  void initSyncData(const Message& snapshot) override;
  void resetAttr() override;
  void update() override;

  void sendGateLogin(GateLogin type);  // of the account and server chosen at login
  bool createRole(int sex, const std::string& name);
  void enterScene(int scene);  // tells the server that the player looks at this screen: a GlobalConfig::Scene
  void leaveScene(int scene);
  void gameEventLog(int eventId);                      // one of EventConfig's
  void askServerVersion(const std::string& fileName);  // of this file, for testers: a box shows it

  // The record in the note of a kind; a newly made one when there is no such note.
  template <class T>
  T getCacheProtoMsgByType(ClientCacheType kind) const {
    return getCacheInfoByType(kind).as<T>();
  }
  template <class T>
  void updateProtoGeneratedMessage(ClientCacheType kind, const T& record) {
    updateCacheMsg(kind, Message::of(getMessageProtoName(kind), record));
  }
  Message getCacheInfoByType(ClientCacheType kind) const;
  // Whether the player is told when the server has stored his bookmarks the next time.
  void setIsShowCollectSysMsg(bool isShown) { isShowCollectSysMsg_ = isShown; }

  void onTriggerNet8888Resp(const Heartbeat& answer);
  void onTriggerNet9998Resp(const OtherLogin& push);
  void onTriggerNet9999Resp(const GateAnswer& answer);
  void onTriggerNet10000Resp(const GameLoginAnswer& answer);
  struct CacheStored {
    ClientCacheType msgType{};
    FIELDS(msgType)
  };
  void onTriggerNet30101Resp(const CacheStored& answer);
  void onTriggerNet30102Resp(const ChargeSuccess& push);
  struct VersionName {
    std::string versionName;
    FIELDS(versionName)
  };
  void onTriggerNet30200Resp(const VersionName& answer);

 private:
  static std::string getMessageProtoName(ClientCacheType kind);
  void updateCacheMsg(ClientCacheType kind, const Message& record);
  void updateGateQueueNum(int64_t queueNum);
  void timeToReqLoginGate();
  void leaveQueue();
  void onLinkLost();
  void closeQueueBox();
  std::string getQueueContent() const;

  std::optional<int> curQueueTime_;  // seconds of waiting at the gate
  std::optional<GameUi::BoxId> queueBox_;
  // Signs of life from the queue that the gate hasn't answered. Some gates never answer, so counting begins with the
  // first answer.
  std::optional<int> unanswered_;
  int64_t lastSignOfLife_ = 0;  // of the gate or the client, while queued
  double lastHeartbeatReq_ = 0;
  std::map<ClientCacheType, std::string> cacheInfoMap_;
  bool isShowCollectSysMsg_ = true;
};
