// The running game. Logs in to the game server, prepares the first screens behind the loading screen, watches the link,
// and logs in again after a reconnect.
#pragma once
#include "component/game_base_state.h"
#include "game/proxy/system_proxy.h"

class SceneState : public GameBaseState {
 public:
  SceneState() : GameBaseState(GameStates::Scene) {}
  bool isInScene() const { return inScene_; }

 private:
  void registerModules(ModuleRegistry& modules) override;
  void initialize() override;
  void update() override;

  void onLoginGateResp();
  void sceneReLogin();
  void onLoginResp(const GameLoginAnswer& answer);
  void onGetRoleInfo();
  void onHeartbeatResp(const Heartbeat& answer);
  void onSuccessReconnectHandler();
  void onFailureReconnectHandler();
  void onOtherLoginResp(const OtherLogin& push);
  void onChargeSucessResp(const ChargeSucess& push);
  void onGameLogoutHandler();
  void refuse(const std::string& why);

  void preLoadNext();
  void endSceneLoading();
  void tryEnterScene();
  void enterScene();
  void setLoadProgress(float percent, bool noAction = false, float delay = 0);
  void keepAlive();  // the link has just shown a sign of life

  bool reLogin_ = false, loaded_ = false, inScene_ = false;
  size_t preLoaded_ = 0;
};
