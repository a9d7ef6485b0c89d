// What a developer's desktop adds to the game. Phones carry none of it.
#pragma once
#include <memory>
#include <string>

#include "component/screen/game_base_state.h"

class DeveloperTools {
 public:
  virtual ~DeveloperTools() = default;
  virtual std::unique_ptr<GameBaseState> firstState() = 0;  // GameStates::Test, or null = the game as players see it
  virtual void onKey(const std::string& key) = 0;           // "D", "F1", "0" ... was released, in any state
};
