#include "modules/login/login_module.h"

#include "framework/app_event.h"
#include <fmt/format.h>

#include "framework/string_utils.h"
#include "framework/timer_manager.h"
#include "game/function_web_manager.h"
#include "game/game_config.h"
#include "game/net_channel.h"
#include "modules/login/login_panel.h"
#include "platform/core/key_value_store.h"

namespace {
constexpr auto lastServer = "lastLoginServer", lastAccount = "lastLoginAccount";
}

std::vector<ServerInfo> ServerInfo::parseList(std::string_view text) {
  std::vector<ServerInfo> servers;
  for (const std::string& record : StringUtils::splitString(text, ";")) {
    auto fields = StringUtils::splitString(record, ",");
    if (fields.size() < 6) continue;  // cut short on its way
    fields.resize(8);
    servers.push_back({fields[0], fields[1], fields[2], fields[3], std::atoi(fields[4].c_str()), fields[5],
                       std::atoll(fields[6].c_str()), fields[7] == "pre"});
  }
  return servers;
}

LoginModule::LoginModule() {
  panels<LoginPanel, ServerListPanel>();
  listen(AppEvent::NET_SUCCESS_CONNECT, &LoginModule::onNetSucConnectHandler);
  listen(AppEvent::NET_FAIL_CONNECT, &LoginModule::onNetFailConnectHandler);
  listen(AppEvent::PROXY_SYSTEM_LOGINGATE, &LoginModule::onLoginGateResp);
  GameConfig::run().accountName = KeyValueStore::getText(lastAccount);
}

void LoginModule::onOpenModule(const ExtraMsg&) {
  getServerListInfo();
  FunctionWebManager::init();
}

void LoginModule::getServerListInfo() {
  const BuildSettings& build = GameConfig::build();
  const RunState& run = GameConfig::run();
  std::string version = fmt::format("{}.{}", build.mainVersion, run.localVersion);
  Http::get(build.server_list_url,
            {{"game_id", std::to_string(build.gameId)},
             {"os", run.osName},
             {"plat_id", std::to_string(run.platformChanleId)},
             {"channel_id", std::to_string(run.channelId)},
             {"client_version", version},
             {"client_version_real", run.clientVersion},
             {"service", "Server.GetServerList"},
             {"test", std::to_string(run.isTest)}},
            handler(this, &LoginModule::onGetServerList));
}

// Asked again until an answer comes, but not in a tight loop.
void LoginModule::onGetServerList(const HttpAnswer& answer) {
  if (!answer.isOk()) return TimerManager::addOnce(3000, handler(this, &LoginModule::getServerListInfo));
  servers_ = ServerInfo::parseList(answer.body);
  if (servers_.empty()) return;
  std::string last = KeyValueStore::getText(lastServer);
  auto known = std::find_if(servers_.begin(), servers_.end(), [&](auto& s) { return s.serverId == last; });
  selectServer(known == servers_.end() ? servers_.front() : *known);
}

void LoginModule::selectServer(const ServerInfo& server) {
  selected_ = server;
  RunState& run = GameConfig::run();
  run.server = server.ip, run.port = server.port, run.serverName = server.name;
  run.serverId = std::atoi(server.serverId.c_str()), run.serverState = server.state, run.isPre = server.isPre;
  getPanel<LoginPanel>().showServer(server);
}

void LoginModule::onLoginReq() {
  if (pending_) return;
  RunState& run = GameConfig::run();
  run.accountName = getPanel<LoginPanel>().getUserName();
  if (run.accountName.empty()) return;
  KeyValueStore::setText(lastServer, std::to_string(run.serverId));
  KeyValueStore::setText(lastAccount, run.accountName);
  pending_ = true;
  connect();
}
void LoginModule::connect() { NetChannel::lanuch(); }

void LoginModule::onNetSucConnectHandler() { proxy<SystemProxy>().sendGateLogin(GateLogin::FIRST); }
void LoginModule::onNetFailConnectHandler() {
  GameConfig::run().isLoginSucess = false;
  pending_ = false;
}
void LoginModule::onLoginGateResp(const GateAnswer& answer) {
  if (answer.rs != 0) return;
  // Not from within the message, which the next state listens to as well.
  TimerManager::addOnce(0, handler(this, [] { GameUi::current().changeState(GameStates::Scene); }));
}
