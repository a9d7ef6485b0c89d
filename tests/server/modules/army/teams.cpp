// The wounded, and the teams that are remembered for the player.
#include "framework/config_data_manager.h"
#include "server/world.h"

namespace {

struct Price {
  int64_t gold = 0, silver = 0;
};
Price priceOf(int typeId, int num) {
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId);
  return {int64_t(kind.num("repairMoney")) * num, int64_t(kind.num("repairCrys")) * num};
}

Json woundedOf(const Player& player) {
  Json all = Json::array();
  for (auto [typeId, num] : player.wounded) {
    Price price = priceOf(typeId, num);
    if (num > 0)
      all.push_back({{"typeid", typeId}, {"num", num}, {"repairMoney", price.gold}, {"repairCrys", price.silver}});
  }
  return all;
}

int heal(Player& player, int typeId, bool forGold) {
  constexpr int nobody = -1, noGold = -2, noSilver = -3;
  std::map<int, int> healed;
  for (auto [kind, num] : player.wounded)
    if (num > 0 && (typeId == 0 || typeId == kind)) healed[kind] = num;
  if (healed.empty()) return nobody;
  Price sum;
  for (auto [kind, num] : healed) sum.gold += priceOf(kind, num).gold, sum.silver += priceOf(kind, num).silver;
  if (forGold && !player.payGold(sum.gold)) return noGold;
  if (!forGold && !player.pay({{GamePowerConfig::Resource, PlayerPowerDefine::POWER_tael, sum.silver}}))
    return noSilver;
  for (auto [kind, num] : healed) {
    player.add({GamePowerConfig::Soldier, kind, num});
    player.wounded.erase(kind);
  }
  return 0;
}

// Lists of the snapshot whose records have a `type` of their own.
void store(Json& list, const Json& record) {
  for (Json& old : list)
    if (old["type"] == record["type"]) {
      old = record;
      return;
    }
  list.push_back(record);
}

}  // namespace

void addTeamRules(World& world) {
  Player& player = world.player;
  world.atLogin.push_back([&player](Json& snapshot) { snapshot["soldiers"] = woundedOf(player); });
  world.on(40002, [&player](const Json& request) {
    constexpr int forGold = 1;
    int rs = heal(player, request["typeid"], request["type"] == forGold);
    return Json{{"rs", rs}, {"soldiers", woundedOf(player)}};
  });

  world.on(70001, [&player](const Json& request) {
    store(player.part("info"), request["info"]);
    return Json{{"rs", 0}, {"info", {request["info"]}}};
  });
  world.on(70002, [&player](const Json& request) {
    store(player.part("teamInfo"), request["info"]);
    return Json{{"rs", 0}, {"info", request["info"]}};
  });
  world.on(70003, [&player](const Json& request) {
    for (Json& preset : player.part("teamInfo"))
      if (preset["type"] == request["type"]) preset["name"] = request["name"];
    return Json{{"rs", 0}};
  });
}
