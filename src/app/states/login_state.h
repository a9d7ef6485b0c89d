// The player chooses a server and logs in.
#pragma once
#include "component/screen/game_base_state.h"
#include "game/proxy/start/system_proxy.h"

class LoginState : public GameBaseState {
 public:
  LoginState() : GameBaseState(GameStates::Login) {}

 private:
  void registerModules(ModuleRegistry& modules) override;
  void initialize() override;
  void onOtherLoginResp(const OtherLogin& push);
};
