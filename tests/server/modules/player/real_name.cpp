// Who has to register under his real name: the accounts of world/real_names.json.
#include "framework/config_data_manager.h"
#include "game/proxy/player/real_name_proxy.h"
#include "server/world.h"

namespace {

struct Today {
  int64_t onlineTime = 0, recharge = 0;  // of today, before the server began
};

// How many percent of his income a player loses: the longer he has played today, the more.
int lostIncome(const Json& info, int64_t online) {
  if (info["isPunish"] != 1) return 0;
  for (Row row : ConfigDataManager::filter(ConfigData::RealNameBuffConfig, {{"type1", info["state"].get<int>()}})) {
    if (const auto& time = row.cells<int>("param"); online > time[0] && (time.size() < 2 || online <= time[1]))
      return row.num("buffValue");
  }
  return 0;
}

}  // namespace

void addRealNameRules(World& world) {
  Json& info = world.data.realNames[world.playerFile];
  if (info.is_null()) info = {{"state", RealNameInfo::NOT_ASKED_FOR}, {"isPunish", 0}};
  Player& player = world.player;
  player.today.of<Today>() = {info.value("onlineTime", 0), info.value("recharge", 0)};

  auto online = [&world] {
    auto since = world.atLogin.find("actorInfo/totalOnlineTime");  // counted by the rules of the activities
    return world.player.today.of<Today>().onlineTime +
           (since == world.atLogin.end() ? 0 : since->second().get<int64_t>());
  };

  player.sources.push_back([&info, online](Player::Bonuses& sum) {
    if (int percent = lostIncome(info, online())) sum[UntoldPower::EXPERIENCE] -= percent;
  });

  auto now = [&player, &info, online] {
    Json all = info;
    if (info["state"] != RealNameInfo::NOT_ASKED_FOR) {
      all.update({{"onlineTime", online()},
                  {"recharge", player.today.of<Today>().recharge},
                  {"debuff", lostIncome(info, online())}});
    }
    return all;
  };

  world.on(RealNameProxy::ASK_STATE, [now](const Json&) { return Json{{"rs", 0}, {"info", now()}}; });

  // A number tells the year of birth: of this world's players, those born after 2008 are minors.
  world.on(RealNameProxy::REGISTER_NAME, [&info, now](const Json& request) {
    constexpr int wrongNumber = -1, lastAdult = 2008;
    std::string number = request["idNum"];
    // The last place of such a number may hold a letter.
    bool isNumber = number.size() == 18 && number.find_first_not_of("0123456789") >= 17;
    if (!isNumber) return Json{{"rs", wrongNumber}};

    bool isMinor = std::stoi(number.substr(6, 4)) > lastAdult;
    info["state"] = isMinor ? RealNameInfo::MINOR : RealNameInfo::ADULT;
    info["isPunish"] = int(isMinor);
    info["name"] = request["name"];
    info["idNum"] = number;
    return Json{{"rs", 0}, {"info", now()}};
  });
}
