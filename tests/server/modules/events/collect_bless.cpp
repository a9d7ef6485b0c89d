// Blessings for materials.
#include "framework/config_data_manager.h"
#include "game/proxy/events/collect_bless_proxy.h"
#include "server/activities.h"
#include "server/modules/player/bag.h"

namespace {

enum Refusal { SHORT = -1 };
constexpr int kActivityId = 843;

}  // namespace

void addCollectBlessRules(World& world) {
  world.activities->add({.activityId = kActivityId, .uitype = ActivityDefine::LIMIT_COLLECTBLESS_ID});
  world.on(BlessProxy::COLLECT, [&world](const Json& request) {
    Row row = ConfigDataManager::find(ConfigData::CollectBlessConfig, request["blessId"].get<int>());
    if (!row || !world.player.pay(row.cells<RewardItem>("collectID"))) return Json{{"rs", SHORT}};
    openBoxes(world, row.num("rewardID"));
    return Json{{"rs", 0}};
  });
}
