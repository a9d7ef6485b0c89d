// The road from the first screen to the game world: the servers, the account, the link, the gate.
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
  void onLoginVersionCheck();  // for the login button, whose panel has checked what it can

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void onGetServerList(const std::vector<ServerInfo>& servers);
  void onLoggedIn();
  void autoLogin();
  void askForUpdate();
  void onServerVersion(int asked, const HttpAnswer& answer);
  void onVersionChecked(bool isChanged);
  void changeVersion();
  void onLoginReq();
  void connect();
  void setPending(bool isPending);
  void giveUp();
  void onNetSucConnectHandler();
  void onNetFailConnectHandler();
  void onLoginGateResp(const GateAnswer& answer);
  void toSceneState();

  std::vector<ServerInfo> servers_;
  std::optional<ServerInfo> selected_;
  PublisherAccount account_{handler(this, &LoginModule::onLoggedIn)};
  std::optional<UIPreDownloading> preDownloading_;
  bool isPending_ = false;  // a login is on its way
  int asked_ = 0;           // how often for an update
};
