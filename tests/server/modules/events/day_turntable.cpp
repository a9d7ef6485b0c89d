// The daily turntable: a free spin a day, and more for the gold that the player spends on anything that day.
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/events/day_turntable_proxy.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1 };
constexpr int kActivityId = 851;

struct Today {
  int spins = 0;
};

}  // namespace

void addDayTurntableRules(World& world) {
  auto table = std::make_shared<TurnTableInfo>(TurnTableInfo{kActivityId});
  auto draws = std::make_shared<Draws>(world);
  auto rules = [&world] {
    return ConfigDataManager::find(ConfigData::CoronaConfig, world.activities->rulesNumber(kActivityId));
  };

  auto paid = [&world, rules] {
    const int64_t spentToday = world.player.attr(PlayerPowerDefine::POWER_all_spend_coin);
    return int(spentToday / rules().num("limit"));
  };
  auto left = [&world, rules, paid] {
    bool isNoble = world.player.attr(PlayerPowerDefine::POWER_vipLevel) > 0;
    return paid() + 1 + (isNoble ? rules().num("condition") : 0) - world.player.today.of<Today>().spins;
  };

  world.activities->add(
      {.activityId = kActivityId,
       .uitype = ActivityDefine::LIMIT_ACTION_ERERYDAY_ZHUANPAN_ID,
       .rankId = 7,
       .points = [table] { return table->jifen; },
       .snapshotField = "turntableInfos",
       .records =
           [&world, table] {
             return Json{{"id", table->id}, {"times", world.player.today.of<Today>().spins}, {"jifen", table->jifen}};
           },
       .takeRestOfDay =
           [&world, draws, rules, paid, left] {
             auto won = draws->forTurns(rules().num("rewardID"), std::min(paid(), left()));
             world.player.today.of<Today>().spins += int(won.size());
             return won;
           },
       .beginAnew = anew(table, {kActivityId})});

  world.on(TurnTableProxy::SPIN, [&world, table, draws, rules, left](const Json& request) {
    if (left() < request["times"]) return Json{{"rs", SHORT}};

    Json won = Json::array();
    for (int i = 0; i < request["times"]; ++i) {
      Row row = draws->win(rules().num("rewardID"));
      won.push_back(row.num("ID"));
      table->jifen += row.num("ntegral");
      ++world.player.today.of<Today>().spins;
    }
    return Json{{"rs", 0}, {"rewards", won}, {"jifen", table->jifen}};
  });
}
