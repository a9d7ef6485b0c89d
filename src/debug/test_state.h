// In place of the game: one developer test of the catalogue.
#pragma once
#include "component/screen/game_base_state.h"

class TestState final : public GameBaseState {
 public:
  explicit TestState(std::string test) : GameBaseState(GameStates::Test), test_(std::move(test)) {}

 private:
  std::string test_;  // empty = the usual one
};
