#include "app/states/scene_state.h"

#include "framework/app_event.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/game_config.h"
#include "game/modules.h"
#include "game/net_channel.h"
#include "game/phone_info.h"
#include "game/proxy/game_proxys.h"
#include "game/proxy/role_proxy.h"
#include "game/text_words.h"
#include "modules/bag/bag_module.h"
#include "modules/loader/loader_module.h"
#include "modules/main_scene/main_scene_module.h"
#include "modules/role_info/role_info_module.h"
#include "modules/toolbar/toolbar_module.h"
#include "platform/core/clock.h"
#include "platform/core/log.h"

namespace {

constexpr int longestSilence = 120;  // s without a sign of life
constexpr int clockTooOld = 1800;    // s that the local server clock may fall behind, as after a long sleep

// Opened behind the loading screen, so that the player finds them ready.
const std::string_view preLoadModules[] = {Modules::RoleInfoModule.name, Modules::ToolbarModule.name,
                                           Modules::MainSceneModule.name, Modules::ChatModule.name};

}  // namespace

void SceneState::registerModules(ModuleRegistry& modules) {
  modules.add<LoaderModule>(Modules::LoaderModule);
  modules.add<MainSceneModule>(Modules::MainSceneModule);
  modules.add<RoleInfoModule>(Modules::RoleInfoModule);
  modules.add<ToolbarModule>(Modules::ToolbarModule);
  modules.add<BagModule>(Modules::BagModule);
}

void SceneState::initialize() {
  reLogin_ = loaded_ = inScene_ = false;
  preLoaded_ = 0;
  GameConfig::run().isOtherLogin = false;
  keepAlive();
  MsgCenter::addEventListener(AppEvent::NET_FAILURE_RECONNECT, handler(this, &SceneState::onFailureReconnectHandler));
  MsgCenter::addEventListener(AppEvent::NET_SUCCESS_RECONNECT, handler(this, &SceneState::onSuccessReconnectHandler));
  MsgCenter::addEventListener(AppEvent::PROXY_SYSTEM_LOGINGATE, handler(this, &SceneState::onLoginGateResp));
  MsgCenter::addEventListener(AppEvent::PROXY_SYSTEM_LOGIN, handler(this, &SceneState::onLoginResp));
  MsgCenter::addEventListener(AppEvent::PROXY_SYSTEM_HEARTBEAT, handler(this, &SceneState::onHeartbeatResp));
  MsgCenter::addEventListener(AppEvent::PROXY_SYSTEM_OTHERLOGIN, handler(this, &SceneState::onOtherLoginResp));
  MsgCenter::addEventListener(AppEvent::PROXY_SYSTEM_CHARGESUCESS, handler(this, &SceneState::onChargeSucessResp));
  MsgCenter::addEventListener(AppEvent::PROXY_GET_ROLE_INFO, handler(this, &SceneState::onGetRoleInfo));
  openModule({.moduleName = std::string(Modules::LoaderModule.name), .isPerLoad = true});
  AudioManager::playSceneMusic();
  setLoadProgress(30, false, 1);
  onLoginGateResp();
  TimerManager::addOnce(160, handler(this, &SceneState::preLoadNext));
}

void SceneState::keepAlive() { GameConfig::run().lastHeartbeatTime = Clock::now(); }

// logging in ---------------------------------------------------------------------------------------------------

void SceneState::onLoginGateResp() {
  if (Clock::now() - int64_t(GameConfig::run().serverTime) >= clockTooOld) return onGameLogoutHandler();
  keepAlive();
  showLoading("网络重连中");
  sceneReLogin();
}

void SceneState::sceneReLogin() {
  RunState& run = GameConfig::run();
  run.isInitRoleInfo = false;
  reLogin_ = inScene_;
  NetChannel::send<10000>(PhoneInfo::getLoginData(run.accountName, run.serverId));
}

void SceneState::onLoginResp(const GameLoginAnswer& answer) {
  constexpr int newPlayer = 5, refused = -2, closed = -3;
  RunState& run = GameConfig::run();
  if (answer.rs == 0 || answer.rs == newPlayer) {
    run.isNewPlayer |= answer.rs == newPlayer;
    run.isLoginSucess = true;
    run.serverTime = double(answer.serverTime);
    return NetChannel::send<20000>();
  }
  if (answer.rs == refused) return refuse(answer.reason.empty() ? TextWords::get(14) : answer.reason);
  if (answer.rs == closed) return refuse(answer.reason.empty() ? TextWords::get(19) : answer.reason);
  logger::error("===重登登录失败！！！=====");
  refuse(TextWords::get(15));
}

void SceneState::refuse(const std::string& why) {
  showMessageBox({.content = why, .layer = ModuleLayer::UI_POP_LAYER, .localZOrder = 12345});
  NetChannel::onAutoCloseNet();
}

void SceneState::onGetRoleInfo() {
  GameConfig::run().isInitRoleInfo = true;
  hideLoading();
  if (!reLogin_) return tryEnterScene();
  reLogin_ = false;
  if (!isStartGuide()) {
    getModules().closeFreeModules();
    openModule(Modules::MainSceneModule);
  }
  MsgCenter::sendNotification(AppEvent::SCENE_ENTER_EVENT);
}

// entering the game world --------------------------------------------------------------------------------------

void SceneState::setLoadProgress(float percent, bool noAction, float delay) {
  MsgCenter::sendNotification(AppEvent::LOADER_UPDATE_PROGRESS, {percent, noAction, delay});
}

// One screen at a time, so that the loading bar keeps moving.
void SceneState::preLoadNext() {
  constexpr size_t count = std::size(preLoadModules);
  if (preLoaded_ == count) {
    setLoadProgress(80, true);
    return TimerManager::addOnce(50, handler(this, &SceneState::endSceneLoading));
  }
  openModule({.moduleName = std::string(preLoadModules[preLoaded_++]), .isPerLoad = true});
  setLoadProgress(30 + 50 * float(preLoaded_) / float(count));
  TimerManager::addOnce(400, handler(this, &SceneState::preLoadNext));
}

void SceneState::endSceneLoading() {
  if (isModuleShow(Modules::ChatModule.name)) closeModule({std::string(Modules::ChatModule.name)});
  setLoadProgress(100);
  TimerManager::addOnce(300, handler(this, [this] {
                          loaded_ = true;
                          tryEnterScene();
                        }));
}

void SceneState::tryEnterScene() {
  if (loaded_ && GameConfig::run().isInitRoleInfo && !inScene_) enterScene();
}

void SceneState::enterScene() {
  inScene_ = true;
  closeModule({std::string(Modules::LoaderModule.name)});
  openModule(Modules::MainSceneModule);
  keepAlive();
  MsgCenter::sendNotification(AppEvent::SCENE_ENTER_EVENT);
}

// the link -----------------------------------------------------------------------------------------------------

void SceneState::update() {
  RunState& run = GameConfig::run();
  if (!inScene_ || !run.isConnected || !run.isInitRoleInfo || run.isInGateQueue) return;
  if (Clock::now() - run.lastHeartbeatTime <= longestSilence) return;
  hideLoading();
  logger::error("~~~~~~~~~~没有心跳，断开链接~~~~~~~");
  NetChannel::onAutoCloseNet();
  keepAlive();
}

void SceneState::onHeartbeatResp(const Heartbeat& answer) {
  keepAlive();
  GameConfig::run().serverTime = double(answer.serverTime);
}

void SceneState::onSuccessReconnectHandler() {}
void SceneState::onFailureReconnectHandler() { changeState(GameStates::Login); }

void SceneState::onOtherLoginResp(const OtherLogin& push) {
  GameConfig::run().isOtherLogin = true;
  auto leave = handler(this, &SceneState::onGameLogoutHandler);
  showMessageBox({.content = push.reason.empty() ? TextWords::get(10 + push.rs) : push.reason,
                  .onOk = leave,
                  .onCancel = leave});
}

void SceneState::onChargeSucessResp(const ChargeSucess& push) {
  showMessageBox({.content = TextWords::get(120, push.amount)});
}

void SceneState::onGameLogoutHandler() {
  GameConfig::run().accountName.clear();
  GameConfig::run().isRelogin = true;
  NetChannel::onHandCloseNet();
  GameProxys::resetAttr();
  changeState(GameStates::Login);
}
