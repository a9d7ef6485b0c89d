// The running game. Logs in to the game server while the world is prepared behind the loading screen, watches the link,
// and logs in again after a reconnect. Each link begins at the server's gate, where players may have to queue. Its answer
// lets them log in.
#pragma once
#include "app/states/scene_loader.h"
#include "component/screen/game_base_state.h"
#include "game/guide_manager.h"
#include "game/proxy/start/system_proxy.h"

struct ServerInfo;

class SceneState : public GameBaseState {
 public:
  SceneState() : GameBaseState(GameStates::Scene) {}
  bool isInScene() const { return inScene_; }

 private:
  void registerModules(ModuleRegistry& modules) override;
  void initialize() override;
  void finalize() override;
  void update() override;
  bool isStartGuide() const override { return GuideManager::isStartGuide(); }

  void onLoginGateResp();
  void sceneReLogin();  // also logs in for the first time
  void onLoginResp(const GameLoginAnswer& answer);
  void onGetRoleInfo();
  void onHeartbeatResp(const Heartbeat& answer);
  void onLinkLost();
  void onServers(const std::vector<ServerInfo>& servers);
  void onSuccessReconnectHandler();
  void onOtherLoginResp(const OtherLogin& push);
  void makePlayerLeave(const std::string& reason);
  void onChargeSucessResp(const ChargeSuccess& push);

  void onGameLogoutHandler();
  void logOutExpired();
  void logOut();
  void onPublisherLogin(const std::string& json);

  void onLoaded();
  void tryEnterScene();
  void enterScene();
  void restartSilenceTimer();  // the server's silence is counted from now on

  std::optional<SceneLoader> loader_;
  bool isLoaderDone_ = false;
  bool inScene_ = false;           // the player has entered the game world
  bool isLoggingInAgain_ = false;  // after the link was lost in the game world
  // Why the server has refused the last login, in its own words. Empty: it gave no reason.
  std::string refusalReason_;
  // Why the player has to leave, and the message box that says so. Empty: he may stay.
  std::string leaveReason_;
  BoxId leaveBox_ = 0;
};
