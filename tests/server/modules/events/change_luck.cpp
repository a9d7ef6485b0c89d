// The wheel of fortune.
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/events/change_luck_proxy.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1 };
constexpr int kActivityId = 852;

}  // namespace

void addChangeLuckRules(World& world) {
  const bool hasPaid = hasPaidBefore(world);  // and so has earned turns
  auto fortune = std::make_shared<FortuneInfo>(
      FortuneInfo{.id = kActivityId, .times1 = hasPaid ? 3 : 0, .times2 = hasPaid ? 2 : 0});
  auto draws = std::make_shared<Draws>(world);

  auto record = [fortune] {
    return Json{{"id", fortune->id},
                {"times1", fortune->times1},
                {"times2", fortune->times2},
                {"freeTimes1", fortune->freeTimes1},
                {"freeTimes2", fortune->freeTimes2}};
  };
  auto rulesNow = [&world] {
    return ConfigDataManager::find(ConfigData::FortuneConfig,
                                   {{"effectID", world.activities->rulesNumber(kActivityId)}});
  };

  world.activities->add({.activityId = kActivityId,
                         .uitype = ActivityDefine::LIMIT_CHANGELUCK_ID,
                         .snapshotField = "fortuneInfos",
                         .records = record,
                         .mailedAtEnd =
                             [fortune, draws, rulesNow] {
                               Row rules = rulesNow();
                               auto left = draws->forTurns(rules.num("rewardID1"), fortune->times1);
                               append(left, draws->forTurns(rules.num("rewardID2"), fortune->times2));
                               return left;
                             },
                         .beginAnew = anew(fortune, {.id = kActivityId})});

  // A wheel says which amount has to be paid for one of its turns.
  world.activities->onPaid.push_back([&world, fortune, record, rulesNow](const PaidOrder& order) {
    Row rules = rulesNow();
    auto earns = [&](const char* amount) {
      const int yuan = ConfigDataManager::find(ConfigData::ChargeConfig, rules.num(amount)).num("limit");
      return order.type == PaidOrder::GOLD && order.yuan == yuan;
    };
    if (!world.activities->isOpen(kActivityId)) return;
    if (earns("chargeAmount1")) ++fortune->times1;
    if (earns("chargeAmount2")) ++fortune->times2;
    world.pushState(ChangeLuckProxy::DRAWS_CHANGED, {{"fortuneInfos", Json::array({record()})}});
  });

  world.on(ChangeLuckProxy::DRAW, [fortune, draws, record, rulesNow](const Json& request) {
    int wheel = request["type"];
    if (fortune->times(wheel) == 0) return Json{{"rs", SHORT}};

    int& free = wheel == 1 ? fortune->freeTimes1 : fortune->freeTimes2;
    int& earned = wheel == 1 ? fortune->times1 : fortune->times2;
    int& used = free > 0 ? free : earned;
    --used;

    Row rules = rulesNow();
    Row row = draws->win(rules.num(wheel == 1 ? "rewardID1" : "rewardID2"));
    return Json{{"rs", 0}, {"fortuneInfo", record()}, {"rewardId", row.num("ID")}};
  });
}
