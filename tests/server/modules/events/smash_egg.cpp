// The golden eggs: hammers come from gold that the player spends.
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/events/smash_egg_proxy.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1 };
constexpr int kActivityId = 850;

struct Today {
  int broken = 0, given = 0;  // eggs that were broken, and hammers that were given
};

}  // namespace

void addSmashEggRules(World& world) {
  static constexpr int hammersAtFirst = 3, prizeGroup = 4002;
  Player& player = world.player;
  player.today.of<Today>().given = hammersAtFirst;

  auto draws = std::make_shared<Draws>(world);
  auto rules = [] { return ConfigDataManager::find(ConfigData::SmashEggConfig, 1); };

  auto hammers = [&player, rules] {
    const Today& today = player.today.of<Today>();
    int64_t spentToday = player.attr(PlayerPowerDefine::POWER_all_spend_coin);
    return today.given + int(spentToday / rules().num("expendMoney")) - today.broken;
  };
  // Hammers for which the player has spent gold and that he can still use today. Those that were given are used first.
  auto paidLeft = [&player, rules, hammers] {
    const Today& today = player.today.of<Today>();
    const int usable = std::min(hammers(), rules().num("numberMax") - today.broken);
    const int givenLeft = std::max(0, today.given - today.broken);
    return usable - givenLeft;
  };

  world.activities->add({.activityId = kActivityId,
                         .uitype = ActivityDefine::LIMIT_SMASHEGG_ID,
                         .snapshotField = "smashEggInfos",
                         .records =
                             [&player, hammers] {
                               return Json{{"spendTimes", player.today.of<Today>().broken}, {"remainTimes", hammers()}};
                             },
                         .takeRestOfDay =
                             [&player, draws, paidLeft] {
                               auto left = draws->forTurns(prizeGroup, paidLeft());
                               player.today.of<Today>().broken += int(left.size());
                               return left;
                             }});

  world.on(SmashEggProxy::SMASH, [&player, draws, hammers, rules](const Json& request) {
    int times = request["times"];
    int& broken = player.today.of<Today>().broken;
    if (times < 1 || times > hammers() || broken + times > rules().num("numberMax")) return Json{{"rs", SHORT}};

    broken += times;
    Json won = Json::array();
    for (int i = 0; i < times; ++i) won.push_back(Draws::prize(draws->win(prizeGroup)));
    return Json{{"rs", 0}, {"rewardList", won}};
  });
}
