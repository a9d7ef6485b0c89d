#include "game/socket_transceiver.h"

#include "framework/app_event.h"
#include "framework/timer_manager.h"
#include "game/count_down_manager.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/net_channel.h"
#include "game/sdk_manager.h"
#include "game/text_words.h"
#include "platform/core/cause.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"
#include "platform/core/web_socket_client.h"

namespace {

constexpr auto kConnectsAgain = "网络开始重连";

struct State : Owner {
  std::unique_ptr<WebSocketClient> socket;
  bool isReconnect = false;               // a new link is on its way in place of a lost one
  bool isAutoClose = true;                // the next drop is not the player's wish
  std::optional<GameUi::BoxId> offerBox;  // the offer to connect again
  const Handler<void()> laterConnect = handler(this, &State::delayReconnect);

  State() { MsgCenter::addEventListener(AppEvent::SCENE_ENTER_EVENT, handler(this, &State::onEnterScene)); }

  void connect() {
    RunState& run = GameConfig::run();
    run.isServerFull = false;  // that was said of the last server
    socket = std::make_unique<WebSocketClient>(
        "ws://" + run.server + ":" + run.port,
        WebSocketClient::Events{handler(this, &State::onOpen), handler(this, &State::onMessage),
                                handler(this, &State::onClose), handler(this, &State::onError)});
  }

  void onOpen() {
    GameConfig::run().isConnected = true;
    isAutoClose = true;
    NetChannel::onOpen();
    const bool wasReconnect = std::exchange(isReconnect, false);
    if (!wasReconnect) return;

    logger::error("==NO ERROE !======重连成功=================");
    NetChannel::onReconnect();
  }

  void onMessage(const std::string& frame) { NetChannel::onRecv(frame); }

  void onClose() {
    logger::error("NO ERROE ! _wsiSendBinary websocket instance closed.");
    NetChannel::handleLastMessages();  // the server may have said at last that it is full
    const bool wasServerFull = std::exchange(GameConfig::run().isServerFull, false);
    if (!wasServerFull) onCloseSysMessage("网络连接关闭");
    drop();
  }

  void onError(const std::string& error) {
    logger::error("sendBinary Error was fired");
    onCloseSysMessage("网络数据异常" + error);
    drop();
  }

  // Says what happens to the link. A player who was waiting in the gate's queue only hears that he has left it.
  void onCloseSysMessage(const std::string& text) {
    bool wasQueued = std::exchange(GameConfig::run().isInGateQueue, false);
    GameUi::current().showSysMessage(wasQueued ? TextWords::get(17) : text);  // 退出排队
  }
  // The player is logged in again. The message would lie over what he has won meanwhile, which is shown now.
  void onEnterScene() { GameUi::current().hideSysMessage(kConnectsAgain); }

  void drop(const std::string& reason = {}) {
    socket.reset();
    isReconnect = false;
    GameConfig::run().isConnected = false;
    GameConfig::run().isInGateQueue = false;
    NetChannel::onClose();

    GameUi::current().hideLoading();
    offerReconnect(reason);
  }

  // Offers to connect again to a player who didn't mean to leave the game.
  void offerReconnect(const std::string& reason = {}) {
    GameUi& ui = GameUi::current();
    bool isOffered = offerBox && ui.isMessageBoxOpen(*offerBox);
    bool isInGame = ui.getState() == GameStates::Scene;
    if (!isInGame && !reason.empty()) ui.showSysMessage(reason);
    if (!isInGame || !isAutoClose || GameConfig::run().isOtherLogin || isOffered) return;

    constexpr int loginAgain = 20;    // 您离开已久，请重新登录
    constexpr int connectAgain = 13;  // 与服务器的连接已断开，是否重新连接？
    const std::string offer = TextWords::get(CountDownManager::isLoginExpired() ? loginAgain : connectAgain);
    offerBox = ui.showMessageBox({.content = reason.empty() ? offer : reason + "\n" + offer,
                                  .onOk = handler(this, &State::reconnect),
                                  .onCancel = handler(&SDKManager::exitApp),
                                  .localZOrder = 3000});
  }

  void reconnect() {
    offerBox.reset();
    // The login screen also says whether the server is closed, and finds one that has moved.
    if (CountDownManager::isLoginExpired()) return MsgCenter::sendNotification(AppEvent::GAME_LOGOUT_EVENT);

    logger::error("==NO ERROE !======开始重连=================");
    onCloseSysMessage(kConnectsAgain);
    GameUi::current().showLoading("网络重连中");
    isReconnect = true;
    constexpr int pause = 30;  // ms
    TimerManager::addOnce(pause, laterConnect);
  }
  void delayReconnect() {
    if (GameConfig::run().isOtherLogin) {
      isReconnect = false;
    } else {
      connect();
    }
  }

  // Without a link the frame is dropped. On the next link it would come before the login, and be of no use.
  void send(std::string frame) {
    if (socket && GameConfig::run().isConnected) return socket->send(std::move(frame));
    logger::error("========已与服务器断开连接================");
    offerLink();
  }
  void offerLink() {
    if (!isReconnect && Cause::now().isPlayer) offerReconnect();
  }
};
UntilRestart<State> state;

}  // namespace

void SocketTransceiver::connect() { state->connect(); }
size_t SocketTransceiver::arrived() { return state->socket ? state->socket->arrived() : 0; }

void SocketTransceiver::send(std::string frame) { state->send(std::move(frame)); }

void SocketTransceiver::offerLink() { state->offerLink(); }

void SocketTransceiver::close() {
  state->isAutoClose = false;
  TimerManager::remove(state->laterConnect);
  state->drop();
}

void SocketTransceiver::autoClose(const std::string& reason) {
  logger::error("~~~~~~客户端~~~自动断开链接~~");
  // A request that arrives late would be granted as well as the one that the player repeats on the new link.
  if (state->socket) state->socket->breakOff();
  state->drop(reason);
}
