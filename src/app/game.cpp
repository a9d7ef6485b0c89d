#include "app/game.h"

#include "app/states/login_state.h"
#include "app/states/scene_state.h"
#include "app/states/update_state.h"
#include "game/audio_manager.h"
#include "game/game_config.h"
#include "game/phone_info.h"
#include "game/proxy/game_proxys.h"
#include "game/sdk_manager.h"
#include "game/statistics_log.h"
#include "platform/core/clock.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/per_run.h"
#include "platform/core/phone_bridge.h"
#include "platform/core/scheduler.h"
#include "platform/scene/director.h"
#include "platform/scene/screen.h"

namespace {

bool startAgain = false;

void startServices() {
  const BuildSettings& build = GameConfig::build();
  if (std::string folder = SDKManager::getSDPath(); !folder.empty()) Files::setWritablePath(folder);
  logger::openFile();
  GameConfig::run().startGameTime = Clock::now();
  PhoneInfo::init(int(Screen::frame().width), int(Screen::frame().height));
  // Phones have no power to spare for what only developers read.
  if (PhoneBridge::current().phone() != Phone::NONE) logger::setLevel(LogLevel::ERROR);
  SDKManager::initSDKInfo();
  SDKManager::setMaxRecorderTime(build.maxRecorderTime);
  AudioManager::init();
  MRTLog::logActiveLog();
}

}  // namespace

Game::Game() {
  startServices();
  Director::setFrameInterval(1.0 / GameConfig::frameRate);
  Scheduler::add(handler(this, &Game::update), 1);
  GameBaseState::setStateChanger(handler(this, &Game::changeState));
  states_[GameStates::UpdateState] = std::make_unique<UpdateState>();
  states_[GameStates::Login] = std::make_unique<LoginState>();
  states_[GameStates::Scene] = std::make_unique<SceneState>();
  GameProxys::create();
}

Game::~Game() {
  if (auto* state = machine_.getCurState()) state->exit();
}

void Game::startGame() { changeState(GameStates::UpdateState); }
void Game::changeState(GameStates state) { machine_.changeState(*states_.at(state)); }

void Game::update() {
  GameProxys::update();
  if (auto* state = getCurState()) state->update();
}

void Game::run() {
  do {
    startAgain = false;
    {
      Game game;
      game.startGame();
      Director::loop();
    }
    endRun();
  } while (startAgain);
}

void Game::reLoadGame() {
  startAgain = true;
  Director::quit();
}
