// The favour of an adviser.
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/events/consort_proxy.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -2, NOT_NOW = -3 };
constexpr int kActivityId = 841;

}  // namespace

void addConsortRules(World& world) {
  auto info = std::make_shared<ConsortInfoData>(ConsortInfoData{kActivityId});
  const FreeTries free(world, kActivityId);
  auto record = [free, info] {
    return Json{
        {"activityId", kActivityId}, {"freeTime", free.used()}, {"intimacy", info->intimacy}, {"score", info->score}};
  };

  world.activities->add({.activityId = kActivityId,
                         .uitype = ActivityDefine::LIMIT_CONSORT_ID,
                         .rankId = 16,
                         .points = [info] { return info->score; },
                         .snapshotField = "courteousActivityInfos",
                         .records = record,
                         .beginAnew = anew(info, {kActivityId})});

  world.on(ConsortProxy::COURT, [&world, free, info, record](const Json& request) {
    Row rules = ConfigDataManager::find(ConfigData::CourteousConfig,
                                        {{"effectID", world.activities->rulesNumber(kActivityId)}});

    constexpr int timesAtOnce = 5;
    const int times = request["time"];
    const bool isSingle = times == 1;
    if (!world.activities->isOpen(kActivityId)) return Json{{"rs", ENDED}};
    if (!isSingle && times != timesAtOnce) return Json{{"rs", NOT_NOW}};

    const bool isPaid = (isSingle && free.use(rules.num("freeTime"))) ||
                        world.player.payGold(rules.num(isSingle ? "onePrice" : "fivePrice"));
    if (!isPaid) return Json{{"rs", SHORT}};

    info->intimacy += rules.num(isSingle ? "onePromote" : "fivePromote") * times;
    bool isWon = info->intimacy >= rules.num("intimateLimit");
    if (isWon) info->intimacy -= rules.num("intimateLimit");

    // Mostly a common adviser comes, now and then the featured one, who comes for sure when he is won over.
    constexpr int common[] = {401, 405, 409, 413}, rare = 12;
    Json came = Json::array();
    for (int i = 0; i < times; ++i) {
      const int visit = int(info->score);
      ++info->score;
      bool isFeatured = visit % rare == rare - 1 || (isWon && i == times - 1);
      int adviser = isFeatured ? rules.cells<int>("assignID").at(0) : common[visit % 4];
      world.player.won({{GamePowerConfig::Counsellor, adviser, 1}});
      came.push_back(adviser);
    }
    return Json{{"rs", 0}, {"courteousActivityInfo", Json::array({record()})}, {"getids", came}};
  });
}
