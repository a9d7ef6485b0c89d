// Who has to register under his real name: the accounts of world/real_names.json.
#include "game/proxy/player/real_name_proxy.h"
#include "server/world.h"

namespace {

struct Today {
  int64_t onlineTime = 0, recharge = 0, debuff = 0;
};

}  // namespace

void addRealNameRules(World& world) {
  Json& info = world.data["real_names"][world.account];
  if (info.is_null()) info = {{"state", RealNameInfo::NOT_ASKED_FOR}};
  Player& player = world.player;
  player.today.of<Today>() = {info.value("onlineTime", 0), info.value("recharge", 0), info.value("debuff", 0)};
  auto now = [&player, &info] {
    const Today& today = player.today.of<Today>();
    Json all = info;
    if (info["state"] != RealNameInfo::NOT_ASKED_FOR)
      all.update({{"onlineTime", today.onlineTime}, {"recharge", today.recharge}, {"debuff", today.debuff}});
    return all;
  };
  world.on(460001, [now](const Json&) { return Json{{"rs", 0}, {"info", now()}}; });
  // A number tells the year of birth: of this world's players, those born after 2008 are minors.
  world.on(460000, [&info, now](const Json& request) {
    constexpr int wrongNumber = -1, lastAdult = 2008;
    std::string number = request.value("idNum", "");
    bool isNumber = number.size() == 18 && number.find_first_not_of("0123456789") >= 17;
    if (!isNumber) return Json{{"rs", wrongNumber}};
    bool isMinor = std::stoi(number.substr(6, 4)) > lastAdult;
    info["state"] = isMinor ? RealNameInfo::MINOR : RealNameInfo::ADULT;
    info["name"] = request["name"];
    info["idNum"] = number;
    return Json{{"rs", 0}, {"info", now()}};
  });
}
