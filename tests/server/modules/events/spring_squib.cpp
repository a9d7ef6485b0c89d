// The firecrackers, with prizes at certain numbers.
#include "framework/config_data_manager.h"
#include "game/proxy/events/spring_squib_proxy.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1 };
constexpr int kActivityId = 853;

struct Today {
  std::vector<int> lit;
};

int earnedToday(const World& world) {
  int earned = 0;
  for (Row row : ConfigDataManager::table(ConfigData::FirecrackerConfig))
    if (paidToday(world) >= row.num("recharge")) ++earned;
  return earned;
}

}  // namespace

void addSpringSquibRules(World& world) {
  world.activities->add(
      {.activityId = kActivityId,
       .uitype = ActivityDefine::LIMIT_SPRING_SQUIB_ID,
       .snapshotField = "squibInfos",
       .records = [&world] { return Json{{"activityId", kActivityId}, {"pos", world.player.today.of<Today>().lit}}; },
       .takeRestOfDay =
           [&world] {
             std::vector<RewardItem> left;
             std::vector<int>& lit = world.player.today.of<Today>().lit;
             for (int pos = 1; int(lit.size()) < earnedToday(world); ++pos) {
               if (std::ranges::count(lit, pos) > 0) continue;
               lit.push_back(pos);
               append(left, SquibProxy::getRewards(int(lit.size())));
             }
             return left;
           }});

  world.on(SquibProxy::KINDLE, [&world](const Json& request) {
    std::vector<int>& lit = world.player.today.of<Today>().lit;
    if (earnedToday(world) <= int(lit.size()) || std::ranges::count(lit, request["pos"].get<int>()))
      return Json{{"rs", SHORT}};
    lit.push_back(request["pos"]);
    world.player.won(SquibProxy::getRewards(int(lit.size())));
    return Json{{"rs", 0}, {"activityId", kActivityId}};
  });
}
