#include "modules/start/login/server_info.h"

#include <fmt/format.h>

#include "framework/color_utils.h"
#include "framework/look_up.h"
#include "framework/number_text.h"
#include "framework/string_utils.h"
#include "game/game_config.h"
#include "game/phone_info.h"
#include "game/text_words.h"
#include "platform/core/http.h"
#include "platform/scene/text.h"

void ServerInfo::askForList(const Handler<void(const std::vector<ServerInfo>&)>& onList) {
  const BuildSettings& build = GameConfig::build();
  const RunState& run = GameConfig::run();

  const Http::Parameters parameters{{"game_id", std::to_string(build.gameId)},
                                    {"os", run.osName},
                                    {"plat_id", std::to_string(run.platformChanleId)},
                                    {"channel_id", std::to_string(run.channelId)},
                                    {"client_version", fmt::format("{}.{}", build.mainVersion, run.localVersion)},
                                    {"client_version_real", run.clientVersion},
                                    {"service", "Server.GetServerList"},
                                    {"test", std::to_string(run.isTest)},
                                    {"mac", lookUpOrEmpty(PhoneInfo::getPhoneInfo(), "mac").text()}};
  auto onAnswer = handler([onList](const HttpAnswer& answer) {
    onList(answer.isOk() ? parseList(answer.body) : std::vector<ServerInfo>());
  });
  Http::get(build.server_list_url, parameters, onAnswer);
}

std::vector<ServerInfo> ServerInfo::parseList(std::string_view text) {
  std::vector<ServerInfo> servers;
  for (const std::string& record : StringUtils::splitString(text, ";")) {
    auto fields = StringUtils::splitString(record, ",");
    constexpr size_t fieldCount = 8;
    fields.resize(std::max(fields.size(), fieldCount));
    for (std::string& field : fields) field = StringUtils::cutIfEndless(std::move(field));

    // A record that was cut short on its way lacks port or id, as does a page of another service.
    auto port = textNumber(fields[1]);
    auto id = textNumber(fields[5]);
    if (!port || *port < 1 || *port > 65535 || !id) continue;

    servers.push_back({.ip = fields[0],
                       .port = fields[1],
                       .area = fields[2],
                       .name = fields[3],
                       .state = std::atoi(fields[4].c_str()),
                       .serverId = fields[5],
                       .openTime = std::atoll(fields[6].c_str()),
                       .isPre = fields[7] == "pre"});
  }
  return servers;
}

void showServerState(Text& label, int state) {
  constexpr int unknown = 280;  // 未知; 281 to 284 are the texts of the states, in the order of ServerState
  const bool isKnown = state >= SMOOTH && state <= NOT_OPEN;
  label.setText(TextWords::get(isKnown ? unknown + state : unknown));
  label.setColor(ColorUtils::getColorByState(state));
}
