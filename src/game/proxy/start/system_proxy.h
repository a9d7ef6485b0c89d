// The server's system messages: the gate with its queue, a login elsewhere that ends this one, and records that the
// server keeps for the client.
#pragma once
#include "game/game_ui.h"
#include "game/proxy/basic_proxy.h"

enum class GateLogin { FIRST = 1, RECONNECT = 2 };

struct GateAnswer {
  int rs = 0;        // 0: the player may log in; below 0: the server is full or busy
  int queueNum = 0;  // the player's place in the queue
  FIELDS(rs, queueNum)
};
struct GameLoginAnswer {
  int rs = 0;  // 0: logged in; 5: logged in as a new player
  int64_t serverTime = 0;
  std::string reason;
  FIELDS(rs, serverTime, reason)
};
struct OtherLogin {
  std::string reason;
  int rs = 0;  // 1: somebody logged in on another device; 2: the player was sent away
  FIELDS(reason, rs)
  std::string text() const;  // the reason in words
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
inline constexpr Event<GateAnswer> PROXY_SYSTEM_LOGINGATE;  // not sent while the player is queued
inline constexpr Event<GameLoginAnswer> PROXY_SYSTEM_LOGIN;
inline constexpr Event<OtherLogin> PROXY_SYSTEM_OTHERLOGIN;
inline constexpr Event<Heartbeat> PROXY_SYSTEM_HEARTBEAT;
inline constexpr Event<ChargeSuccess> PROXY_SYSTEM_CHARGESUCESS;
}  // namespace AppEvent

// A record that the server keeps for the client: the player's bookmarks, or whether he has been on the world map.
enum class ClientCacheType { WORLD_COLLECTION = 1, WORLD_ENTER = 2 };
struct ClientCacheInfo {
  ClientCacheType msgType{};
  std::string msg;  // the record's bytes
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

  void sendGateLogin(GateLogin type);                 // with the account and the server that were chosen at login
  bool createRole(int sex, const std::string& name);  // sex: RoleProxy::MAN or WOMAN
  // Tell the server whether the player looks at a screen, a GlobalConfig::Scene.
  void enterScene(int scene);
  void leaveScene(int scene);
  void gameEventLog(int eventId);  // one of EventConfig's
  // Shows testers in a box which version of the file the server has.
  void askServerVersion(const std::string& fileName);

  // The stored record of a kind; an empty one if none is stored.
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

  // What the server is asked, and what it tells by itself.
  enum Command {
    OTHER_LOGIN = 9998,  // somebody else has logged in to the account, or the player was sent away
    STORE_RECORD = 30101,
    RECHARGE_BOOKED = 30102,
    NEW_DAY = 30103,
    WATCH_SCENE = 30105,
    GET_VERSION = 30200
  };

 private:
  static std::string getMessageProtoName(ClientCacheType kind);
  void updateCacheMsg(ClientCacheType kind, const Message& record);
  void updateGateQueueNum(int64_t queueNum);
  void timeToReqLoginGate();  // asks the gate again: the player's time in the queue is over
  void leaveQueue();
  void onLinkLost();
  void closeQueueBox();
  std::string getQueueContent() const;

  // Seconds that the player still has to wait at the gate; none: he isn't queued.
  std::optional<int> curQueueTime_;
  std::optional<GameUi::BoxId> queueBox_;
  // Signs of life from the queue that the gate hasn't answered. Some gates never answer, so counting begins with the
  // first answer.
  std::optional<int> unansweredSigns_;
  // When the gate or the client has last sent something, while the player is queued. In Unix seconds.
  int64_t lastSignOfLife_ = 0;
  double lastHeartbeatReq_ = 0;                          // in Clock::seconds()
  std::map<ClientCacheType, std::string> cacheInfoMap_;  // the bytes of the records that the server keeps
  bool isShowCollectSysMsg_ = true;
};
