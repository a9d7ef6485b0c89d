// The road from the first screen to the game world: the servers, the account, the link, the gate.
#pragma once
#include "component/basic_module.h"
#include "game/proxy/system_proxy.h"
#include "platform/core/http.h"

struct ServerInfo {
  std::string ip, port, area, name;
  int state = 0;
  std::string serverId;
  int64_t openTime = 0;
  bool isPre = false;  // a preview server

  // Records parted by ";", their fields by ",".
  static std::vector<ServerInfo> parseList(std::string_view text);
};

class LoginModule : public BasicModule {
 public:
  LoginModule();
  void getServerListInfo();
  const std::vector<ServerInfo>& getServerInfoList() const { return servers_; }
  void selectServer(const ServerInfo& server);
  const ServerInfo* getSelectedServer() const { return selected_ ? &*selected_ : nullptr; }
  void onLoginReq();  // the login button; its panel has checked what it can

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onGetServerList(const HttpAnswer& answer);
  void connect();
  void onNetSucConnectHandler();
  void onNetFailConnectHandler();
  void onLoginGateResp(const GateAnswer& answer);

  std::vector<ServerInfo> servers_;
  std::optional<ServerInfo> selected_;
  bool pending_ = false;  // a login is on its way
};
