// What works for the player for a time, and the question whether it is over.
#include "framework/config_data_manager.h"
#include "game/proxy/player/item_buff_proxy.h"
#include "platform/core/clock.h"
#include "server/world.h"

namespace {

using Power = PlayerPowerDefine;

int typeOf(int attribute) {
  constexpr int ofArmy = 2;
  if (attribute == Power::POWER_notFightState) return ItemBuffInfo::ITEM;
  if (attribute == Power::NOR_POWER_cityspeedrate) return ItemBuffInfo::APPEARANCE;
  bool isYield = attribute >= Power::NOR_POWER_taelyield && attribute < Power::NOR_POWER_speedRate;
  return isYield ? ItemBuffInfo::YIELD : ofArmy;
}

// What helps the army is told in hundredths of a percent.
int scaleOf(int attribute) {
  bool isOfArmy =
      attribute == Power::POWER_damadd || attribute == Power::POWER_damder || attribute == Power::NOR_POWER_speedRate;
  return isOfArmy ? 100 : 1;
}

Json infos(const Player& player) {
  Json list = Json::array();
  for (const Player::Boost& boost : player.boosts())
    if (int64_t left = boost.end - Clock::now(); left > 0)
      list.push_back(
          {{"itemId", boost.item},
           {"type", typeOf(boost.attribute)},
           {"powerId", boost.attribute},
           {"remainTime", left},
           {"time", boost.time},
           {"buffType", ConfigDataManager::find(ConfigData::BuffShowConfig, boost.item) ? ItemBuffInfo::HONOUR : 0},
           {"layer", 1},
           {"value", scaleOf(boost.attribute) * boost.value}});
  return list;
}

}  // namespace

void addBuffRules(World& world) {
  Player& player = world.player;
  for (const Json& info : player.part("itemBuffInfo"))
    player.boost({.item = info["itemId"], .attribute = info["powerId"], .value = info["value"]}, info["remainTime"]);
  world.atLogin["itemBuffInfo"] = [&player] { return infos(player); };
  // Told when one is new or lasts longer, or is over before its time. The client asks about the other ends by itself.
  auto told = std::make_shared<std::map<int, int64_t>>();
  for (const Player::Boost& boost : player.boosts()) (*told)[boost.attribute] = boost.end;
  world.afterEach.push_back([&world, &player, told] {
    std::map<int, int64_t> now;
    for (const Player::Boost& boost : player.boosts()) now[boost.attribute] = boost.end;
    bool isNews = false;
    for (auto [attribute, end] : now) isNews |= (*told)[attribute] != end;
    for (auto [attribute, end] : *told) isNews |= end > Clock::now() && !now.contains(attribute);
    *told = now;
    if (isNews) world.pushState(90003, {{"rs", 0}, {"allRefresh", 1}, {"itemBuffInfo", infos(player)}});
  });
  world.on(90002, [&player](const Json& request) {
    constexpr int over = -2;
    Json answer{{"rs", over}, {"type", request["type"]}, {"powerId", request["powerId"]}};
    for (const Json& info : infos(player))
      if (info["type"] == request["type"] && info["powerId"] == request["powerId"])
        answer["rs"] = 0, answer["remainTime"] = info["remainTime"];
    return answer;
  });
}
