// The martial teaching: each lesson brings something of what the teacher shows.
#include "framework/config_data_manager.h"
#include "game/proxy/events/martial_teach_proxy.h"
#include "server/activities.h"
#include "server/modules/events/turns.h"

void addMartialTeachRules(World& world) {
  enum Refusal { SHORT = -1, ENDED = -2 };
  static constexpr int activityId = 814;
  struct LessonPrice {
    int times = 0, power = 0, typeId = 0, gold = 0;
    FIELDS(times, power, typeId, gold)
  };
  auto info = std::make_shared<MartialInfo>();
  const FreeTries free(world, activityId);

  world.activities->add({.activityId = activityId,
                         .uitype = ActivityDefine::LIMIT_MARTIALTEACH_ID,
                         .rankId = 15,
                         .points = [info] { return info->learnTimes; },
                         .snapshotField = "martialInfos",
                         .records =
                             [free, info] {
                               return Json{
                                   {"activityId", activityId}, {"free", free.used()}, {"learnTimes", info->learnTimes}};
                             },
                         .beginAnew = anew(info)});

  world.on(MartialTeachProxy::LEARN, [&world, free, info](const Json& request) {
    Row teacher = ConfigDataManager::find(ConfigData::MartialTeachConfig, int(request["type"]));
    int times = request["times"];
    if (!world.activities->isOpen(activityId) || !teacher) return Json{{"rs", ENDED}};

    constexpr int freeADay = 1;
    const bool isPaid =
        times == 0 ? free.use(freeADay) : payFor(world.player, times, teacher.cells<LessonPrice>("expend"));
    if (!isPaid) return Json{{"rs", SHORT}};

    const auto& prizes = teacher.cells<RewardItem>("rewardID");
    std::map<size_t, int64_t> won;  // how often each prize
    for (int i = 0; i < std::max(1, times); ++i) {
      ++info->learnTimes;
      ++won[size_t(info->learnTimes) % prizes.size()];
    }

    Json list = Json::array();
    for (auto [which, num] : won) {
      RewardItem prize = prizes[which];
      prize.num *= num;
      world.player.won({prize});
      list.push_back(prize);
    }
    return Json{{"rs", 0}, {"activityId", activityId}, {"learnTimes", info->learnTimes}, {"rewardList", list}};
  });
}
