// Two wheels: the lion's pays soldiers for gold, the one of luck is turned for recharging.
#include "framework/config_data_manager.h"
#include "game/proxy/events/lion_turntable_proxy.h"
#include "game/proxy/events/luck_turntable_proxy.h"
#include "server/activities.h"
#include "server/modules/events/bundles.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -2 };
constexpr int lion = 820, luck = 823, many = 10;

struct LionToday {
  int free = 0;  // tries that were used; the wheel of luck has its own
};
struct LuckToday {
  int free = 0;
};
struct SpinPrice {
  int times = 0, gold = 0;
  FIELDS(times, gold)
};

void addLionRules(World& world) {
  auto state = std::make_shared<LionTurntableInfo>(LionTurntableInfo{.activityId = lion});
  auto spins = std::make_shared<int>(0);
  auto info = [&world, state] {
    return Json{{"activityId", lion},
                {"freeTime", world.player.today.of<LionToday>().free},
                {"soldierNum", state->soldierNum},
                {"lastSoldierType", state->lastSoldierType}};
  };
  world.activities->add({.activityId = lion,
                         .uitype = ActivityDefine::LIMIT_LIONTURNTABLE_ID,
                         .list = "leoneInfo",
                         .record = info,
                         .close = forget(state)});
  world.on(230045, [&world, state, spins, info](const Json& request) {
    constexpr int soldiers[] = {1, 3, 1, 5};
    Row rules = ConfigDataManager::find(ConfigData::LionCoronaConfig, 1);
    int times = request["draftType"], locked = request.value("lockType", 0);
    const bool isKind =
        locked == 0 || ConfigDataManager::find(ConfigData::LionSoldierConfig, {{"soldierType", locked}});
    if (!world.activities->isOpen(lion) || !isKind) return Json{{"rs", ENDED}};
    if (int& free = world.player.today.of<LionToday>().free; times == 1 && free < rules.num("freeTime"))
      ++free;
    else if (!payFor(world.player, times, rules.cells<SpinPrice>(locked ? "extraPrice" : "commonPrice")))
      return Json{{"rs", SHORT}};
    ++*spins;
    state->soldierNum = soldiers[*spins % 4];
    state->lastSoldierType =
        locked ? locked : ConfigDataManager::find(ConfigData::LionSoldierConfig, *spins * 3 % 4 + 1).num("soldierType");
    world.player.won({{GamePowerConfig::Soldier, state->lastSoldierType, int64_t(state->soldierNum) * times}});
    return Json{{"rs", 0}, {"info", info()}, {"draftType", times}};
  });
}

void addLuckRules(World& world) {
  const int atFirst = world.player.attr(PlayerPowerDefine::POWER_vipLevel) > 0 ? 11 : 0;
  auto state =
      std::make_shared<LuckyCoronaInfo>(LuckyCoronaInfo{.id = luck, .times = atFirst});  // earned before this world
  auto spin = [spins = std::make_shared<size_t>(0)] {
    int group = ConfigDataManager::find(ConfigData::LuckyCoronaConfig, 1).num("rewardID");
    auto prizes = ConfigDataManager::filter(ConfigData::CurrentRewardConfig, {{"rewardgroup", group}});
    return Row(prizes[++*spins * 3 % prizes.size()]);
  };
  auto freeLeft = [&world] {
    return ConfigDataManager::find(ConfigData::LuckyCoronaConfig, 1).num("freeTimes") -
           world.player.today.of<LuckToday>().free;
  };
  auto info = [state, freeLeft] {
    return Json{{"id", luck},
                {"times", state->times + freeLeft()},
                {"freeTimes", freeLeft()},
                {"currentGold", state->currentGold}};
  };
  world.activities->add({.activityId = luck,
                         .uitype = ActivityDefine::LIMIT_LUCKTURNTABLE_ID,
                         .list = "luckyCoronaInfos",
                         .record = info,
                         .close = [state, spin] {
                           std::vector<RewardItem> left;
                           for (; state->times > 0; --state->times) join(left, spin().cells<RewardItem>("item"));
                           *state = {.id = luck};
                           return left;
                         }});
  world.activities->onPaid.push_back([&world, state, info](const PaidOrder& order) {
    if (!world.activities->isOpen(luck)) return;
    int each = ConfigDataManager::find(ConfigData::LuckyCoronaConfig, 1).num("chargeAmount");
    state->currentGold += int(order.gold);
    state->times += state->currentGold / each;
    state->currentGold %= each;
    world.push(230058, Json{{"luckyCoronaInfos", Json::array({info()})}});
  });
  world.on(230057, [&world, state, spin, info, freeLeft](const Json& request) {
    int times = request["type"] == many ? many : 1;
    if (!world.activities->isOpen(luck)) return Json{{"rs", ENDED}};
    int free = std::min(times, freeLeft());
    if (state->times + free < times) return Json{{"rs", SHORT}};
    state->times -= times - free;
    world.player.today.of<LuckToday>().free += free;
    std::vector<RewardItem> rewards;
    int last = 0;
    for (int i = 0; i < times; ++i) {
      Row row = spin();
      last = row.num("ID");
      join(rewards, row.cells<RewardItem>("item"));
    }
    world.player.won(rewards);
    return Json{{"rs", 0}, {"luckyCoronaInfo", info()}, {"rewards", rewards}, {"rewardId", last}};
  });
}

}  // namespace

void addTurntableRules(World& world) {
  addLionRules(world);
  addLuckRules(world);
}
