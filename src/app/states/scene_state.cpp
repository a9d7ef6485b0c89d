#include "app/states/scene_state.h"

#include "component/screen/basic_module.h"
#include "component/screen/scene_preload.h"
#include "framework/app_event.h"
#include "framework/look_up.h"
#include "framework/timer_manager.h"
#include "framework/value.h"
#include "game/audio_manager.h"
#include "game/charge_goods.h"
#include "game/count_down_manager.h"
#include "game/event_config.h"
#include "game/game_config.h"
#include "game/local_db_manager.h"
#include "game/modules/city.h"
#include "game/modules/start.h"
#include "game/net_channel.h"
#include "game/phone_event.h"
#include "game/phone_info.h"
#include "game/player_power_define.h"
#include "game/proxy/game_proxys.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/missed_gains.h"
#include "game/proxy/player/real_name_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/sdk_manager.h"
#include "game/statistics_log.h"
#include "game/text_words.h"
#include "game/way_home.h"
#include "modules/start/login/server_info.h"
#include "modules/subjects.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"
#include "platform/core/phone_bridge.h"

namespace {

constexpr int kLongestSilence = 120;  // s without a sign of life from the server
constexpr int kPicturesPause = 300;   // ms until tryEnterScene() looks for the pictures again

}  // namespace

void SceneState::registerModules(ModuleRegistry& modules) { addAllModules(modules); }

void SceneState::initialize() {
  isLoggingInAgain_ = isLoaderDone_ = inScene_ = false;
  leaveReason_.clear();
  GameConfig::run().isOtherLogin = false;

  MsgCenter::addEventListener(AppEvent::NET_FAIL_CONNECT, handler(this, &SceneState::onLinkLost));
  MsgCenter::addEventListener(AppEvent::NET_SUCCESS_RECONNECT, handler(this, &SceneState::onSuccessReconnectHandler));
  MsgCenter::addEventListener(AppEvent::PROXY_SYSTEM_LOGINGATE, handler(this, &SceneState::onLoginGateResp));
  MsgCenter::addEventListener(AppEvent::PROXY_SYSTEM_LOGIN, handler(this, &SceneState::onLoginResp));
  MsgCenter::addEventListener(AppEvent::PROXY_SYSTEM_HEARTBEAT, handler(this, &SceneState::onHeartbeatResp));
  MsgCenter::addEventListener(AppEvent::PROXY_SYSTEM_OTHERLOGIN, handler(this, &SceneState::onOtherLoginResp));
  MsgCenter::addEventListener(AppEvent::PROXY_SYSTEM_CHARGESUCESS, handler(this, &SceneState::onChargeSucessResp));
  MsgCenter::addEventListener(AppEvent::PROXY_GET_ROLE_INFO, handler(this, &SceneState::onGetRoleInfo));
  MsgCenter::addEventListener(AppEvent::GAME_LOGOUT_EVENT, handler(this, &SceneState::onGameLogoutHandler));
  MsgCenter::addEventListener(AppEvent::PHONE_SDK_LOGOUT, handler(this, &SceneState::onGameLogoutHandler));
  MsgCenter::addEventListener(AppEvent::PHONE_SDK_LOGIN, handler(this, &SceneState::onPublisherLogin));

  openAtOnce(Modules::LoaderModule);
  AudioManager::playSceneMusic();
  onLoginGateResp();  // the login screen has already got the gate's answer
  MRTLog::intoGameLoading();
  loader_.emplace(handler(this, &SceneState::onLoaded));
  ScenePreload::preLoadImage();
}

void SceneState::finalize() {
  loader_.reset();
  GuideManager::finalize();
}

void SceneState::restartSilenceTimer() { GameConfig::run().lastHeartbeatTime = Clock::now(); }

// ---- logging in

void SceneState::onLoginGateResp() {
  if (CountDownManager::isLoginExpired()) return onGameLogoutHandler();
  if (inScene_) showLoading("网络重连中");  // at the first login the player sees the loading screen
  sceneReLogin();
}

void SceneState::sceneReLogin() {
  RunState& run = GameConfig::run();
  restartSilenceTimer();
  run.isInitRoleInfo = false;
  isLoggingInAgain_ = inScene_;
  refusalReason_.clear();
  NetChannel::send<NetChannel::LOG_IN>(PhoneInfo::getLoginData(run.accountName, run.serverId));
  SDKManager::loadGameComplete();  // the phone takes away its start picture
}

void SceneState::onLoginResp(const GameLoginAnswer& answer) {
  constexpr int granted = 0, newPlayer = 5, refused = -2, expired = -3;
  RunState& run = GameConfig::run();

  if (answer.rs == granted || answer.rs == newPlayer) {
    run.isNewPlayer |= answer.rs == newPlayer;
    CountDownManager::setServerTime(double(answer.serverTime));
    NetChannel::send<NetChannel::LOGIN_SNAPSHOT>();  // asks for all that the player has
    proxy<SystemProxy>().gameEventLog(EventConfig::ReqRoleInfo);
    return MRTLog::accountLoginLog();
  }

  logger::error("===重登登录失败！！！=====");
  if (answer.rs == expired) {
    NetChannel::onHandCloseNet();                // without offering a new link: this login would always be refused
    return makePlayerLeave(TextWords::get(19));  // 登录已过期，请重新登录
  }
  if (answer.rs == refused) refusalReason_ = answer.reason;
  const int reasonText = answer.rs == refused ? 14 : 15;  // 登录被拒绝，请联系客服 / 登录失败，请重新登录
  NetChannel::onAutoCloseNet(refusalReason_.empty() ? TextWords::get(reasonText) : refusalReason_);
}

void SceneState::onGetRoleInfo() {
  GameConfig::run().isInitRoleInfo = true;
  loader_->logSteps();
  hideLoading();

  auto& role = proxy<RoleProxy>();
  if (role.hasLegion()) proxy<LegionProxy>().askAll();
  proxy<RealNameProxy>().askForState();

  if (!isLoggingInAgain_) {
    SDKManager::initSDKExtendData(role.getRoleAttrValue(PlayerPowerDefine::POWER_gold));
    return tryEnterScene();
  }

  isLoggingInAgain_ = false;
  if (!isStartGuide()) goHome();  // what the other screens show may be out of date
  for (const std::string& name : getShowModuleNameList()) getModule(name)->refresh();
  MsgCenter::sendNotification(AppEvent::SCENE_ENTER_EVENT);
  GuideManager::onEnterScene();
}

// ---- entering the game world

// The game world opens when both the role and the loader are ready. If the role comes last, the game world also waits
// for pictures that are still being read. If the loader does, they appear when they have been read.
void SceneState::onLoaded() {
  isLoaderDone_ = true;
  if (GameConfig::run().isInitRoleInfo) enterScene();
}

void SceneState::tryEnterScene() {
  if (!isLoaderDone_ || !GameConfig::run().isInitRoleInfo || inScene_) return;
  if (ScenePreload::preLoadComplete()) return enterScene();
  TimerManager::addOnce(kPicturesPause, handler(this, &SceneState::tryEnterScene));
}

void SceneState::enterScene() {
  inScene_ = true;
  MRTLog::intoGame();
  if (!LocalDBManager::getValueForKey("firstLogin")) proxy<SystemProxy>().gameEventLog(EventConfig::EnterScene);
  LocalDBManager::setValueForKey("firstLogin", "true");

  closeModule({Modules::LoaderModule});
  openModule(Modules::MainSceneModule);
  GameLayer::awaitPictures();  // otherwise the city would show without its houses at first

  restartSilenceTimer();
  MsgCenter::sendNotification(AppEvent::SCENE_ENTER_EVENT);
  GuideManager::onEnterScene();
}

// ---- the link

void SceneState::update() {
  if (!leaveReason_.empty() && !isMessageBoxOpen(leaveBox_)) makePlayerLeave(leaveReason_);

  RunState& run = GameConfig::run();
  const bool isPlaying = inScene_ && run.isConnected && run.isInitRoleInfo && !run.isInGateQueue;
  if (!isPlaying) return;
  if (Clock::now() - run.lastHeartbeatTime <= kLongestSilence) return;

  hideLoading();
  logger::error("~~~~~~~~~~没有心跳，断开链接~~~~~~~");
  NetChannel::onAutoCloseNet();
  restartSilenceTimer();
}

void SceneState::onHeartbeatResp(const Heartbeat& answer) {
  restartSilenceTimer();
  // While the player queues at the gate, the answer holds his place in the queue instead of the time.
  if (!GameConfig::run().isInGateQueue) CountDownManager::setServerTime(double(answer.serverTime));
}

// NetChannel offers the player a new link. Meanwhile this asks whether the operator has closed or moved the server,
// since the link would then fail.
void SceneState::onLinkLost() {
  if (leaveReason_.empty()) ServerInfo::askForList(handler(this, &SceneState::onServers));
}

void SceneState::onServers(const std::vector<ServerInfo>& servers) {
  RunState& run = GameConfig::run();
  if (servers.empty() || run.isConnected || !leaveReason_.empty()) return;

  const ServerInfo* ownServer = lookUp(servers, std::to_string(run.serverId), &ServerInfo::serverId);
  auto leave = [this](int text) { makePlayerLeave(refusalReason_.empty() ? TextWords::get(text) : refusalReason_); };
  const bool isMerged = !ownServer;  // with another server, which the login screen offers
  if (isMerged) return leave(19);    // 登录已过期，请重新登录

  run.server = ownServer->ip;
  run.port = ownServer->port;
  if (ownServer->state == MAINTAINED) leave(117);  // 服务器正在维护，请稍后再来
}

void SceneState::onSuccessReconnectHandler() {
  restartSilenceTimer();
  proxy<RedPointProxy>().setToolbarRedPonintInfo();
  proxy<RoleProxy>().setReConnectState(true);  // until the player has logged in again
}

void SceneState::onOtherLoginResp(const OtherLogin& push) { makePlayerLeave(push.text()); }

// Shows a message box that leads only to the login screen. If another box replaces it, update() shows it again.
void SceneState::makePlayerLeave(const std::string& reason) {
  GameConfig::run().isOtherLogin = true;  // no new link is offered any more
  leaveReason_ = reason;
  auto leave = handler(this, &SceneState::onGameLogoutHandler);
  leaveBox_ = showMessageBox({.content = reason, .onOk = leave, .onCancel = leave});
}

void SceneState::onChargeSucessResp(const ChargeSuccess& push) {
  const std::string gold = ChargeGoods::getChargeProductName(push.amount, GameConfig::chargeTypeNormal);
  showMessageBox({.content = TextWords::get(120, gold)});  // 充值成功，您已获得{}
}

// ---- leaving

void SceneState::onGameLogoutHandler() {
  const bool knowsReason = !leaveReason_.empty();  // a message box has told the player why he has to leave
  const bool isExpired = CountDownManager::isLoginExpired() && !knowsReason;
  // Some publishers' kits report the next login at once. If the name stayed, onPublisherLogin() would ignore a login to
  // the same account.
  GameConfig::run().accountName.clear();
  // Leaving destroys the box or the screen whose button was pressed, so the button's call has to end first.
  constexpr int pause = 30;  // ms
  auto leave = isExpired ? &SceneState::logOutExpired : &SceneState::logOut;
  TimerManager::addOnce(pause, handler(this, leave));
}

// The notice comes after logOut(), so that the login screen shows it.
void SceneState::logOutExpired() {
  logOut();
  say(19);  // 登录已过期，请重新登录
}

// On an Android the app's own side changes the account and starts the client again, which sends PLAYER_LEAVES. It isn't
// sent here as well: what the player has won but not seen would be noted twice, and shown to him twice.
void SceneState::logOut() {
  if (runsOn(Phone::ANDROID)) {
    // The gains that he still waits for are noted here, too, in case the client ends before PLAYER_LEAVES is sent.
    // Noting them twice does no harm.
    GameProxys::prepareForLostAnswers();
    return SDKManager::gameLogout();
  }

  MsgCenter::sendNotification(AppEvent::PLAYER_LEAVES);
  GameConfig::run().isRelogin = true;  // the publisher's view then lets the player change the account
  NetChannel::onHandCloseNet();
  GameProxys::resetAttr();
  changeState(GameStates::Login);
}

// If the player has chosen another account in the publisher's view, he is logged out, and the login screen goes on with
// that account. He stays in the game if he has closed the view or chosen the same account.
void SceneState::onPublisherLogin(const std::string& json) {
  auto login = jsonDecode(json).as<PhoneLogin>();
  if (login.account().empty() || login.account() == GameConfig::run().accountName) return;

  GameConfig::run().userId = login.userId;
  GameConfig::run().sceneAccountName = login.account();
  onGameLogoutHandler();
}
