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

constexpr int kServerListPause = 1000;  // ms until the list is asked for again

constexpr auto GLOBAL = LocalDBManager::GLOBAL;
std::string storedValue(std::string_view key) { return LocalDBManager::getValueForKey(key, GLOBAL).value_or(""); }
void rememberAccount() { LocalDBManager::setValueForKey("lastLoginAccount", GameConfig::run().accountName, GLOBAL); }

}  // namespace

LoginModule::LoginModule() {
  moduleLevel = ModuleLevel::NORMAL_LEVEL;
  uiLayerName = ModuleLayer::UI_1_LAYER;
  addPanels<LoginPanel, ServerListPanel>();

  listen(AppEvent::NET_SUCCESS_CONNECT, &LoginModule::onNetSucConnectHandler);
  listen(AppEvent::NET_FAIL_CONNECT, &LoginModule::onNetFailConnectHandler);
  listen(AppEvent::PROXY_SYSTEM_LOGINGATE, &LoginModule::onLoginGateResp);
  listen(AppEvent::PHONE_SDK_LOGOUT, &LoginModule::cancelLogin);
}

void LoginModule::onOpenModule(const ExtraMsg&) {
  RunState& run = GameConfig::run();
  if (run.showLoginViewTime == 0) run.showLoginViewTime = Clock::now();
  if (PublisherAccount::isTyped() && run.accountName.empty()) run.accountName = storedValue("lastLoginAccount");
  getServerListInfo();
  FunctionWebManager::init();
  account_.start();
}

// Keeps what the player has typed: when the window gets another shape, this screen is built anew.
void LoginModule::onHideModule() {
  if (PublisherAccount::isTyped()) GameConfig::run().accountName = getPanel<LoginPanel>().getUserName();
}

// ---- the servers

void LoginModule::getServerListInfo() { ServerInfo::askForList(handler(this, &LoginModule::onGetServerList)); }

void LoginModule::onGetServerList(const std::vector<ServerInfo>& servers) {
  if (servers.empty()) return TimerManager::addOnce(kServerListPause, handler(this, &LoginModule::getServerListInfo));
  servers_ = servers;

  constexpr int lastForPlayers = 9000;  // a single server with a higher number is what a store's reviewers see
  const bool isReviewed = servers_.size() == 1 && std::atoi(servers_[0].serverId.c_str()) > lastForPlayers;
  if (isReviewed && runsOn(Phone::IOS)) VersionManager::setToReviewed();
  SDKManager::canShowFloatIcon(VersionManager::isShowFloatIcon());  // shows or hides the publisher's button

  const int chosenId = GameConfig::run().serverId;
  const std::string lastId = chosenId ? std::to_string(chosenId) : storedValue("lastLoginServer");
  auto lastServer = std::ranges::find(servers_, lastId, &ServerInfo::serverId);
  selectServer(lastServer == servers_.end() ? servers_.front() : *lastServer);

  callIfShown(&ServerListPanel::updateServers);
  autoLogin();
}

void LoginModule::selectServer(const ServerInfo& server) {
  if (selected_ && selected_->serverId != server.serverId) cancelLogin();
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
  // The next start chooses this server again, even if its files can't be fetched now.
  LocalDBManager::setValueForKey("lastLoginServer", GameConfig::run().serverId, GLOBAL);
  if (!runsOnPhone()) return onLoginReq();  // a desktop plays with its own files

  bool isPre = selected_->isPre;
  Downloads::remove(isPre ? Downloads::MODULES : Downloads::PRE_MODULES);  // the screens of the build that isn't played
  if (isPre) {
    if (!preDownloading_) preDownloading_.emplace(handler(this, &LoginModule::onVersionChecked));
    return askForVersion(isPre);
  }

  VersionManager::endPreview();
  if (Downloads::hasPreview()) {  // even an incomplete preview's files would be used on this server
    Downloads::remove(Downloads::PRE_PATCH);
    return changeVersion();
  }

  constexpr int freshTime = 60;  // s after its start, during which the client doesn't look for an update again
  const bool hasJustStarted = Clock::now() - GameConfig::run().startGameTime < freshTime;
  if (hasJustStarted) return onLoginReq();
  askForVersion(isPre);
}

// An update may have come out while the player waited on this screen, or while he played before he came back to it. If
// the server doesn't answer, he gets in all the same, but not to a preview server.
void LoginModule::askForVersion(bool isPre) {
  if (isLoginPending_) return;
  setLoginPending(true);
  ++lastVersionRequest_;
  const auto& build = GameConfig::build();
  const double timeOut = isPre ? 10 : 5;  // s
  auto onAnswer = handler(this, [this, request = lastVersionRequest_, isPre](const HttpAnswer& answer) {
    if (request != lastVersionRequest_) return;  // the player has chosen another server
    setLoginPending(false);
    if (isPre) return preDownloading_->onServerVersion(answer);
    onVersionChecked(answer.isOk() && VersionManager::hasOtherFiles(answer.body));
  });
  Http::get(isPre ? build.pre_version_url : build.version_url, {}, onAnswer, timeOut);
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
  if (runsOn(Phone::ANDROID)) {
    SDKManager::gameLogout();  // after which the app itself starts the client again
  } else {
    GameBaseState::current().reLoadGame();
  }
}

void LoginModule::onLoggedIn() {
  cancelLogin();  // it may have been for another account
  autoLogin();
}

void LoginModule::autoLogin() {
  const std::string& account = GameConfig::run().accountName;
  if (storedValue("isAutoLogin") != "1") return;
  if (account.empty() || account != storedValue("lastLoginAccount")) return;
  if (selected_ && selected_->serverId == storedValue("lastLoginServer")) onLoginReq();
}

// ---- the login

void LoginModule::onLoginReq() {
  if (isLoginPending_) return;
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
  setLoginPending(true);
  // The screen shakes before the link is made.
  NodeUtils::shark(GameLayer::current().getLayer(uiLayerName), handler(this, &LoginModule::connect));
}

void LoginModule::connect() {
  if (isLoginPending_) NetChannel::lanuch();
}

void LoginModule::setLoginPending(bool isPending) {
  isLoginPending_ = isPending;
  getPanel<LoginPanel>().showLoginPending(isPending);
}

// Called when the player chooses another server, also while the files of the last one are looked for, and when he logs
// out of his account.
void LoginModule::cancelLogin() {
  ++lastVersionRequest_;  // an answer that is still to come doesn't count
  preDownloading_.reset();
  GameUi::current().hideLoading();  // else its overlay would cover this screen for good
  const bool wasPending = isLoginPending_;
  isLoginPending_ = false;
  if (wasPending) NetChannel::onHandCloseNet();  // calls onNetFailConnectHandler()
}

void LoginModule::onNetSucConnectHandler() { proxy<SystemProxy>().sendGateLogin(GateLogin::FIRST); }

void LoginModule::onNetFailConnectHandler() {
  getServerListInfo();  // the server may have opened, closed or moved since, also while the player was away
  setLoginPending(false);
  TimerManager::remove(handler(this, &LoginModule::toSceneState));  // without a link nothing would load there
}

void LoginModule::onLoginGateResp(const GateAnswer& answer) {
  if (answer.rs != 0) return NetChannel::onHandCloseNet();  // the player was told why, and may try again
  // The state changes only after this event, which the next state would hear as well.
  TimerManager::addOnce(0, handler(this, &LoginModule::toSceneState));
}

void LoginModule::toSceneState() {
  const RunState& run = GameConfig::run();
  const std::string serverTag = fmt::format("S{}", run.serverId);
  const std::string platformTag = fmt::format("P{}", run.platformChanleId);
  SDKManager::setPushTags({serverTag, platformTag, "V" + run.version});
  GameUi::current().changeState(GameStates::Scene);
}
