#include "modules/start/login/login_module.h"

#include <fmt/format.h>

#include "component/screen/game_base_state.h"
#include "component/screen/node_utils.h"
#include "framework/app_event.h"
#include "framework/timer_manager.h"
#include "game/function_web_manager.h"
#include "game/game_config.h"
#include "game/local_db_manager.h"
#include "game/net_channel.h"
#include "game/phone_event.h"
#include "game/say.h"
#include "game/sdk_manager.h"
#include "game/statistics_log.h"
#include "game/version_manager.h"
#include "game/words.h"
#include "modules/start/login/login_panel.h"
#include "modules/start/login/server_list_panel.h"
#include "platform/core/clock.h"
#include "platform/core/http.h"
#include "platform/core/phone_bridge.h"

namespace {

constexpr int kAskPause = 1000;  // ms

constexpr auto GLOBAL = LocalDBManager::GLOBAL;
std::string stored(std::string_view key) { return LocalDBManager::getValueForKey(key, GLOBAL).value_or(""); }
void rememberAccount() { LocalDBManager::setValueForKey("lastLoginAccount", GameConfig::run().accountName, GLOBAL); }

}  // namespace

LoginModule::LoginModule() {
  moduleLevel = ModuleLevel::NORMAL_LEVEL;
  uiLayerName = ModuleLayer::UI_1_LAYER;
  addPanels<LoginPanel, ServerListPanel>();

  listen(AppEvent::NET_SUCCESS_CONNECT, &LoginModule::onNetSucConnectHandler);
  listen(AppEvent::NET_FAIL_CONNECT, &LoginModule::onNetFailConnectHandler);
  listen(AppEvent::PROXY_SYSTEM_LOGINGATE, &LoginModule::onLoginGateResp);
  listen(AppEvent::PHONE_SDK_LOGOUT, &LoginModule::giveUp);
}

void LoginModule::onOpenModule(const ExtraMsg&) {
  RunState& run = GameConfig::run();
  if (run.showLoginViewTime == 0) run.showLoginViewTime = Clock::now();
  if (PublisherAccount::isTyped() && run.accountName.empty()) run.accountName = stored("lastLoginAccount");
  getServerListInfo();
  FunctionWebManager::init();
  account_.start();
}

// The module begins anew when the window has another shape.
void LoginModule::onHideModule() {
  if (PublisherAccount::isTyped()) GameConfig::run().accountName = getPanel<LoginPanel>().getUserName();
}

// ---- the servers

void LoginModule::getServerListInfo() { ServerInfo::askForList(handler(this, &LoginModule::onGetServerList)); }

void LoginModule::onGetServerList(const std::vector<ServerInfo>& servers) {
  if (servers.empty()) return TimerManager::addOnce(kAskPause, handler(this, &LoginModule::getServerListInfo));
  servers_ = servers;

  constexpr int lastForPlayers = 9000;  // a single server with a higher number is what a store's reviewers see
  const bool isReviewed = servers_.size() == 1 && std::atoi(servers_[0].serverId.c_str()) > lastForPlayers;
  if (isReviewed && PhoneBridge::current().phone() == Phone::IOS) VersionManager::setToReviewed();
  SDKManager::canShowFloatIcon(VersionManager::isShowFloatIcon());  // shows or hides the publisher's button

  const int chosen = GameConfig::run().serverId;
  const std::string id = chosen ? std::to_string(chosen) : stored("lastLoginServer");
  auto last = std::ranges::find(servers_, id, &ServerInfo::serverId);
  selectServer(last == servers_.end() ? servers_.front() : *last);

  callIfShown(&ServerListPanel::updateServers);
  autoLogin();
}

void LoginModule::selectServer(const ServerInfo& server) {
  if (selected_ && selected_->serverId != server.serverId) giveUp();
  selected_ = server;

  RunState& run = GameConfig::run();
  run.server = server.ip;
  run.port = server.port;
  run.serverName = server.name;
  run.serverId = std::atoi(server.serverId.c_str());
  run.isPre = server.isPre;
  getPanel<LoginPanel>().showServer(server);
}

// ---- the files that the server plays with

void LoginModule::onLoginVersionCheck() {
  // The next start chooses this server again, even if its files don't come today.
  LocalDBManager::setValueForKey("lastLoginServer", GameConfig::run().serverId, GLOBAL);
  if (PhoneBridge::current().phone() == Phone::NONE) return onLoginReq();  // a desktop plays with its own files

  bool isPre = selected_->isPre;
  Downloads::remove(isPre ? Downloads::MODULES : Downloads::PRE_MODULES);  // screens of the other build
  if (isPre) {
    if (!preDownloading_) preDownloading_.emplace();
    return preDownloading_->checkPreServerVersion(handler(this, &LoginModule::onVersionChecked));
  }

  VersionManager::endPreview();
  if (Downloads::hasPreview()) {  // its files would count on this server, too, even if only half have come
    Downloads::remove(Downloads::PRE_PATCH);
    return changeVersion();
  }

  constexpr int freshTime = 60;  // s: until then the client plays with what it has found at its start
  if (Clock::now() - GameConfig::run().startGameTime < freshTime) return onLoginReq();
  askForUpdate();
}

// An update may have come while the player waited at the login, or played before he came back there. Without an answer
// he gets in all the same.
void LoginModule::askForUpdate() {
  constexpr double patience = 5;  // s
  if (isPending_) return;
  setPending(true);
  ++lastRequest_;
  Http::get(GameConfig::build().version_url, {}, handler(this, &LoginModule::onServerVersion, lastRequest_), patience);
}

void LoginModule::onServerVersion(int request, const HttpAnswer& answer) {
  if (!isPending_ || request != lastRequest_) return;  // he has chosen another server
  setPending(false);
  onVersionChecked(answer.isOk() && VersionManager::isOther(answer.body));
}

void LoginModule::onVersionChecked(bool isChanged) {
  if (isChanged) {
    changeVersion();
  } else {
    onLoginReq();
  }
}

// The client starts again with the other files, and logs in by itself.
void LoginModule::changeVersion() {
  rememberAccount();
  LocalDBManager::setValueForKey("isAutoLogin", 1, GLOBAL);
  if (PhoneBridge::current().phone() == Phone::ANDROID) {
    SDKManager::gameLogout();  // after which the app itself starts the client again
  } else {
    GameBaseState::current().reLoadGame();
  }
}

void LoginModule::onLoggedIn() {
  giveUp();  // the gate may have heard of another account
  autoLogin();
}

void LoginModule::autoLogin() {
  const std::string& account = GameConfig::run().accountName;
  if (stored("isAutoLogin") != "1" || account.empty() || account != stored("lastLoginAccount")) return;
  if (selected_ && selected_->serverId == stored("lastLoginServer")) onLoginReq();
}

// ---- the login

void LoginModule::onLoginReq() {
  if (isPending_) return;
  RunState& run = GameConfig::run();
  if (PublisherAccount::isTyped()) run.accountName = getPanel<LoginPanel>().getUserName();
  MRTLog::selectServerLog();

  if (SDKManager::isReLoginView()) {  // the publisher's kit wants a new login
    run.accountName.clear();
    return account_.reLogin();
  }
  if (run.accountName.empty()) {
    if (PublisherAccount::isTyped()) say(Words::accountWanted);
    return account_.reLoginAndSay();
  }

  LocalDBManager::setValueForKey("isAutoLogin", 0, GLOBAL);
  rememberAccount();
  setPending(true);
  // The screen shakes before the link is made.
  NodeUtils::shark(GameLayer::current().getLayer(uiLayerName), handler(this, &LoginModule::connect));
}

void LoginModule::connect() {
  if (isPending_) NetChannel::lanuch();
}

void LoginModule::setPending(bool isPending) {
  isPending_ = isPending;
  getPanel<LoginPanel>().showPending(isPending);
}

// A login ends when the player chooses another server, also while its files are looked for, or leaves his account.
void LoginModule::giveUp() {
  preDownloading_.reset();
  GameUi::current().hideLoading();                                     // it would cover the screen for good
  if (std::exchange(isPending_, false)) NetChannel::onHandCloseNet();  // calls onNetFailConnectHandler()
}

void LoginModule::onNetSucConnectHandler() { proxy<SystemProxy>().sendGateLogin(GateLogin::FIRST); }

void LoginModule::onNetFailConnectHandler() {
  getServerListInfo();  // the server may have opened, closed or moved since, also while the player was away
  setPending(false);
  TimerManager::remove(handler(this, &LoginModule::toSceneState));  // without a link nothing would load there
}

void LoginModule::onLoginGateResp(const GateAnswer& answer) {
  if (answer.rs != 0) return NetChannel::onHandCloseNet();  // the player was told why, and may try again
  // The state doesn't change from within the message, which the next state listens to as well.
  TimerManager::addOnce(0, handler(this, &LoginModule::toSceneState));
}

void LoginModule::toSceneState() {
  const RunState& run = GameConfig::run();
  SDKManager::setPushTags(
      {fmt::format("S{}", run.serverId), fmt::format("P{}", run.platformChanleId), "V" + run.version});
  GameUi::current().changeState(GameStates::Scene);
}
