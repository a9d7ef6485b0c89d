// The first screen: the account, the chosen server, the consent to the terms and the button that leads into the game.
#pragma once
#include "component/screen/basic_panel.h"
#include "modules/start/login/server_info.h"
#include "modules/start/login/test_switch.h"
#include "platform/scene/edit_box.h"

class LoginPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LoginPanel";
  explicit LoginPanel(const PanelPlace& place);
  void showServer(const ServerInfo& server);
  // Greys the button while a login is on its way. The player may still choose another server.
  void showLoginPending(bool isPending);
  const std::string& getUserName() const { return account_.text(); }

 private:
  void onServerBtn();
  void onLoginBtn();
  void onTestServers();
  Node& background_ = find("ground");
  Text& serverName_ = find("serverInfoBtn/selectTxt");
  Text& serverState_ = find("serverInfoBtn/stateTxt");
  CheckBox& agreement_ = find("pkPanel/checkBox");
  EditBox& account_ = find("inputPanel/editBox");
  TestSwitch testSwitch_{background_, handler(this, &LoginPanel::onTestServers)};
};
