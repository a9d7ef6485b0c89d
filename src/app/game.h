// The root of the running client: the game states, the models behind them, and the second that drives both. What it
// builds ends with it, so that a client that was updated can start again within the same process.
#pragma once
#include <map>
#include <memory>

#include "component/screen/game_base_state.h"
#include "framework/state_machine.h"

class Game final : public Owner, GameRoot {
 public:
  Game();
  ~Game();

  bool isReload() const { return isReload_; }  // an update has come: the game ends, and the next one begins

  static void run();          // until the window is closed, over every restart
  static void endServices();  // behind the game, so that the next one reads every file anew

 private:
  void changeState(GameStates state) override;
  void reLoadGame() override;
  void update();
  std::map<GameStates, std::unique_ptr<GameBaseState>> states_;
  StateMachine machine_;
  bool isReload_ = false;
  int seconds_ = 0;
};
