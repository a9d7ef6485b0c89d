// The ordnance forging, which runs for a week from the world's begin: prizes for points, and a ranking by them.
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/events/forging_proxy.h"
#include "server/ranking.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -2 };
constexpr int activityId = 801, effect = 1, ranking = 1, shownByItself = 4;

struct Forge {
  int used = 0, forged = 0, points = 0;
};

Json rankingOf(const World& world, int points) {
  constexpr int best = 900, step = 40;
  Scores scores;
  for (const Cast::Person* person : world.cast.byPower()) scores[person->name] = best - step * int64_t(scores.size());
  std::string own = world.player.info.value("name", "");
  if (points >= ConfigDataManager::find(ConfigData::CurrentRankingConfig, ranking).num("ntegralcondition"))
    scores[own] = points;
  Json list = Json::array(), mine{{"rank", 0}, {"rankValue", points}};
  for (const Place& place : ranked(world, scores)) {
    list.push_back({{"rank", place.rank}, {"name", place.name}, {"level", place.level}, {"rankValue", place.score}});
    if (place.name == own) mine = list.back();
  }
  return {{"activityRankInfos", list}, {"myRankInfo", mine}};
}

}  // namespace

void addForgingRules(World& world) {
  constexpr int64_t week = 7 * 86400;
  auto forge = std::make_shared<Forge>();
  int64_t start = world.now(), end = start + week;
  world.atLogin.push_back([forge, start, end](Json& snapshot) {
    snapshot["limitActivitys"].push_back({{"activityId", activityId},
                                          {"uitype", ActivityDefine::LIMIT_ACTION_ORDNANCEFORGING_ID},
                                          {"name", "神兵天降"},
                                          {"info", "锻造军械，赢取珍稀碎片"},
                                          {"effectId", effect},
                                          {"rankId", ranking},
                                          {"startTime", start},
                                          {"endTime", end},
                                          {"ordnanceTime", forge->used}});
  });
  world.on(230017, [&world, forge, end](const Json& request) {
    Row rules = ConfigDataManager::find(ConfigData::OrdnanceForgingConfig, effect);
    int type = request["type"];
    if (world.now() >= end) return Json{{"rs", ENDED}};
    bool isMany = type == ForgingProxy::TEN;
    if (type == ForgingProxy::FREE ? forge->used >= rules.num("freetime")
                                   : !world.player.payGold(rules.num(isMany ? "tenprice" : "price")))
      return Json{{"rs", SHORT}};
    if (type == ForgingProxy::FREE) ++forge->used;
    auto pool = ConfigDataManager::filter(ConfigData::CurrentRewardConfig, {{"rewardgroup", rules.num("rewardgroup")}});
    Json won = Json::array();
    for (int i = 0; i < (isMany ? ForgingProxy::TEN : 1); ++i) {
      Row row = pool[size_t(forge->forged++) * 7 % pool.size()];
      RewardItem prize = row.cells<RewardItem>("item").at(0);
      world.player.add(prize);
      forge->points += row.num("ntegral");
      won.push_back(
          {{"power", prize.power}, {"typeId", prize.typeid_}, {"num", prize.num}, {"integral", row.num("ntegral")}});
    }
    world.player.deliveredAs = shownByItself;
    return Json{{"rs", 0}, {"type", type}, {"ordnanceInfo", won}, {"jifen", forge->points}};
  });
  world.on(230019, [&world, forge](const Json&) { return rankingOf(world, forge->points); });
}
