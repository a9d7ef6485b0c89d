#pragma once
#include "modules/login/login_module.h"
#include "platform/scene/button.h"
#include "platform/scene/edit_box.h"

// How a server's state reads: its label and colour.
void showServerState(Text& label, int state);

class LoginPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LoginPanel";
  explicit LoginPanel(const PanelPlace& place);
  void showServer(const ServerInfo& server);
  std::string getUserName() const { return account.text(); }

 private:
  void onServerBtn();
  void onLoginBtn();
  Text& selected = find("serverInfoBtn/selectTxt");
  Text& state = find("serverInfoBtn/stateTxt");
  CheckBox& agreement = find("pkPanel/checkBox");
  EditBox& account = find("inputPanel/editBox");
};

class ServerListPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ServerListPanel";
  explicit ServerListPanel(const PanelPlace& place);

 private:
  struct Server {
    Node& root;
    Text& name = root.find("serverNameTxt");
    Text& state = root.find("stateTxt");
    Node& chosen = root.find("chosenImg");
  };
  struct Row {
    Node& root;
    Node& left = root.find("serverPanel1");
    Node& right = root.find("serverPanel2");
  };
  using Pair = std::pair<const ServerInfo*, const ServerInfo*>;
  static constexpr int MAX_PAGE_SEVER_NUM = 50;

  void onShowHandler() override;
  void onTab(int page);
  void updateListView();
  void renderServerItem(Row& row, const Pair& pair, int index);
  void renderServerPanel(Node& widget, const ServerInfo* server);
  void onServer(const ServerInfo& server);

  ListView& list = find("serverListView");
  int page = 0;
};
