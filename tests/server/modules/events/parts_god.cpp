// The ordnance forging, which runs for a week from the world's begin: prizes for points, and a ranking by them.
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/events/parts_god_proxy.h"
#include "server/activities.h"
#include "server/modules/events/turns.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -2 };
constexpr int kActivityId = 801;

struct Forge {
  int forged = 0, points = 0;
};

}  // namespace

void addPartsGodRules(World& world) {
  auto forge = std::make_shared<Forge>();
  const FreeTries free(world, kActivityId);

  world.activities->add({.activityId = kActivityId,
                         .uitype = ActivityDefine::LIMIT_ACTION_ORDNANCEFORGING_ID,
                         .rankId = 1,
                         .points = [forge] { return forge->points; },
                         .addDetails = [free](Json& info) { info["ordnanceTime"] = free.used(); },
                         .beginAnew = anew(forge)});

  world.on(ForgingProxy::FORGE, [&world, free, forge](const Json& request) {
    Row rules = ConfigDataManager::find(ConfigData::OrdnanceForgingConfig, world.activities->rulesNumber(kActivityId));
    int type = request["type"];
    if (!world.activities->isOpen(kActivityId)) return Json{{"rs", ENDED}};

    bool isMany = type == ForgingProxy::TEN;
    const bool isPaid = type == ForgingProxy::FREE ? free.use(rules.num("freetime"))
                                                   : world.player.payGold(rules.num(isMany ? "tenprice" : "price"));
    if (!isPaid) return Json{{"rs", SHORT}};

    auto pool = ConfigDataManager::filter(ConfigData::CurrentRewardConfig, {{"rewardgroup", rules.num("rewardgroup")}});
    Json won = Json::array();
    for (int i = 0; i < (isMany ? ForgingProxy::TEN : 1); ++i) {
      Row row = prizeOfTurn(pool, forge->forged, {.step = 7});
      ++forge->forged;
      RewardItem prize = Draws::prize(row);
      world.player.won({prize});
      forge->points += row.num("ntegral");
      won.push_back(
          {{"power", prize.power}, {"typeId", prize.typeid_}, {"num", prize.num}, {"integral", row.num("ntegral")}});
    }
    return Json{{"rs", 0}, {"type", type}, {"ordnanceInfo", won}, {"jifen", forge->points}};
  });
}
