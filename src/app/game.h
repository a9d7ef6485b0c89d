// The root of the running client: the game states, the models behind them, and the second that drives both. What it
// builds ends with it, so that a client that was updated can start again within the same process.
#pragma once
#include <map>
#include <memory>

#include "component/game_base_state.h"
#include "framework/state_machine.h"

class Game : public Owner {
 public:
  Game();
  ~Game();
  void startGame();  // enters the first state
  GameBaseState* getCurState() const { return static_cast<GameBaseState*>(machine_.getCurState()); }

  // Plays until the window is closed, over every restart.
  static void run();
  static void reLoadGame();  // ends this run and starts the next, with what an update has brought

 private:
  void changeState(GameStates state);
  void update();
  std::map<GameStates, std::unique_ptr<GameBaseState>> states_;
  StateMachine machine_;
};
