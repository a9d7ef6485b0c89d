// The running game. Logs in to the game server while the world is prepared behind the loading screen, watches the link,
// and logs in again after a reconnect.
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
  void sceneReLogin();
  void onLoginResp(const GameLoginAnswer& answer);
  void onGetRoleInfo();
  void onHeartbeatResp(const Heartbeat& answer);
  void onLinkLost();
  void onServers(const std::vector<ServerInfo>& servers);
  void onSuccessReconnectHandler();
  void onOtherLoginResp(const OtherLogin& push);
  void sendAway(const std::string& why);
  void onChargeSucessResp(const ChargeSuccess& push);

  void onGameLogoutHandler();
  void expire();
  void logOut();
  void onPublisherLogin(const std::string& json);

  void onLoaded();
  void tryEnterScene();
  void enterScene();
  void keepAlive();  // the link has just shown a sign of life

  std::optional<SceneLoader> loader_;
  bool reLogin_ = false, loaded_ = false, inScene_ = false;
  std::string refusal_;   // what the server says of a login that it refuses, such as when it opens again
  std::string farewell_;  // why the player has to leave
  BoxId farewellBox_ = 0;
};
