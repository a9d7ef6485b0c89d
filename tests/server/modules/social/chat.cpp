// What players say and show each other. The others of this world are silent, but all of them answer.
#include "platform/core/clock.h"
#include "server/modules/world/cities.h"

void addChatRules(World& world) {
  Player& player = world.player;
  auto line = [&player](const Json& request, const std::string& context) {
    Json chat{{"time", Clock::now()}, {"context", context}};
    for (const char* field : {"playerId", "name", "iconId", "pendantId"})
      if (player.info.contains(field)) chat[field] = player.info[field];
    chat["type"] = request.value("type", 1);
    return chat;
  };
  world.on(140000, [line, &player](const Json& request) {
    constexpr int legion = 2;
    if (request.value("type", 1) == legion) player.did(Player::TALK_TO_LEGION, 0);
    return Json{{"rs", 0},
                {"type", request.value("type", 1)},
                {"chats", Json::array({line(request, request.value("context", ""))})}};
  });
  world.on(140001, [&world, &player](const Json& request) {
    const std::string id = request["playerId"];
    Json info;
    CityLook city;
    if (const Cast::Person* who = world.cast.find(id)) {
      info = who->as({"playerId", "name", "level", "vipLv", "capacity", "legion", "iconId", "pendantId"});
      city = cityLook(*who);
    } else if (id == player.info["playerId"]) {
      info = {{"playerId", id},
              {"name", player.info["name"]},
              {"iconId", player.info["iconId"]},
              {"level", player.attr(PlayerPowerDefine::POWER_level)},
              {"vipLv", player.attr(PlayerPowerDefine::POWER_vipLevel)},
              {"capacity", player.attr(PlayerPowerDefine::POWER_highestCapacity)},
              {"legion", player.info.value("legionName", "")}};
      city = cityLook(player);
    } else {
      return Json{{"rs", -1}};
    }
    info.update({{"cityIcon", city.icon}, {"boom", city.boom}, {"boomUpLimit", city.boomUpLimit}});
    return Json{{"rs", 0}, {"info", info}};
  });
  world.on(20400, [&world](const Json&) {
    constexpr size_t most = 6;
    Json infos = Json::array();
    for (const Cast::Person& who : world.cast.all())
      if (infos.size() < most) infos.push_back(who.as({"playerId", "name", "iconId"}));
    return Json{{"rs", 0}, {"infos", infos}};
  });
  world.on(140005, [](const Json&) { return Json{{"rs", 0}}; });
  world.on(250000, [line](const Json& request) {
    Json answer{{"rs", 0},
                {"chat", line({{"type", request.value("shareType", 1)}},
                              "{{txt = '请看：'}, {txt = '[分享]', color = '#ff8a2b', isUnderLine = 1}}")}};
    for (const char* field : {"type", "shareType", "id", "typeId"})
      if (request.contains(field)) answer[field] = request[field];
    return answer;
  });

  // A report of what another one has said, and what he has said of late.
  world.on(140010, [&world](const Json& request) {
    const std::string id = request["playerId"];
    const Cast::Person* who = world.cast.find(id);
    Json lines = Json::array();
    int number = 0;
    for (const char* context : {"低价代练，加我好友", "nil", "有人要一起打叛军吗？", "", "你们盟都是一群懦夫！"})
      if (who)
        lines.push_back({{"reportId", ++number},
                         {"type", request.value("type", 0)},
                         {"context", context},
                         {"playerId", id},
                         {"time", Clock::now() - 600 * number}});
    return Json{{"rs", 0}, {"reportInfo", lines}};
  });
  world.on(140011, [](const Json& request) {
    constexpr int nothingReported = -1;
    return Json{{"rs", request["reportInfo"].empty() ? nothingReported : 0}};
  });
  // The player's own picture: one in a while.
  auto nextPicture = std::make_shared<int64_t>(0);
  auto wait = [nextPicture] { return std::max<int64_t>(0, *nextPicture - Clock::now()); };
  world.on(140200, [wait](const Json&) {
    constexpr int tooEarly = -1;
    return Json{{"rs", wait() > 0 ? tooEarly : 0}, {"customCoolTime", wait()}};
  });
  world.on(140201, [nextPicture, wait](const Json&) {
    constexpr int day = 86400;
    *nextPicture = Clock::now() + day;
    return Json{{"rs", 0}, {"customCoolTime", wait()}};
  });
}
