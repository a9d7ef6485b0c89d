// The root of the running client: the game states, the models behind them, and the timer that updates both every
// second. What it builds ends with it, so that a client that was updated can start again within the same process.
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

  bool isReload() const { return isReload_; }  // an update has come: the game ends, and the next one begins

  static void run(DeveloperTools* tools = nullptr);  // until the window is closed, over every restart
  static void endServices();                         // after the game's end: the next one reads all files anew

 private:
  void changeState(GameStates state) override;
  void reLoadGame() override;
  void update();
  void freeMemory();
  void followWindow();
  void onEnterBackground();
  void onEnterForeground();
  void onKey(const std::string& key) { tools_->onKey(key); }
  std::map<GameStates, std::unique_ptr<GameBaseState>> states_;
  StateMachine machine_;
  DeveloperTools* tools_;
  bool isReload_ = false;
  int seconds_ = 0;  // since the start
  Size lastFrame_;   // the window's size a moment ago
};
