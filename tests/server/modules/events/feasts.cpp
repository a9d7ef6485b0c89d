// The limited activities in which something is brought together: guests at a table, an adviser's favour, a seal, a
// blessing.
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/events/bless_proxy.h"
#include "game/proxy/events/broad_seal_proxy.h"
#include "game/proxy/events/consort_proxy.h"
#include "game/proxy/events/cooking_proxy.h"
#include "game/reward_manager.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -2, NOT_NOW = -3 };
constexpr int effect = 1, shownByItself = 4;
enum Id { COOKING = 840, COURTING, SEAL, BLESSING };

Json asJson(const RewardItem& reward) {
  return {{"power", reward.power}, {"typeid", reward.typeid_}, {"num", reward.num}};
}

void addCooking(World& world) {
  auto cook = std::make_shared<CookInfo>(CookInfo{COOKING});
  auto seats = [cook] {
    Json all = Json::array();
    for (const CookSeatInfo& seat : cook->info)
      all.push_back({{"pos", seat.pos}, {"typeId", seat.typeId}, {"fidelity", seat.fidelity}});
    return all;
  };
  auto rules = [] { return ConfigDataManager::find(ConfigData::CookingWineConfig, effect); };
  world.activities->add(
      {.activityId = COOKING,
       .uitype = ActivityDefine::LIMIT_COOKINGWINE_ID,
       .name = "煮酒封侯",
       .info = "邀两位武将共饮，情谊越深，礼物越厚",
       .bgIcon = 17,
       .rankId = 5,
       .points = [cook] { return cook->integral; },
       .list = "cookInfos",
       .record =
           [cook, seats] {
             return Json{
                 {"activityId", COOKING}, {"free", cook->free}, {"info", seats()}, {"integral", cook->integral}};
           }});
  world.on(230033, [&world, cook, rules](const Json& request) {
    int pos = request["pos"], hero = request["typeId"];
    bool isTaken = cook->seat(pos).typeId != 0;
    if (!world.activities->isOpen(COOKING)) return Json{{"rs", ENDED}};
    if (isTaken && !world.player.payGold(rules().num("changePrice"))) return Json{{"rs", SHORT}};
    std::erase_if(cook->info, [pos](const CookSeatInfo& seat) { return seat.pos == pos; });
    cook->info.push_back({pos, hero});
    return Json{{"rs", 0}, {"activityId", COOKING}, {"pos", pos}, {"typeId", hero}};
  });
  world.on(230034, [&world, cook, seats, rules](const Json& request) {
    struct Price {
      int times = 0, gold = 0;
      FIELDS(times, gold)
    };
    constexpr RewardItem gifts[] = {{401, 4045, 1}, {407, 201, 20000}, {401, 4014, 1}, {401, 3134, 2}, {401, 2048, 1}};
    int times = request["times"];
    if (!world.activities->isOpen(COOKING)) return Json{{"rs", ENDED}};
    if (cook->info.size() < 2) return Json{{"rs", NOT_NOW}};
    bool isNoble = world.player.attr(PlayerPowerDefine::POWER_vipLevel) > 0;
    const auto& prices = rules().cells<Price>("onePrice");
    if (times == 0 ? cook->free >= rules().num(isNoble ? "vFreeTimes" : "freeTimes")
                   : !world.player.payGold(prices[times == CookingProxy::FIVE].gold))
      return Json{{"rs", SHORT}};
    cook->free += times == 0;
    Json won = Json::array();
    for (int i = 0; i < std::max(1, times); ++i) {
      CookSeatInfo& seat = cook->info[size_t(cook->integral / 10) % cook->info.size()];
      seat.fidelity = std::min(seat.fidelity + 1, rules().num("fullFidelity"));
      const RewardItem& gift = gifts[size_t(cook->integral / 10) % std::size(gifts)];
      world.player.add(gift);
      won.push_back(asJson(gift));
      cook->integral += 10;
    }
    world.player.deliveredAs = shownByItself;
    return Json{
        {"rs", 0}, {"activityId", COOKING}, {"info", seats()}, {"integral", cook->integral}, {"rewardList", won}};
  });
  world.onNewDay.push_back([cook] { cook->free = 0; });
}

void addCourting(World& world) {
  auto info = std::make_shared<ConsortInfoData>(ConsortInfoData{COURTING});
  auto record = [info] {
    return Json{
        {"activityId", COURTING}, {"freeTime", info->freeTime}, {"intimacy", info->intimacy}, {"score", info->score}};
  };
  world.activities->add({.activityId = COURTING,
                         .uitype = ActivityDefine::LIMIT_CONSORT_ID,
                         .name = "礼贤下士",
                         .info = "诚心拜访，延揽天下军师",
                         .bgIcon = 18,
                         .rankId = 6,
                         .points = [info] { return info->score; },
                         .list = "courteousActivityInfos",
                         .record = record});
  world.on(230041, [&world, info, record](const Json& request) {
    Row rules = ConfigDataManager::find(ConfigData::CourteousConfig, {{"effectID", effect}});
    int times = request["time"];
    bool isFree = times == 1 && info->freeTime < rules.num("freeTime");
    if (!world.activities->isOpen(COURTING)) return Json{{"rs", ENDED}};
    if (!isFree && !world.player.payGold(rules.num(times == 1 ? "onePrice" : "fivePrice"))) return Json{{"rs", SHORT}};
    info->freeTime += isFree;
    // The common ones, and now and then the featured one.
    constexpr int common[] = {401, 405, 409, 413}, rare = 12;
    Json came = Json::array();
    for (int i = 0; i < times; ++i) {
      int visit = int(info->score++);
      int adviser = visit % rare == rare - 1 ? rules.cells<int>("assignID").at(0) : common[visit % 4];
      world.player.add({GamePowerConfig::Counsellor, adviser, 1});
      came.push_back(adviser);
    }
    info->intimacy += rules.num(times == 1 ? "onePromote" : "fivePromote") * times;
    world.player.deliveredAs = shownByItself;
    return Json{{"rs", 0}, {"courteousActivityInfo", {record()}}, {"getids", came}};
  });
  world.onNewDay.push_back([info] { info->freeTime = 0; });
}

void addSeal(World& world) {
  auto info = std::make_shared<BroadSealInfo>(BroadSealInfo{SEAL});
  for (int pos = 1; pos <= BroadSealProxy::POSTS; ++pos) info->broadPostInfos.push_back({pos, pos % 4 + 2});
  auto rules = [] { return ConfigDataManager::find(ConfigData::BroadSealConfig, {{"effectID", effect}}); };
  auto posts = [info] {
    Json all = Json::array();
    for (const auto& post : info->broadPostInfos) all.push_back({{"pos", post.pos}, {"num", post.num}});
    return all;
  };
  world.activities->add({.activityId = SEAL,
                         .uitype = ActivityDefine::LIMIT_BROADSEAL_ID,
                         .name = "传国玉玺",
                         .info = "集齐玉玺残片，召来精锐之师",
                         .bgIcon = 19,
                         .list = "broadSealInfs",
                         .record = [info, posts] {
                           return Json{{"activityId", SEAL}, {"freeTime", info->freeTime}, {"broadPostInfos", posts()}};
                         }});
  world.on(230042, [&world, info, posts, rules](const Json& request) {
    struct Price {
      int times = 0, gold = 0;
      FIELDS(times, gold)
    };
    int times = request["time"];
    if (!world.activities->isOpen(SEAL)) return Json{{"rs", ENDED}};
    const auto& prices = rules().cells<Price>("lotteryPrice");
    if (times == 0 ? info->freeTime >= rules().num("freeTime") : !world.player.payGold(prices[times > 1].gold))
      return Json{{"rs", SHORT}};
    info->freeTime += times == 0;
    static int drawn = 0;
    for (int i = 0; i < std::max(1, times); ++i) ++info->broadPostInfos[size_t(++drawn) * 4 % 9].num;
    return Json{{"rs", 0}, {"activityId", SEAL}, {"time", times}, {"posInfos", posts()}};
  });
  world.on(230043, [&world, info, rules](const Json& request) {
    int pos = std::clamp(request["pos"].get<int>(), 1, BroadSealProxy::POSTS);
    if (!world.activities->isOpen(SEAL)) return Json{{"rs", ENDED}};
    if (!world.player.payGold(rules().num("buyPrice"))) return Json{{"rs", SHORT}};
    info->broadPostInfos[size_t(pos) - 1].num += rules().num("buyTime");
    return Json{{"rs", 0}, {"activityId", SEAL}, {"pos", pos}};
  });
  world.on(230044, [&world, info, rules](const Json&) {
    int cost = rules().num("costTime");
    if (!world.activities->isOpen(SEAL)) return Json{{"rs", ENDED}};
    if (std::ranges::any_of(info->broadPostInfos, [cost](const auto& post) { return post.num < cost; }))
      return Json{{"rs", SHORT}};
    for (auto& post : info->broadPostInfos) post.num -= cost;
    RewardItem soldiers = rules().cell<RewardItem>("reward");
    world.player.add(soldiers);
    world.player.deliveredAs = shownByItself;
    return Json{{"rs", 0}, {"activityId", SEAL}, {"rewardList", {asJson(soldiers)}}};
  });
  world.onNewDay.push_back([info] { info->freeTime = 0; });
}

void addBlessings(World& world) {
  world.activities->add({.activityId = BLESSING,
                         .uitype = ActivityDefine::LIMIT_COLLECTBLESS_ID,
                         .name = "集福迎祥",
                         .info = "收集福字材料，兑换吉祥好礼",
                         .bgIcon = 20});
  world.on(230031, [&world](const Json& request) {
    Row row = ConfigDataManager::find(ConfigData::CollectBlessConfig, request["blessId"].get<int>());
    if (!world.activities->isOpen(BLESSING)) return Json{{"rs", ENDED}};
    if (!row || !world.player.pay(row.cells<RewardItem>("collectID"))) return Json{{"rs", SHORT}};
    constexpr RewardItem gifts[] = {{401, 3134, 5}, {401, 4045, 3}, {407, 206, 188}, {401, 4014, 5}};
    world.player.add(gifts[size_t(row.num("ID") - 1) % std::size(gifts)]);
    return Json{{"rs", 0}};
  });
}

}  // namespace

void addFeastRules(World& world) {
  addCooking(world);
  addCourting(world);
  addSeal(world);
  addBlessings(world);
}
