// The root of the running client: the game states, the models behind them, and the timer that updates both every
// second. All that it builds ends with it, so that the client can start again within the same process after an update.
#pragma once
#include <map>
#include <memory>

#include "app/developer_tools.h"
#include "framework/state_machine.h"
#include "platform/scene/geometry.h"

class Game final : public Owner, GameRoot {
 public:
  explicit Game(DeveloperTools* tools = nullptr);
  ~Game();

  // Whether the game ends for an update, so that the next one begins in its place.
  bool isReload() const { return isReload_; }

  // Runs one game after another until the player closes the window.
  static void run(DeveloperTools* tools = nullptr);
  // To be called after a game was destroyed, so that the next one reads all files anew.
  static void endServices();

 private:
  void changeState(GameStates state) override;
  void reLoadGame() override;
  void update();
  void freeMemory();
  void followWindowShape();
  void onEnterBackground();
  void onEnterForeground();
  void onKey(const std::string& key) { tools_->onKey(key); }

  std::map<GameStates, std::unique_ptr<GameBaseState>> states_;
  StateMachine machine_;
  DeveloperTools* tools_;  // null for players
  bool isReload_ = false;
  int secondsRunning_ = 0;
  Size lastWindowSize_;  // when followWindowShape() last looked
};
