// What happens when the player has paid. There is no payment here: a gift code stands for it, "pay30" for 30 yuan and
// "pay18:100001" for what else can be paid for.
#include "framework/config_data_manager.h"
#include "game/charge_goods.h"
#include "game/game_config.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/start/system_proxy.h"
#include "server/activities.h"

namespace {

using Power = PlayerPowerDefine;

int64_t experienceOf(int vipLevel) {
  // POWER_vipExp, and how much of it the level takes. Nothing for a level that doesn't exist.
  const auto& value = ConfigDataManager::find(ConfigData::VipDataConfig, {{"level", vipLevel}}).cells<int>("value");
  return value.size() > 1 ? value[1] : INT64_MAX;
}

// The first time that an amount is paid it brings double the gold. An account that begins with VIP experience has paid
// the smaller amounts before.
constexpr PlayerPart DOUBLED{"chargeDoubleList"};

Json& doubles(World& world) {
  Json& list = world.player.part(DOUBLED);
  if (list.is_array()) return list;
  list = Json::array();
  for (Row tier : ConfigDataManager::table(ConfigData::ChargeConfig)) {
    const int yuan = tier.num("limit");
    if (yuan * ChargeGoods::goldPerYuan > world.player.attr(Power::POWER_vipExp)) list.push_back(yuan);
  }
  return list;
}

void sellGold(World& world, int yuan, int64_t gold) {
  Player& player = world.player;
  Json& list = doubles(world);
  Json left = Json::array();
  for (const Json& amount : list)
    if (amount != yuan) left.push_back(amount);

  bool isDouble = left.size() < list.size();
  int64_t bonus = ConfigDataManager::find(ConfigData::ChargeConfig, {{"limit", yuan}}).num("restore");
  player.add(Power::POWER_gold, gold + (isDouble ? gold : bonus));
  world.push(SystemProxy::RECHARGE_BOOKED, {{"amount", yuan}});

  if (!isDouble) return;
  list = left;
  world.push(RoleProxy::DOUBLE_RECHARGES_CHANGED, {{"rs", 0}, {"chargeDoubleList", left}});
}

// `type` is what was paid for: gold, or one of the things that are sold for money.
void pay(World& world, int yuan, int type) {
  constexpr int nobleGift = 2055;  // comes with each new VIP level
  Player& player = world.player;
  int64_t gold = int64_t{yuan} * ChargeGoods::goldPerYuan;
  if (type == GameConfig::chargeTypeNormal) sellGold(world, yuan, gold);

  player.add(Power::POWER_vipExp, gold);
  while (player.attr(Power::POWER_vipExp) >= experienceOf(int(player.attr(Power::POWER_vipLevel)) + 1)) {
    player.add(Power::POWER_vipLevel, 1);
    player.add({GamePowerConfig::Item, nobleGift, 1});
  }

  player.add(Power::POWER_today_charge, gold);
  world.activities->recharged(gold);
  for (const auto& rule : world.activities->onPaid) rule({yuan, type, gold});
}

}  // namespace

void addRechargeRules(World& world) {
  world.atLogin[DOUBLED] = [&world] { return doubles(world); };
  world.on(ActivityProxy::REDEEM_CODE, [&world](const Json& request) {
    constexpr int unknown = -1;
    const std::string code = request["cdkey"];
    int yuan = 0, type = 0, end = 0;
    std::sscanf(code.c_str(), "pay%d%n:%d%n", &yuan, &end, &type, &end);
    if (yuan <= 0 || size_t(end) != code.size()) return Json{{"rs", unknown}};
    pay(world, yuan, type);
    return Json{{"rs", 0}};
  });
}
