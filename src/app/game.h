// The root of the running client: the game states, the models behind them, and the second that drives both. What it
// builds ends with it, so that a client that was updated can start again within the same process.
#pragma once
#include <map>
#include <memory>

#include "component/game_base_state.h"
#include "framework/state_machine.h"

class Game final : public Owner, GameRoot {
 public:
  Game();
  ~Game();

  static void run();  // until the window is closed, over every restart
  // When the game has asked for it: ends it with all services, and starts the next one in its place.
  static bool startAgain(std::unique_ptr<Game>& game);

 private:
  void changeState(GameStates state) override;
  void reLoadGame() override;
  void update();
  std::map<GameStates, std::unique_ptr<GameBaseState>> states_;
  StateMachine machine_;
  bool isReload_ = false;
};
