// Leads from the first screen to the game world: fetches the list of servers, has the player log in to his account,
// connects to the chosen server and passes its gate.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/start/system_proxy.h"
#include "modules/start/login/publisher_account.h"
#include "modules/start/login/server_info.h"
#include "modules/start/login/ui_pre_downloading.h"

class LoginModule : public BasicModule {
 public:
  LoginModule();
  void getServerListInfo();
  const std::vector<ServerInfo>& getServerInfoList() const { return servers_; }
  void selectServer(const ServerInfo& server);
  const ServerInfo* getSelectedServer() const { return selected_ ? &*selected_ : nullptr; }
  // Begins the login to the selected server: LoginPanel has checked that it is open and that the player has agreed.
  void onLoginVersionCheck();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void onGetServerList(const std::vector<ServerInfo>& servers);
  void onLoggedIn();
  void autoLogin();
  void askForVersion(bool isPre);
  void onVersionChecked(bool isChanged);  // true: the server plays with other files than the client has
  void changeVersion();
  void onLoginReq();  // logs in with the player's account, or asks for it
  void connect();
  void setLoginPending(bool isPending);
  void cancelLogin();
  void onNetSucConnectHandler();
  void onNetFailConnectHandler();
  void onLoginGateResp(const GateAnswer& answer);
  void toSceneState();

  std::vector<ServerInfo> servers_;
  std::optional<ServerInfo> selected_;
  PublisherAccount account_{handler(this, &LoginModule::onLoggedIn)};
  std::optional<UIPreDownloading> preDownloading_;
  bool isLoginPending_ = false;  // from the tap on the button until the game world loads or the login fails
  int lastVersionRequest_ = 0;   // the number of the last request by askForVersion(): only its answer counts
};
