// The first state of every start: the loading screen brings the client up to date.
#pragma once
#include "component/screen/game_base_state.h"

class UpdateState : public GameBaseState {
 public:
  UpdateState() : GameBaseState(GameStates::UpdateState) {}

 private:
  void registerModules(ModuleRegistry& modules) override;
  void initialize() override;
};
