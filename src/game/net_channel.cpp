#include "game/net_channel.h"

#include <fmt/core.h>

#include <deque>
#include <set>

#include "framework/app_event.h"
#include "framework/config_data_manager.h"
#include "framework/timer_manager.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/local_server.h"
#include "game/proxy/game_proxys.h"
#include "game/proxy/start/system_proxy.h"
#include "game/refusals.h"
#include "game/say.h"
#include "game/socket_transceiver.h"
#include "game/text_words.h"
#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"

namespace {

using enum NetChannel::Command;

// Commands whose answer is waited for, with the seconds after which the loading overlay shows. They may reach the
// server more than once, so none of them may buy, build or create anything.
const std::map<int, double> NetWaitingMap = {{LOG_IN_AT_GATE, 0.4}, {LOG_IN, 0.4}, {LOGIN_SNAPSHOT, 0.4}};

// Frames with only these don't count as waiting for an answer, since there may never be one: the gate may stay silent,
// even to a login, and the game server takes LOG_EVENT without a word.
constexpr std::array<int, 4> kNotCounted = {LOG_IN_AT_GATE, HEARTBEAT, LEAVE_GATE_QUEUE, LOG_EVENT};

constexpr int kMaxSendFrame = 3;  // frames sent ahead of the server's answers
constexpr int kMaxBatch = 10;     // requests in a frame
constexpr int kMaxDispatch = 5;   // messages handled at a time

struct WaitingRequest {
  NetMessage message;
  uint32_t reqTime;     // the stamp of the first frame that carried it
  int64_t sendTime;     // seconds of Clock::secondsAwake()
  int tryReqCount = 0;  // how often it was sent again
  Handler<void()> checkFunction = {};
};

// A request that was sent again.
struct Repeated {
  int answersToSkip;  // further ones, which may still come
  int64_t result;     // of the answer that counts
};

struct QueuedRequest {
  NetMessage message;
  bool isTap;  // the player has caused it: too many of these end the link
};

// What ends with the link: it makes no sense without it, or for another player.
struct Link {
  std::deque<QueuedRequest> sendQueue;
  std::deque<NetMessage> recvQueue;
  std::vector<NetMessage> localAnswers;
  // What has come isn't unpacked at once, so that a flood of it holds up no frame of the screen.
  std::deque<std::string> recvFrames;
  size_t recvBytes = 0;                   // of these frames
  std::map<int, WaitingRequest> waiting;  // by command
  std::map<int, Repeated> repeated;       // by command
  int curSendCount = 0;                   // frames sent ahead of the server's answers
  bool isCanSend = true;
  bool isShowDelayLoading = false;
  // The local server begins with the timers that follow a login's snapshot.
  enum { AWAY, LOGGED_IN, UP } localServer = AWAY;
};

struct State : Owner, Link {
  std::map<int, double> sentAt;  // when each command was sent last
  size_t arrivedBytes = 0;       // bytes that have come of the frame on its way here
  size_t flowedBytes = 0;        // bytes that have come since flowBegin
  double flowBegin = 0;
  bool isEnterScene = false;    // the home city is on screen
  std::set<int> quietCommands;  // commands of whose refusal the player needn't hear

  State() {
    Scheduler::add(handler(this, &State::onProtoSchedule));
    MsgCenter::addEventListener(AppEvent::SCENE_ENTER_EVENT, handler(this, [this] { isEnterScene = true; }));
  }

  static bool logsCommands() { return GameConfig::run().packageInfo != 2; }  // packages of kind 2 never do

  static bool isCounted(int command) { return std::ranges::find(kNotCounted, command) == kNotCounted.end(); }
  void countFrame() {
    if (!GameConfig::run().isConnected) return;
    ++curSendCount;
    if (curSendCount < kMaxSendFrame) return;
    isCanSend = false;
    curSendCount = 0;  // the next answer lets as many frames go again
  }
  void sendAlone(const NetMessage& message, uint32_t stamp) {
    SocketTransceiver::send(FrameCodec::toServer({message}, stamp));
    if (isCounted(message.cmdId)) countFrame();
  }

  void sendOrQueue(NetMessage message, bool mayPileUp) {
    ++GameConfig::run().curSendNetNum;
    uint32_t stamp = FrameCodec::stamp();
    int command = message.cmdId;
    const auto watched = NetWaitingMap.find(command);
    const bool isPlayer = Cause::now().isPlayer;
    const bool isAwaited = watched != NetWaitingMap.end();

    if (isPlayer || isAwaited) {
      quietCommands.erase(command);
    } else {
      quietCommands.insert(command);
    }
    sentAt[command] = Clock::seconds();
    repeated.erase(command);
    if (LocalServer* local = LocalServer::current(); local && localServer == UP) local->onSendNetMsg(message);
    if (logsCommands()) logger::error("=====no==error==c--->s({} {})==:{}==", message.mId, command, stamp);

    if (!isCanSend) {  // what has to queue isn't watched, even if its answer is awaited
      const bool isTap = isPlayer && !mayPileUp && isCounted(command);
      sendQueue.push_back({std::move(message), isTap});
      return;
    }
    sendAlone(message, stamp);
    if (!isAwaited) return;

    WaitingRequest request{std::move(message), stamp, int64_t(Clock::secondsAwake())};
    request.checkFunction = handler(this, [this, command] { showLateLoading(command); });
    endWait(command);
    TimerManager::addOnce(watched->second * 1000, request.checkFunction);
    waiting.insert_or_assign(command, std::move(request));
  }

  void showLateLoading(int command) {
    if (!waiting.contains(command) || !GameConfig::run().isConnected) return;
    isShowDelayLoading = true;
    GameUi::current().showLoading();
    logger::error("==返回协议超过400毫秒=loading==cmd:{}===dt:{:.3f}===", command, Clock::seconds() - sentAt[command]);
  }
  void endWait(int command) {
    auto request = waiting.find(command);
    if (request == waiting.end()) return;
    TimerManager::remove(request->second.checkFunction);
    waiting.erase(request);
  }

  void clearQueue() {
    while (!waiting.empty()) endWait(waiting.begin()->first);
    static_cast<Link&>(*this) = {};
  }

  void unpackNext() {
    for (NetMessage& message : FrameCodec::fromServer(recvFrames.front())) recvQueue.push_back(std::move(message));
    recvBytes -= recvFrames.front().size();
    recvFrames.pop_front();
  }

  void onProtoSchedule() {
    isEnterScene = isEnterScene && GameUi::current().getState() == GameStates::Scene;
    const std::vector<NetMessage> answers = std::exchange(localAnswers, {});  // further ones may follow from these
    for (const NetMessage& message : answers) deliver(message);
    sendAgain();
    if (!isCanSend) {
      checkBacklog();
      return;  // the messages that have come wait for the server's next frame, as the requests do
    }

    std::vector<NetMessage> batch;
    bool isAnyCounted = false;
    while (!sendQueue.empty() && batch.size() < kMaxBatch) {
      if (isCounted(sendQueue.front().message.cmdId)) isAnyCounted = true;
      batch.push_back(std::move(sendQueue.front().message));
      sendQueue.pop_front();
    }
    if (!batch.empty()) SocketTransceiver::send(FrameCodec::toServer(batch, FrameCodec::stamp()));
    if (isAnyCounted) countFrame();

    for (int i = 0; i < kMaxDispatch; ++i) {
      if (recvQueue.empty() && !recvFrames.empty()) unpackNext();
      if (recvQueue.empty()) continue;  // nothing in that frame could be read, but perhaps in the next one
      NetMessage message = std::move(recvQueue.front());
      recvQueue.pop_front();
      recvNet(message);
    }
  }

  // Notes what has come since the last call, and returns whether an answer is on its way. A large answer may take long
  // over a slow link, but what only trickles in counts as silence.
  bool noteArrived() {
    constexpr double slowest = 200, patience = 20;  // bytes a second, s
    const double now = Clock::secondsAwake();
    const size_t before = arrivedBytes;
    arrivedBytes = SocketTransceiver::arrived();
    const bool isNextFrame = arrivedBytes < before;
    flowedBytes += isNextFrame ? arrivedBytes : arrivedBytes - before;

    if (waiting.empty() || double(flowedBytes) >= slowest * (now - flowBegin)) {
      flowBegin = now;
      flowedBytes = 0;
    }
    return arrivedBytes != before && now - flowBegin < patience;
  }

  void sendAgain() {
    constexpr int patience = 3;  // s
    constexpr int maxTries = 3;
    const bool isAnswerOnItsWay = noteArrived();
    if (isAnswerOnItsWay)
      for (auto& [command, request] : waiting) request.sendTime = int64_t(Clock::secondsAwake());

    for (auto& [command, request] : waiting) {
      if (int64_t(Clock::secondsAwake()) - request.sendTime <= patience) continue;
      if (request.tryReqCount >= maxTries) {
        NetChannel::onAutoCloseNet("服务器没有响应");
        return;
      }

      logger::error("=====no==error=try====c--->s({} {})==reqTime:{}==", request.message.mId, command, request.reqTime);
      if (isCanSend) {
        sendAlone(request.message, request.reqTime);
      } else {
        sendQueue.push_back({request.message, false});
      }
      ++request.tryReqCount;
      request.sendTime = int64_t(Clock::secondsAwake());
    }
  }

  // Drops the link when a player taps on while nothing comes back: otherwise all of it would happen at once later.
  void checkBacklog() {
    constexpr size_t maxSame = 3, maxWaiting = 15;
    if (!isEnterScene) return;

    std::map<std::pair<int, std::string_view>, size_t> counts;
    size_t taps = 0, mostSame = 0;
    for (const auto& [message, isTap] : sendQueue) {
      if (!isTap) continue;
      size_t& count = counts[{message.cmdId, message.data.bytes()}];
      ++count;
      ++taps;
      mostSame = std::max(mostSame, count);
    }
    if (taps < maxWaiting && mostSame < maxSame) return;

    logger::error("~~~~~~~~~~还未发送的协议太多，直接断开连接~~~~~~~");
    NetChannel::onAutoCloseNet();
  }

  // Answers have their result in the field `rs`, a few in `rc`.
  static void showError(int command, std::optional<int64_t> rc, std::optional<int64_t> rs) {
    constexpr int needsNoText = -10;
    if (!rc && !rs) return;

    int64_t code = rc ? *rc : *rs;
    if (auto text = Refusals::textFor(command, code)) {
      if (*text != 0) say(*text);
      return;
    }

    std::string key = fmt::format("{}{}{}", command, code < 0 ? "" : "+", code);  // 280001-5, 280001+3
    auto isRefusal = [](std::optional<int64_t> result) { return result && *result < 0 && *result != needsNoText; };
    std::string info(ConfigDataManager::find(ConfigData::ErrorCodeConfig, {{"code", key}}).text("info"));
    if (info.empty() && (isRefusal(rc) || isRefusal(rs))) info = TextWords::get(102) + key;  // 操作失败：
    if (!info.empty()) GameUi::current().showSysMessage(info);
  }

  // Counts a further answer to a request that was sent again, and returns whether this is one. A slow server answers
  // each copy, and a second login would close what the player has opened meanwhile. A different answer after a refusal
  // is a new one: the gate has let him in after all.
  bool countRepeatedAnswer(const NetMessage& message) {
    auto found = repeated.find(message.cmdId);
    if (found == repeated.end()) return false;

    Repeated& request = found->second;
    auto result = message.data.num("rs").value_or(0);
    if (request.result < 0 && request.result != result) {
      request.result = result;
      return false;
    }
    --request.answersToSkip;
    if (request.answersToSkip <= 0) repeated.erase(found);
    return true;
  }

  void recvNet(const NetMessage& message) {
    const bool isRepeated = countRepeatedAnswer(message);
    if (isRepeated) return;
    LocalServer* local = LocalServer::current();
    if (!local) return deliver(message);

    if (message.cmdId == LOGIN_SNAPSHOT) {
      localServer = LOGGED_IN;
      localAnswers.clear();
    }
    if (localServer == UP) {
      for (const NetMessage& heard : local->onRespNetMsg(message)) deliver(heard);
      return;
    }
    deliver(message);
    if (localServer == LOGGED_IN && message.cmdId == TIMERS) localServer = UP;
  }

  void deliver(const NetMessage& message) {
    int command = message.cmdId;
    if (logsCommands()) logger::error("=====no==error==s--->c({} {})====", message.mId, command);
    if (auto sent = sentAt.find(command); sent != sentAt.end())
      logger::error("====={}操作延迟:{:.0f}==========", command, (Clock::seconds() - sent->second) * 1000);

    if (!quietCommands.contains(command)) showError(command, message.data.num("rc"), message.data.num("rs"));
    MsgCenter::sendNotification(NetEvent<Message>(command), message.data);
    const auto request = waiting.find(command);
    const int repeats = request == waiting.end() ? 0 : request->second.tryReqCount;
    if (repeats > 0) repeated[command] = {repeats, message.data.num("rs").value_or(0)};
    endWait(command);

    GameProxys::recvNet(message);  // may ask for more
    if (waiting.empty() && isShowDelayLoading) {
      isShowDelayLoading = false;
      GameUi::current().hideLoading();
    }
  }
};
UntilRestart<State> state;

}  // namespace

void NetChannel::lanuch() { SocketTransceiver::connect(); }

void NetChannel::send(int command, const Shape& shape, const void* body, PileUp pileUp) {
  Message message = Message::of(Schemas::typeName(command, Way::C2S), shape, body);
  if (message) state->sendOrQueue({Schemas::moduleOf(command), command, std::move(message)}, pileUp == PileUp::IS_FINE);
}

void NetChannel::onHandCloseNet() { SocketTransceiver::close(); }
void NetChannel::onAutoCloseNet(const std::string& reason) { SocketTransceiver::autoClose(reason); }

void NetChannel::offerLink() { SocketTransceiver::offerLink(); }

void NetChannel::answer(NetMessage message) {
  if (state->localServer == State::UP) state->localAnswers.push_back(std::move(message));
}

void NetChannel::errorCodeHandler(int command, int code) { State::showError(command, {}, code); }

void NetChannel::onOpen() { MsgCenter::sendNotification(AppEvent::NET_SUCCESS_CONNECT); }

void NetChannel::onClose() {
  state->clearQueue();
  GameProxys::endRequests();
  MsgCenter::sendNotification(AppEvent::NET_FAIL_CONNECT);
}

void NetChannel::onReconnect() {
  proxy<SystemProxy>().sendGateLogin(GateLogin::RECONNECT);
  MsgCenter::sendNotification(AppEvent::NET_SUCCESS_RECONNECT);
  GameProxys::onReconnect();
}

void NetChannel::handleLastMessages() {
  constexpr int loginModule = 1;
  constexpr size_t mostFrames = 10;  // a flood of them would take minutes to read
  auto& frames = state->recvFrames;
  while (frames.size() > mostFrames) {
    state->recvBytes -= frames.front().size();
    frames.pop_front();
  }

  auto handleUnpacked = [] {
    for (const NetMessage& message : std::exchange(state->recvQueue, {}))
      if (message.mId == loginModule) state->recvNet(message);
  };
  handleUnpacked();
  while (!frames.empty()) {
    state->unpackNext();
    handleUnpacked();
  }
}

void NetChannel::onRecv(std::string_view frame) {
  state->isCanSend = true;
  state->curSendCount = std::max(0, state->curSendCount - 1);
  state->recvFrames.emplace_back(frame);
  state->recvBytes += frame.size();

  constexpr size_t most = 16 << 20;  // bytes: the client would never catch up
  if (state->recvBytes > most) NetChannel::onAutoCloseNet("服务器数据过多");
}
