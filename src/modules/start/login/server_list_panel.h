// All servers, on several pages. Above them stand the newest server and the one that was chosen before.
#pragma once
#include "component/screen/basic_panel.h"
#include "modules/start/login/server_info.h"

class ServerListPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ServerListPanel";
  explicit ServerListPanel(const PanelPlace& place);
  void updateServers();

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
  using Pair = std::vector<ServerInfo>;          // the last row may have a single one
  static constexpr int MAX_PAGE_SEVER_NUM = 50;  // servers on a page; the last page has all that remain
  static constexpr int PAGES = 4;

  void onShowHandler() override { updateServers(); }
  void onTab(int page);
  void updateListView();
  void renderServerItem(Row& row, const Pair& pair);
  void renderServerPanel(Node& widget, const ServerInfo* server);
  void onServer(const ServerInfo& server);

  ListView& list_ = find("serverListView");
  const std::string lastServerId_;  // of the server that was chosen when the list was first opened
  int page_ = 0;
};
