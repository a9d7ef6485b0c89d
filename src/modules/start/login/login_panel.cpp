#include "modules/start/login/login_panel.h"

#include "component/screen/node_utils.h"
#include "component/screen/scene_preload.h"
#include "component/widget/start/legal_lines.h"
#include "framework/time_utils.h"
#include "game/game_config.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/start/login/login_module.h"
#include "modules/start/login/server_list_panel.h"

LoginPanel::LoginPanel(const PanelPlace& place) : BasicPanel(place) {
  showLegalLines(find("legalPanel"));
  ScenePreload::preLoadImage();
  Text& agree = find("pkPanel/infoTxt");
  agree.setText(TextWords::get(213));  // 我已阅读并同意用户协议和隐私政策

  Node& input = find("inputPanel");
  input.setVisible(PublisherAccount::isTyped());
  account_.setPlaceholder(TextWords::get(Words::accountWanted));
  account_.setText(GameConfig::run().accountName);
  account_.onReturnKey(handler(this, &LoginPanel::onLoginBtn));

  Button& login = find("loginBtn");
  Node& server = find("serverInfoBtn");
  onGuardedTap(login, &LoginPanel::onLoginBtn);
  onTap(server, &LoginPanel::onServerBtn);
  Taps::wire(background_, handler(&testSwitch_, &TestSwitch::onSwipe), {.lockMs = 0, .mute = true, .isHarmless = true});
  exposeToGuide("loginBtn", login);
  exposeToGuide("serverInfoBtn", server);
}

void LoginPanel::showServer(const ServerInfo& server) {
  serverName_.setText(server.name);
  showServerState(serverState_, server.state);
}

void LoginPanel::showLoginPending(bool isPending) { NodeUtils::setGray(find("loginBtn"), isPending); }

void LoginPanel::onServerBtn() {
  if (module<LoginModule>().getSelectedServer()) module().show<ServerListPanel>();
}

void LoginPanel::onLoginBtn() {
  const ServerInfo* server = module<LoginModule>().getSelectedServer();
  auto refuse = [](const std::string& reason) { GameUi::current().showSysMessage(reason); };
  auto refuseForNow = [&](const std::string& reason) {
    refuse(reason);
    module<LoginModule>().getServerListInfo();  // the server may have opened since
  };

  if (!server) return refuse(TextWords::get(118));                            // 正在获取服务器列表，请稍候
  if (server->state == MAINTAINED) return refuseForNow(TextWords::get(117));  // 服务器正在维护，请稍后再来
  if (!agreement_.isSelected()) return refuse(TextWords::get(214));           // 请先阅读并同意用户协议
  if (server->state == NOT_OPEN) {
    if (server->openTime <= 0) return refuseForNow(TextWords::get(215));  // 服务器尚未开放，敬请期待
    const std::string opening = TimeUtils::setTimestampToString4(server->openTime);
    return refuseForNow(TextWords::get(119, opening));  // 服务器将于{}开放，敬请期待
  }

  module<LoginModule>().onLoginVersionCheck();
}

void LoginPanel::onTestServers() { module<LoginModule>().getServerListInfo(); }
