#include "modules/start/login/publisher_account.h"

#include <utility>

#include "framework/timer_manager.h"
#include "framework/value.h"
#include "game/game_config.h"
#include "game/phone_event.h"
#include "game/say.h"
#include "game/sdk_manager.h"
#include "game/statistics_log.h"
#include "game/version_manager.h"
#include "platform/core/clock.h"
#include "platform/core/phone_bridge.h"

namespace {
constexpr int kKitPause = 500;    // ms until waitForKit() looks again
constexpr int kViewPause = 1500;  // ms before the publisher's view shows again
}  // namespace

bool PublisherAccount::isTyped() { return !runsOnPhone() || GameConfig::run().autoLoginDebug; }

void PublisherAccount::start() {
  MsgCenter::addEventListener(AppEvent::PHONE_SDK_LOGIN, handler(this, &PublisherAccount::onLogin));
  if (isTyped()) return;
  MsgCenter::addEventListener(AppEvent::PHONE_SDK_LOGOUT, handler(this, &PublisherAccount::onLogout));
  MsgCenter::addEventListener(AppEvent::PHONE_LOGIN_ENTER_BACKGROUND,
                              handler(this, &PublisherAccount::onEnterBackground));
  waitForKit();
}

void PublisherAccount::waitForKit() {
  RunState& run = GameConfig::run();
  if (!SDKManager::isInitSDKFinish())
    return TimerManager::addOnce(kKitPause, handler(this, &PublisherAccount::waitForKit));

  if (!run.sceneAccountName.empty()) run.accountName = std::exchange(run.sceneAccountName, {});
  if (!run.accountName.empty()) return;  // from a login during play, or from before the window got another shape
  if (run.isRelogin) {
    SDKManager::showReLogionView();
  } else {
    SDKManager::showLoginView();
  }
}

void PublisherAccount::onLogin(const std::string& json) {
  auto login = jsonDecode(json).as<PhoneLogin>();
  RunState& run = GameConfig::run();
  SDKManager::canShowFloatIcon(VersionManager::isShowFloatIcon());  // shows or hides the publisher's button
  run.registerOverTime = Clock::now();
  if (login.userId.empty()) return reLogin();      // not at once: without a network some views close as they open
  if (run.accountName == login.account()) return;  // a slow kit has been asked twice, and answers twice

  run.userId = login.userId;
  run.accountName = login.account();
  run.isRelogin = false;
  MRTLog::accountLoginLog();
  onLoggedIn_();
}

// Some kits also log out before they show the view that the client has asked for.
void PublisherAccount::onLogout() {
  std::string& account = GameConfig::run().accountName;
  const bool wasLoggedIn = !account.empty();
  account.clear();
  if (wasLoggedIn) SDKManager::showReLogionView();
}

// Some phones close the publisher's view when the player looks at something else.
void PublisherAccount::onEnterBackground() {
  if (SDKManager::isInitSDKFinish()) reLogin();
}

void PublisherAccount::reLogin() {
  if (isTyped() || isViewDue_) return;
  isViewDue_ = true;
  TimerManager::addOnce(kViewPause, handler(this, &PublisherAccount::showView));
}

void PublisherAccount::reLoginAndSay() {
  if (isTyped() || isViewDue_) return;
  say(201);  // 账号验证中，请重新登录
  reLogin();
}

void PublisherAccount::showView() {
  isViewDue_ = false;
  if (GameConfig::run().accountName.empty()) SDKManager::showReLogionView();
}
