#include "game/proxy/start/system_proxy.h"

#include "framework/app_event.h"
#include "framework/look_up.h"
#include "framework/time_utils.h"
#include "framework/timer_manager.h"
#include "game/game_config.h"
#include "game/proxy/player/role_proxy.h"
#include "game/refusals.h"
#include "game/say.h"
#include "game/sdk_manager.h"
#include "game/text_words.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"

namespace {

constexpr int kServerFull = -1, kQueuedAsFull = -2, kQueuedAsBusy = -3;    // answers of the gate
constexpr int kLoginFailed = -1, kAccountBanned = -2, kLoginExpired = -3;  // answers of the game server
constexpr int kSecondsPerPlace = 5;                                        // of the gate's queue

struct GateRequest {
  GateLogin type;
  std::string account;
  int areId = 0;
  uint32_t sign = 0;
  FIELDS(type, account, areId, sign)
};
struct NewRole {
  int sex = 0;
  std::string name;
  FIELDS(sex, name)
};
struct CacheRequest {
  ClientCacheInfo cacheInfo;
  FIELDS(cacheInfo)
};
struct CacheSnapshot {
  std::vector<ClientCacheInfo> cacheInfos;
  FIELDS(cacheInfos)
};
struct SceneRequest {
  int type = 0, scene = 0;
  FIELDS(type, scene)
};
struct EventRequest {
  int eventId = 0;
  FIELDS(eventId)
};
struct VersionRequest {
  std::string fileName;
  FIELDS(fileName)
};

}  // namespace

std::string OtherLogin::text() const {
  // 您已下线，请重新登录 / 您的账号已在其他设备登录 / 您已被请出游戏，请稍后重新登录
  constexpr int texts[] = {10, 11, 12};
  const bool isKnown = rs >= 0 && rs < int(std::size(texts));
  return reason.empty() ? TextWords::get(texts[isKnown ? rs : 0]) : reason;
}

SystemProxy::SystemProxy() {
  Refusals::keepQuiet(NetChannel::LOG_IN_AT_GATE, {kQueuedAsFull, kQueuedAsBusy});  // the queue's box tells the player
  // The box that offers another try tells the player, or the login screen.
  Refusals::keepQuiet(NetChannel::LOG_IN, {kLoginFailed, kAccountBanned, kLoginExpired});

  onMessage<NetChannel::HEARTBEAT>(&SystemProxy::onTriggerNet8888Resp);
  onMessage<OTHER_LOGIN>(&SystemProxy::onTriggerNet9998Resp);
  onMessage<NetChannel::LOG_IN_AT_GATE>(&SystemProxy::onTriggerNet9999Resp);
  onMessage<NetChannel::LOG_IN>(&SystemProxy::onTriggerNet10000Resp);
  onMessage<STORE_RECORD>(&SystemProxy::onTriggerNet30101Resp);
  onMessage<RECHARGE_BOOKED>(&SystemProxy::onTriggerNet30102Resp);
  onMessage<GET_VERSION>(&SystemProxy::onTriggerNet30200Resp);
  MsgCenter::addEventListener(AppEvent::NET_FAIL_CONNECT, handler(this, &SystemProxy::onLinkLost));
}

void SystemProxy::initSyncData(const Message& snapshot) {
  cacheInfoMap_.clear();
  for (ClientCacheInfo& info : fromSnapshot<CacheSnapshot>(snapshot).cacheInfos)
    cacheInfoMap_[info.msgType] = std::move(info.msg);
}

void SystemProxy::resetAttr() { cacheInfoMap_.clear(); }

// ---- the gate and its queue

void SystemProxy::sendGateLogin(GateLogin type) {
  const RunState& run = GameConfig::run();
  send<NetChannel::LOG_IN_AT_GATE>(
      GateRequest{type, run.accountName, run.serverId, SDKManager::getAccountSign(run.accountName, run.serverId)});
}

void SystemProxy::onTriggerNet9999Resp(const GateAnswer& answer) {
  logger::info("!!!!!!!!!!网关登录返回!!!!!!!!!!!!!!rs:{}!!", answer.rs);
  closeQueueBox();
  GameConfig::run().isInGateQueue = answer.rs == kQueuedAsFull || answer.rs == kQueuedAsBusy;
  if (!GameConfig::run().isInGateQueue) {
    if (answer.rs == kServerFull) GameConfig::run().isServerFull = true;
    MsgCenter::sendNotification(AppEvent::PROXY_SYSTEM_LOGINGATE, answer);
    return;
  }

  lastSignOfLife_ = Clock::now();
  updateGateQueueNum(answer.queueNum);
  GameUi::current().hideLoading();
  queueBox_ = GameUi::current().showMessageBox({.content = getQueueContent(),
                                                .onButton = handler(this, &SystemProxy::leaveQueue),
                                                .okText = TextWords::get(17),  // 退出排队
                                                .title = "登录排队",
                                                .layer = ModuleLayer::UI_POP_LAYER,
                                                .localZOrder = 9999});
}

// A place behind the one that is known is ignored: the player only moves forward. If the gate names no place, it is
// asked again after the time that one place takes.
void SystemProxy::updateGateQueueNum(int64_t queueNum) {
  int seconds = int(std::clamp<int64_t>(queueNum, 1, 1'000'000)) * kSecondsPerPlace;
  if (curQueueTime_ && seconds >= *curQueueTime_) return;
  curQueueTime_ = seconds;
  TimerManager::addOnce(*curQueueTime_ * 1000.0, handler(this, &SystemProxy::timeToReqLoginGate));
}

void SystemProxy::timeToReqLoginGate() { sendGateLogin(GateLogin::FIRST); }

std::string SystemProxy::getQueueContent() const {
  int time = curQueueTime_.value_or(0);
  const int place = (time + kSecondsPerPlace - 1) / kSecondsPerPlace;
  // 服务器爆满，您正在排队 / 当前位置：第{}位 / 预计等待：{}
  return TextWords::get(16, place, TimeUtils::getStandardFormatTimeString7(time));
}

void SystemProxy::leaveQueue() {
  closeQueueBox();
  if (GameUi::current().getState() != GameStates::Login)
    return MsgCenter::sendNotification(AppEvent::GAME_LOGOUT_EVENT);
  send<NetChannel::LEAVE_GATE_QUEUE>();
  NetChannel::onHandCloseNet();
}

void SystemProxy::closeQueueBox() {
  if (queueBox_) GameUi::current().closeMessageBox(*queueBox_);
  queueBox_.reset();
  curQueueTime_.reset();
  unansweredSigns_.reset();
  TimerManager::remove(handler(this, &SystemProxy::timeToReqLoginGate));
}

void SystemProxy::onLinkLost() {
  if (queueBox_) say(18);  // 网络已断开，请重新登录
  closeQueueBox();
}

void SystemProxy::update() {
  if (!curQueueTime_ || !queueBox_) return;
  *curQueueTime_ = std::max(0, *curQueueTime_ - 1);
  GameUi::current().updateMessageBox(*queueBox_, getQueueContent());

  constexpr int silence = 15;  // s, after which the gate is sent a sign of life
  constexpr int mostUnanswered = 3;
  if (Clock::now() - lastSignOfLife_ <= silence) return;

  if (unansweredSigns_) ++*unansweredSigns_;
  if (unansweredSigns_ > mostUnanswered) return NetChannel::onAutoCloseNet();
  send<NetChannel::HEARTBEAT>();
  lastSignOfLife_ = Clock::now();
  lastHeartbeatReq_ = Clock::seconds();
}

void SystemProxy::onTriggerNet8888Resp(const Heartbeat& answer) {
  // The client asks only while it is queued: then `serverTime` holds its place in the queue. The queue may be over by
  // now.
  if (curQueueTime_) {
    updateGateQueueNum(answer.serverTime);
    unansweredSigns_ = 0;
  }
  GameConfig::run().lastHeartbeatTime = Clock::now();
  logger::error("=======网络延迟：{:.0f} ms===============", (Clock::seconds() - lastHeartbeatReq_) * 1000);
  MsgCenter::sendNotification(AppEvent::PROXY_SYSTEM_HEARTBEAT, answer);
}

// ---- logins and notices, for the game states

void SystemProxy::onTriggerNet9998Resp(const OtherLogin& push) {
  closeQueueBox();  // the player waits for nothing any more
  MsgCenter::sendNotification(AppEvent::PROXY_SYSTEM_OTHERLOGIN, push);
}

void SystemProxy::onTriggerNet10000Resp(const GameLoginAnswer& answer) {
  MsgCenter::sendNotification(AppEvent::PROXY_SYSTEM_LOGIN, answer);
}

void SystemProxy::onTriggerNet30102Resp(const ChargeSuccess& push) {
  MsgCenter::sendNotification(AppEvent::PROXY_SYSTEM_CHARGESUCESS, push);
}

bool SystemProxy::createRole(int sex, const std::string& name) {
  return request<RoleProxy::CREATE_ROLE>(NewRole{sex, name});
}

// By NetChannel, so that each of these is sent. The query() of proxies leaves out what was asked just before.
void SystemProxy::enterScene(int scene) { NetChannel::query<WATCH_SCENE>(SceneRequest{0, scene}); }
void SystemProxy::leaveScene(int scene) { NetChannel::query<WATCH_SCENE>(SceneRequest{1, scene}); }

void SystemProxy::gameEventLog(int eventId) { send<NetChannel::LOG_EVENT>(EventRequest{eventId}); }

void SystemProxy::askServerVersion(const std::string& fileName) { send<GET_VERSION>(VersionRequest{fileName}); }

void SystemProxy::onTriggerNet30200Resp(const VersionName& answer) {
  GameUi::current().showMessageBox({.content = answer.versionName});
}

// ---- records that the server keeps

std::string SystemProxy::getMessageProtoName(ClientCacheType kind) {
  return kind == ClientCacheType::WORLD_COLLECTION ? "M3.WorldCollectionInfos" : "M3.EnterWorld";
}

Message SystemProxy::getCacheInfoByType(ClientCacheType kind) const {
  const std::string* bytes = lookUp(cacheInfoMap_, kind);
  if (!bytes) return {};
  Message record(getMessageProtoName(kind), *bytes);
  if (!record) logger::error("==========客户端缓存数据解析失败：{}===========", int(kind));
  return record;
}

void SystemProxy::updateCacheMsg(ClientCacheType kind, const Message& record) {
  cacheInfoMap_[kind] = record.bytes();
  send<STORE_RECORD>(CacheRequest{{kind, record.bytes()}});
}

void SystemProxy::onTriggerNet30101Resp(const CacheStored& answer) {
  if (answer.msgType != ClientCacheType::WORLD_COLLECTION) return;
  if (isShowCollectSysMsg_) say(1239);  // 收藏成功
  isShowCollectSysMsg_ = true;
}
