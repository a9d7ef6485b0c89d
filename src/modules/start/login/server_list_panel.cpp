#include "modules/start/login/server_list_panel.h"

#include "component/screen/texture_manager.h"
#include "framework/look_up.h"
#include "game/text_words.h"
#include "modules/start/login/login_module.h"

ServerListPanel::ServerListPanel(const PanelPlace& place)
    : BasicPanel(place), lastServerId_(module<LoginModule>().getSelectedServer()->serverId) {
  setTitle(TextWords::get(329));  // 选择服务器
  for (int i = 1; i <= PAGES; ++i) onTap(find("tabs/tabBtn" + std::to_string(i)), &ServerListPanel::onTab, i - 1);
}

void ServerListPanel::updateServers() {
  auto& servers = module<LoginModule>().getServerInfoList();
  page_ = std::min(page_, int(servers.size() - 1) / MAX_PAGE_SEVER_NUM);  // the list may have become shorter
  for (int i = 1; i <= PAGES; ++i) {
    Node& tab = find("tabs/tabBtn" + std::to_string(i));
    tab.setVisible(int(servers.size()) > (i - 1) * MAX_PAGE_SEVER_NUM);
  }

  renderServerPanel(find("newServerPanel"), &servers.front());
  renderServerPanel(find("lastServerPanel"), lookUp(servers, lastServerId_, &ServerInfo::serverId));
  updateListView();
}

void ServerListPanel::onTab(int page) {
  page_ = page;
  list_.jumpToTop();
  updateListView();
}

// Each row has two servers. The last tab has all that the others leave.
void ServerListPanel::updateListView() {
  for (int i = 0; i < PAGES; ++i) {
    TextureManager::updateImageView(find("tabs/tabBtn" + std::to_string(i + 1)),
                                    i == page_ ? "images/ui/tabSelected" : "images/ui/tab");
  }

  auto& servers = module<LoginModule>().getServerInfoList();
  std::vector<Pair> pairs;
  const bool isLastPage = page_ == PAGES - 1;
  const size_t first = size_t(page_ * MAX_PAGE_SEVER_NUM);
  const size_t end = isLastPage ? servers.size() : std::min(servers.size(), first + MAX_PAGE_SEVER_NUM);
  for (size_t i = first; i < end; i += 2)
    pairs.emplace_back(servers.begin() + long(i), servers.begin() + long(std::min(i + 2, end)));

  fillRows(list_, pairs, &ServerListPanel::renderServerItem);
}

void ServerListPanel::renderServerItem(Row& row, const Pair& pair) {
  renderServerPanel(row.left, &pair[0]);
  renderServerPanel(row.right, pair.size() > 1 ? &pair[1] : nullptr);
}

void ServerListPanel::renderServerPanel(Node& widget, const ServerInfo* server) {
  widget.setVisible(server != nullptr);
  if (!server) return;
  auto& parts = widget.getOrAttach<Server>();
  const bool isChosen = module<LoginModule>().getSelectedServer()->serverId == server->serverId;
  parts.name.setText(server->name);
  showServerState(parts.state, server->state);
  parts.chosen.setVisible(isChosen);
  onGuardedTap(widget, &ServerListPanel::onServer, *server);
}

void ServerListPanel::onServer(const ServerInfo& server) {
  module<LoginModule>().selectServer(server);
  hide();
}
