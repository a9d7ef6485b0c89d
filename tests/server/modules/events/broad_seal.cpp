// The seal that is put together of pieces.
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/events/broad_seal_proxy.h"
#include "server/activities.h"
#include "server/modules/events/turns.h"

namespace {

using enum BroadSealProxy::Command;
enum Refusal { SHORT = -1, ENDED = -2 };
constexpr int kEffect = 1;
constexpr int kActivityId = 842;

}  // namespace

void addBroadSealRules(World& world) {
  auto info = std::make_shared<BroadSealInfo>(BroadSealInfo{kActivityId});
  for (int pos = 1; pos <= BroadSealProxy::PIECES; ++pos) info->broadPostInfos.push_back({pos, 0});
  const BroadSealInfo fresh = *info;
  if (hasPaidBefore(world))
    for (auto& post : info->broadPostInfos) post.num = post.pos % 4 + 2;  // such a player has drawn some

  const FreeTries free(world, kActivityId);
  auto rules = [] { return ConfigDataManager::find(ConfigData::BroadSealConfig, {{"effectID", kEffect}}); };
  auto least = [info] { return std::ranges::min(info->broadPostInfos, {}, &BroadSealInfo::Post::num).num; };
  auto posts = [info] {
    Json all = Json::array();
    for (const auto& post : info->broadPostInfos) all.push_back({{"pos", post.pos}, {"num", post.num}});
    return all;
  };

  world.activities->add({.activityId = kActivityId,
                         .uitype = ActivityDefine::LIMIT_BROADSEAL_ID,
                         .snapshotField = "broadSealInfs",
                         .records =
                             [free, posts] {
                               return Json{
                                   {"activityId", kActivityId}, {"freeTime", free.used()}, {"broadPostInfos", posts()}};
                             },
                         .mailedAtEnd =
                             [least, rules] {
                               RewardItem soldiers = rules().cell<RewardItem>("reward");
                               soldiers.num *= least() / rules().num("costTime");
                               return soldiers.num > 0 ? std::vector{soldiers} : std::vector<RewardItem>();
                             },
                         .beginAnew = anew(info, fresh)});

  world.on(DRAW, [&world, free, info, posts, rules, drawn = 0](const Json& request) mutable {
    struct Price {
      int times = 0, gold = 0;
      FIELDS(times, gold)
    };

    int times = request["time"];
    if (!world.activities->isOpen(kActivityId)) return Json{{"rs", ENDED}};
    const bool isPaid = times == 0 ? free.use(rules().num("freeTime"))
                                   : payFor(world.player, times, rules().cells<Price>("lotteryPrice"));
    if (!isPaid) return Json{{"rs", SHORT}};

    for (int i = 0; i < std::max(1, times); ++i) {
      ++drawn;
      BroadSealInfo::Post& piece = prizeOfTurn(info->broadPostInfos, drawn, {.step = 4});
      ++piece.num;
    }
    return Json{{"rs", 0}, {"activityId", kActivityId}, {"time", times}, {"posInfos", posts()}};
  });

  world.on(BUY_PIECES, [&world, info, rules](const Json& request) {
    int pos = std::clamp(request["pos"].get<int>(), 1, BroadSealProxy::PIECES);
    if (!world.activities->isOpen(kActivityId)) return Json{{"rs", ENDED}};
    if (!world.player.payGold(rules().num("buyPrice"))) return Json{{"rs", SHORT}};

    info->broadPostInfos[size_t(pos) - 1].num += rules().num("buyTime");
    return Json{{"rs", 0}, {"activityId", kActivityId}, {"pos", pos}};
  });

  world.on(COMPOSE, [&world, info, least, rules](const Json&) {
    int cost = rules().num("costTime");
    if (least() < cost) return Json{{"rs", SHORT}};

    for (auto& post : info->broadPostInfos) post.num -= cost;
    RewardItem soldiers = rules().cell<RewardItem>("reward");
    world.player.won({soldiers});
    return Json{{"rs", 0}, {"activityId", kActivityId}, {"rewardList", {soldiers}}};
  });
}
