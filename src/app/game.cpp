#include "app/game.h"

#include "app/states/login_state.h"
#include "app/states/scene_state.h"
#include "app/states/update_state.h"
#include "game/game_config.h"
#include "game/proxy/game_proxys.h"
#include "platform/core/clock.h"
#include "platform/core/per_run.h"
#include "platform/core/scheduler.h"
#include "platform/scene/director.h"

namespace {
bool startAgain = false;
}

Game::Game() {
  GameConfig::run().startGameTime = Clock::now();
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
