// The golden eggs: hammers come from gold that the player spends.
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/events/smash_egg_proxy.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -2 };
constexpr int EGGS = 850;

}  // namespace

void addSmashEggRules(World& world) {
  struct Eggs {
    int broken = 0;
    int64_t spentFor = 0;  // gold that hammers were used for
  };
  constexpr int given = 3, prizes = 4002;
  auto eggs = std::make_shared<Eggs>();
  auto draws = std::make_shared<Draws>(world);
  auto rules = [] { return ConfigDataManager::find(ConfigData::SmashEggConfig, 1); };
  auto hammers = [&world, eggs, rules] {
    int64_t spent = world.player.attr(PlayerPowerDefine::POWER_all_spend_coin);
    return given + int(spent / rules().num("expendMoney")) - eggs->broken;
  };
  world.activities->add({.activityId = EGGS,
                         .uitype = ActivityDefine::LIMIT_SMASHEGG_ID,
                         .name = "砸金蛋",
                         .info = "花费元宝得金锤，一锤砸出一份惊喜",
                         .bgIcon = 11,
                         .list = "smashEggInfos",
                         .record = [eggs, hammers] {
                           return Json{{"spendTimes", eggs->broken}, {"remainTimes", hammers()}};
                         }});
  world.on(230030, [&world, eggs, draws, hammers, rules](const Json& request) {
    int times = request["times"];
    if (!world.activities->isOpen(EGGS)) return Json{{"rs", ENDED}};
    if (times < 1 || times > hammers() || eggs->broken + times > rules().num("numberMax")) return Json{{"rs", SHORT}};
    eggs->broken += times;
    Json won = Json::array();
    for (int i = 0; i < times; ++i) won.push_back(asJson(Draws::prize(draws->next(prizes))));
    return Json{{"rs", 0}, {"rewardList", won}};
  });
  world.onNewDay.push_back([eggs] { *eggs = {-given}; });
}
