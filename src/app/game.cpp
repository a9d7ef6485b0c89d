#include "app/game.h"

#include <unistd.h>

#include <fstream>

#include "app/states/login_state.h"
#include "app/states/scene_state.h"
#include "app/states/update_state.h"
#include "game/audio_manager.h"
#include "game/downloads.h"
#include "game/game_config.h"
#include "game/local_db_manager.h"
#include "game/net_channel.h"
#include "game/phone_event.h"
#include "game/phone_info.h"
#include "game/proxy/game_proxys.h"
#include "game/proxy/missed_gains.h"
#include "game/sdk_manager.h"
#include "game/statistics_log.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/phone_bridge.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"
#include "platform/scene/director.h"
#include "platform/scene/font.h"
#include "platform/scene/glyph_pages.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/screen.h"
#include "platform/scene/texture.h"

namespace {

void startServices() {
  GameConfig::build();  // reads the settings from the package itself, before Downloads::search() finds a patch's files
  if (std::string folder = SDKManager::getSDPath(); !folder.empty()) Files::setPublicPath(folder);
  logger::openFile();
  LocalDBManager::moveOutOfPublicPath();  // earlier clients kept the player's settings there
  onFault(&SDKManager::reportException);

  GameConfig::run().startGameTime = Clock::now();
  PhoneInfo::init(int(Screen::window().width), int(Screen::window().height));
  // Phones log only errors, since the rest is for developers and costs power.
  if (runsOnPhone()) logger::setLevel(LogLevel::Error);
  Downloads::search();
  constexpr std::array releasedPackages{2, 4, 5};  // values of packageInfo
  const bool isReleased = std::ranges::find(releasedPackages, GameConfig::run().packageInfo) != releasedPackages.end();
  Director::showStatistics(!isReleased);

  SDKManager::initSDKInfo();
  SDKManager::setMaxRecorderTime(GameConfig::build().maxRecorderTime);
  AudioManager::init();
  MRTLog::logActiveLog();
}

// Reports an exception that nobody has caught before it ends the client.
[[noreturn]] void onUncaught() {
  try {
    if (auto uncaught = std::current_exception()) std::rethrow_exception(uncaught);
  } catch (const std::exception& e) {
    reportFault(e.what());
  } catch (...) {
    reportFault("something unknown was thrown");
  }
  std::abort();
}

// A value that keeps growing from one log line to the next shows a memory leak.
void logMemory() {
  const double kilobytesPerPage = double(sysconf(_SC_PAGESIZE)) / 1024;  // 16 on some systems for ARM
  long reservedPages = 0, usedPages = 0;
  std::ifstream("/proc/self/statm") >> reservedPages >> usedPages;
  logger::info("内存占用：{:.2f}KB", double(usedPages) * kilobytesPerPage);
}

}  // namespace

Game::Game(DeveloperTools* tools) : tools_(tools), lastWindowSize_(Screen::window()) {
  Screen::takeShape();
  startServices();

  Director::setFrameInterval(1.0 / GameConfig::frameRate);
  Scheduler::add(handler(&takeUpPhoneCalls));
  Scheduler::add(handler(this, &Game::update), 1);
  Scheduler::add(handler(this, &Game::followWindowShape), 0.3);
  Director::onLowMemory(handler(this, &Game::freeMemory));

  GameProxys::create();
  states_[GameStates::UpdateState] = std::make_unique<UpdateState>();
  states_[GameStates::Login] = std::make_unique<LoginState>();
  states_[GameStates::Scene] = std::make_unique<SceneState>();
  GameBaseState::setRoot(this);

  MsgCenter::addEventListener(AppEvent::PHONE_ENTER_BACKGROUND, handler(this, &Game::onEnterBackground));
  MsgCenter::addEventListener(AppEvent::PHONE_ENTER_FOREGROUND, handler(this, &Game::onEnterForeground));
  // The gains for which the player is still waiting when he leaves are shown to him after his next login.
  MsgCenter::addEventListener(AppEvent::PLAYER_LEAVES, handler(&GameProxys::prepareForLostAnswers));

  if (tools_) Keyboard::onReleased(handler(this, &Game::onKey));
  auto testState = tools_ ? tools_->firstState() : nullptr;
  if (testState) states_[GameStates::Test] = std::move(testState);
  changeState(states_.contains(GameStates::Test) ? GameStates::Test : GameStates::UpdateState);
}

Game::~Game() {
  if (auto* state = machine_.getCurState()) state->exit();
  GameBaseState::setRoot(nullptr);
  Downloads::setProven();  // the downloaded files haven't crashed the client
}

void Game::changeState(GameStates state) { machine_.changeState(*states_.at(state)); }

void Game::followWindowShape() {
  const bool isDragged = Screen::window() != lastWindowSize_;  // the player is still moving the window's edge
  lastWindowSize_ = Screen::window();
  if (!isDragged && !Screen::hasWindowsShape()) GameBaseState::current().takeShape();
}

void Game::update() {
  GameProxys::update();
  GameBaseState::current().update();
  Texture::unloadUnused();

  // A client that crashes earlier may owe that to its downloaded files. One that crashes later has had the time to fetch
  // an update that mends them.
  constexpr int secondsUntilProven = 5;
  constexpr int secondsBetweenMemoryLogs = 21;
  ++secondsRunning_;
  if (secondsRunning_ == secondsUntilProven) Downloads::setProven();
  if (secondsRunning_ % secondsBetweenMemoryLogs == 0) logMemory();
}

void Game::freeMemory() {
  GameBaseState::current().getModules().releaseClosed();
  constexpr int64_t bytesToKeep = 0;
  Texture::unloadUnused(bytesToKeep);
}

void Game::onEnterBackground() {
  logger::error("====回到后台=====:{}=====", Clock::now());
  GameConfig::run().enterBackgroundTime = Clock::now();
  Downloads::setProven();
  MsgCenter::sendNotification(AppEvent::PLAYER_LEAVES);
}

// After a long absence the old link can't be relied on, so the player is offered a new one.
void Game::onEnterForeground() {
  constexpr int longestAbsence = 60;  // s
  int64_t now = Clock::now();
  logger::error("====从后台回来了===:{}========", now);

  RunState& run = GameConfig::run();
  // At PLAYER_LEAVES, the client noted two things for the next login: what the player had won but not seen, in case the
  // client ended in the background, and what he held, in case an answer got lost. The client is still running, so the
  // first isn't needed. If the link has lasted, too, neither is the second.
  const int64_t leaveTime = run.enterBackgroundTime.value_or(now);
  forgetUnseenPrizesSince(leaveTime);
  if (run.isConnected) forgetHoldingsSince(leaveTime);

  // Some phones report only that the player is back. Then the time of the server's last sign of life is used.
  const int64_t lastActive = run.enterBackgroundTime.value_or(run.lastHeartbeatTime);
  if (now - lastActive > longestAbsence) {
    NetChannel::onAutoCloseNet();
  } else {
    run.lastHeartbeatTime = now;
  }
  run.enterBackgroundTime.reset();
}

void Game::reLoadGame() {
  isReload_ = true;
  Director::quit();
}

void Game::endServices() {
  resetServices();
  GlyphPages::clear();
  Font::closeAll();
}

void Game::run(DeveloperTools* tools) {
  std::set_terminate(onUncaught);
  bool isReload = true;
  while (isReload) {
    auto game = std::make_unique<Game>(tools);
    Director::loop();

    // A phone reports that the player leaves before the client ends. A desktop doesn't, so the event is sent here.
    if (!GameConfig::run().enterBackgroundTime) MsgCenter::sendNotification(AppEvent::PHONE_ENTER_BACKGROUND, {});
    isReload = game->isReload();
    game.reset();
    endServices();
  }
}
