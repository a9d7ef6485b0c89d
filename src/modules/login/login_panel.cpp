#include "modules/login/login_panel.h"

#include "framework/time_utils.h"
#include "game/game_config.h"
#include "game/text_words.h"
#include "game/version_manager.h"
#include "platform/core/key_value_store.h"

void showServerState(Text& label, int state) {
  static constexpr Color colors[] = {{37, 239, 60}, {255, 189, 48}, {243, 14, 14}, {255, 236, 23}};
  label.setText(TextWords::get(280 + state));
  label.setColor(state >= 1 && state <= 4 ? colors[state - 1] : colors[2]);
}

LoginPanel::LoginPanel(const PanelPlace& place) : BasicPanel(place) {
  Text& version = find("versionTxt");
  version.setText(TextWords::get(116, VersionManager::getVersionStr()));
  Text& licence = find("isbnTxt");
  licence.setText(VersionManager::getISBNName());
  Text& warning = find("warnTxt");
  warning.setText(TextWords::get(132));
  Text& agree = find("pkPanel/infoTxt");
  agree.setText(TextWords::get(213));
  agreement.setSelected(true);
  account.setPlaceholder(TextWords::get(202));
  account.setText(GameConfig::run().accountName);
  Button& login = find("loginBtn");
  Node& server = find("serverInfoBtn");
  onTap(login, &LoginPanel::onLoginBtn);
  onTap(server, &LoginPanel::onServerBtn);
  publish("loginBtn", login);
  publish("serverInfoBtn", server);
}

void LoginPanel::showServer(const ServerInfo& server) {
  selected.setText(server.name);
  showServerState(state, server.state);
}

void LoginPanel::onServerBtn() {
  if (module<LoginModule>().getSelectedServer()) module().show<ServerListPanel>();
}

void LoginPanel::onLoginBtn() {
  constexpr int full = 3, notOpen = 4;
  const ServerInfo* server = module<LoginModule>().getSelectedServer();
  auto refuse = [](const std::string& why) { GameUi::current().showSysMessage(why); };
  if (server && server->state == full) return refuse(TextWords::get(117));
  if (!server) return refuse(TextWords::get(118));
  if (!agreement.isSelected()) return refuse(TextWords::get(214));
  if (server->state == notOpen) return refuse(TextWords::get(119, TimeUtils::setTimestampToString4(server->openTime)));
  module<LoginModule>().onLoginReq();
}

ServerListPanel::ServerListPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(329));
  for (int i = 1; i <= 4; ++i) onTap(find("tabs/tabBtn" + std::to_string(i)), &ServerListPanel::onTab, i - 1);
}

void ServerListPanel::onShowHandler() {
  auto& servers = module<LoginModule>().getServerInfoList();
  for (int i = 1; i <= 4; ++i) {
    Node& tab = find("tabs/tabBtn" + std::to_string(i));
    tab.setVisible(int(servers.size()) > (i - 1) * MAX_PAGE_SEVER_NUM);
  }
  renderServerPanel(find("newServerPanel"), servers.empty() ? nullptr : &servers.front());
  renderServerPanel(find("lastServerPanel"), module<LoginModule>().getSelectedServer());
  updateListView();
}

void ServerListPanel::onTab(int to) {
  page = to;
  list.jumpToTop();
  updateListView();
}

// Two servers a row.
void ServerListPanel::updateListView() {
  auto& servers = module<LoginModule>().getServerInfoList();
  std::vector<Pair> pairs;
  size_t first = size_t(page * MAX_PAGE_SEVER_NUM), end = std::min(servers.size(), first + MAX_PAGE_SEVER_NUM);
  for (size_t i = first; i < end; i += 2) pairs.emplace_back(&servers[i], i + 1 < end ? &servers[i + 1] : nullptr);
  rows(list, pairs, &ServerListPanel::renderServerItem);
}

void ServerListPanel::renderServerItem(Row& row, const Pair& pair, int) {
  renderServerPanel(row.left, pair.first);
  renderServerPanel(row.right, pair.second);
}

void ServerListPanel::renderServerPanel(Node& widget, const ServerInfo* server) {
  widget.setVisible(server != nullptr);
  if (!server) return;
  auto& parts = widget.as<Server>();
  const ServerInfo* selected = module<LoginModule>().getSelectedServer();
  parts.name.setText(server->name);
  showServerState(parts.state, server->state);
  parts.chosen.setVisible(selected && selected->serverId == server->serverId);
  onTap(widget, &ServerListPanel::onServer, *server);
}

void ServerListPanel::onServer(const ServerInfo& server) {
  module<LoginModule>().selectServer(server);
  hide();
}
