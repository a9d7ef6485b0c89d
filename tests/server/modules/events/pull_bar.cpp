// The army's lever: the first pull of a day is free.
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/events/pull_bar_proxy.h"
#include "server/activities.h"
#include "server/modules/events/turns.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -2 };
constexpr int kActivityId = 854;

}  // namespace

void addPullBarRules(World& world) {
  static constexpr int group = 101, price = 68, tenPrice = 598;
  auto drawn = std::make_shared<int>(0);
  const FreeTries free(world, kActivityId);

  world.activities->add({.activityId = kActivityId, .uitype = ActivityDefine::LIMIT_ACTION_LABA_ID});

  world.on(LabaProxy::DRAW, [&world, free, drawn](const Json& request) {
    constexpr int freeADay = 1;
    int type = request["type"];
    Json info{{"id", 1},      {"activityId", kActivityId}, {"price", price}, {"tenPrice", tenPrice},
              {"type", type}, {"rewardgroup", group}};

    if (type != LabaInfo::INFORMATION) {
      if (!world.activities->isOpen(kActivityId)) return Json{{"rs", ENDED}};
      const bool isPaid =
          type == LabaInfo::FREE ? free.use(freeADay) : world.player.payGold(type == LabaInfo::TEN ? tenPrice : price);
      if (!isPaid) return Json{{"rs", SHORT}};

      auto pool = ConfigDataManager::filter(ConfigData::LaBaRewardConfig, {{"rewardgroup", group}});
      ++*drawn;
      LabaInfo result{.type = type, .rewardgroupId = prizeOfTurn(pool, *drawn, {.step = 7}).num("ID")};
      world.player.won(LabaProxy::getPrizes(result));
      info["rewardgroupId"] = result.rewardgroupId;
    }

    info["free"] = int(free.used() < freeADay);
    return Json{{"rs", 0}, {"labaInfo", info}};
  });
}
