// What a developer's desktop adds to the game. Phones carry none of it.
#pragma once
#include <memory>
#include <string>

#include "component/screen/game_base_state.h"

class DeveloperTools {
 public:
  virtual ~DeveloperTools() = default;
  // A state of the developer's own in which the client begins; null: it begins as players see it.
  virtual std::unique_ptr<GameBaseState> firstState() = 0;
  // Called in every state when a key is released. `key` is its name: "D", "F1", "0" ...
  virtual void onKey(const std::string& key) = 0;
};
