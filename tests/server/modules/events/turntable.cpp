// Two wheels: the lion's pays soldiers for gold, the one of luck is turned for recharging.
#include "framework/config_data_manager.h"
#include "game/proxy/events/lion_turntable_proxy.h"
#include "game/proxy/events/luck_turntable_proxy.h"
#include "server/activities.h"
#include "server/modules/events/turns.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -2 };
constexpr int kLionTurntable = 820, kLuckyTurntable = 823, kTurnsAtOnce = 10;

struct SpinPrice {
  int times = 0, gold = 0;
  FIELDS(times, gold)
};

void addLionRules(World& world) {
  auto state = std::make_shared<LionTurntableInfo>(LionTurntableInfo{.activityId = kLionTurntable});
  auto spins = std::make_shared<int>(0);
  const FreeTries free(world, kLionTurntable);

  auto info = [free, state] {
    return Json{{"activityId", kLionTurntable},
                {"freeTime", free.used()},
                {"soldierNum", state->soldierNum},
                {"lastSoldierType", state->lastSoldierType}};
  };

  world.activities->add({.activityId = kLionTurntable,
                         .uitype = ActivityDefine::LIMIT_LIONTURNTABLE_ID,
                         .snapshotField = "leoneInfo",
                         .records = info,
                         .beginAnew = anew(state, {.activityId = kLionTurntable})});

  world.on(LionTurntableProxy::SPIN, [&world, free, state, spins, info](const Json& request) {
    constexpr int soldiers[] = {1, 3, 1, 5}, kinds[] = {1, 2, 3, 4};
    Row rules = ConfigDataManager::find(ConfigData::LionCoronaConfig, 1);

    int times = request["draftType"];
    int locked = request["lockType"];
    const bool isKind =
        locked == 0 || ConfigDataManager::find(ConfigData::LionSoldierConfig, {{"soldierType", locked}});
    if (!world.activities->isOpen(kLionTurntable) || !isKind) return Json{{"rs", ENDED}};

    const bool isPaid = (times == 1 && free.use(rules.num("freeTime"))) ||
                        payFor(world.player, times, rules.cells<SpinPrice>(locked ? "extraPrice" : "commonPrice"));
    if (!isPaid) return Json{{"rs", SHORT}};

    ++*spins;
    state->soldierNum = prizeOfTurn(soldiers, *spins);

    const int kind = prizeOfTurn(kinds, *spins, {.step = 3});
    state->lastSoldierType =
        locked ? locked : ConfigDataManager::find(ConfigData::LionSoldierConfig, kind).num("soldierType");
    world.player.won({{GamePowerConfig::Soldier, state->lastSoldierType, int64_t(state->soldierNum) * times}});
    return Json{{"rs", 0}, {"info", info()}, {"draftType", times}};
  });
}

void addLuckRules(World& world) {
  auto state =
      std::make_shared<LuckyCoronaInfo>(LuckyCoronaInfo{.id = kLuckyTurntable, .times = hasPaidBefore(world) ? 11 : 0});
  const FreeTries free(world, kLuckyTurntable);
  auto rules = [&world] {
    return ConfigDataManager::find(ConfigData::LuckyCoronaConfig, world.activities->rulesNumber(kLuckyTurntable));
  };

  auto spin = [rules, spins = std::make_shared<int>(0)] {
    int group = rules().num("rewardID");
    auto prizes = ConfigDataManager::filter(ConfigData::CurrentRewardConfig, {{"rewardgroup", group}});
    ++*spins;
    return Row(prizeOfTurn(prizes, *spins, {.step = 3}));
  };

  auto freeADay = [rules] { return rules().num("freeTimes"); };
  auto freeLeft = [free, freeADay] { return freeADay() - free.used(); };

  auto info = [state, freeLeft] {
    return Json{{"id", kLuckyTurntable},
                {"times", state->times + freeLeft()},
                {"freeTimes", freeLeft()},
                {"currentGold", state->currentGold}};
  };

  world.activities->add({.activityId = kLuckyTurntable,
                         .uitype = ActivityDefine::LIMIT_LUCKTURNTABLE_ID,
                         .snapshotField = "luckyCoronaInfos",
                         .records = info,
                         .mailedAtEnd =
                             [state, spin] {
                               std::vector<RewardItem> left;
                               for (int i = 0; i < state->times; ++i) append(left, spin().cells<RewardItem>("item"));
                               return left;
                             },
                         .beginAnew = anew(state, {.id = kLuckyTurntable})});

  world.activities->onPaid.push_back([&world, state, info, rules](const PaidOrder& order) {
    if (!world.activities->isOpen(kLuckyTurntable)) return;
    int each = rules().num("chargeAmount");
    state->currentGold += int(order.gold);
    state->times += state->currentGold / each;
    state->currentGold %= each;
    world.push(LuckTurntableProxy::SPINS_CHANGED, Json{{"luckyCoronaInfos", Json::array({info()})}});
  });

  world.on(LuckTurntableProxy::SPIN, [&world, free, state, spin, info, freeADay, freeLeft](const Json& request) {
    int times = request["type"] == kTurnsAtOnce ? kTurnsAtOnce : 1;
    if (state->times + freeLeft() < times) return Json{{"rs", SHORT}};

    std::vector<RewardItem> rewards;
    int last = 0;
    for (int i = 0; i < times; ++i) {
      const bool isFree = free.use(freeADay());
      if (!isFree) --state->times;
      Row row = spin();
      last = row.num("ID");
      append(rewards, row.cells<RewardItem>("item"));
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
