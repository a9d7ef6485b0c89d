// The lotteries among the limited activities: each draws from a group of a design table, one row after another, so that
// everything comes up in time.
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/events/change_luck_proxy.h"
#include "game/proxy/events/laba_proxy.h"
#include "game/proxy/events/smash_egg_proxy.h"
#include "game/proxy/events/squib_proxy.h"
#include "game/proxy/events/turntable_proxy.h"
#include "server/activities.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -2 };
constexpr int shownByItself = 4;
enum Id { EGGS = 850, TURNTABLE, FORTUNE, FIRECRACKERS, LEVER };

Json asJson(const RewardItem& reward) {
  return {{"power", reward.power}, {"typeid", reward.typeid_}, {"num", reward.num}};
}

// Draws a row of CurrentRewardConfig, and the player has it.
class Draws {
 public:
  explicit Draws(World& world) : world_(world) {}
  Row next(int group) {
    auto pool = ConfigDataManager::filter(ConfigData::CurrentRewardConfig, {{"rewardgroup", group}});
    Row row = pool[size_t(++drawn_) * 5 % pool.size()];
    world_.player.add(prize(row));
    world_.player.deliveredAs = shownByItself;
    return row;
  }
  static RewardItem prize(const Row& row) { return row.cells<RewardItem>("item").at(0); }

 private:
  World& world_;
  int drawn_ = 0;
};

void addEggs(World& world) {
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

void addTurntable(World& world) {
  auto table = std::make_shared<TurnTableInfo>(TurnTableInfo{TURNTABLE});
  auto draws = std::make_shared<Draws>(world);
  constexpr int effect = 1;
  world.activities->add({.activityId = TURNTABLE,
                         .uitype = ActivityDefine::LIMIT_ACTION_ERERYDAY_ZHUANPAN_ID,
                         .name = "天天转盘",
                         .info = "每日免费转一次，消费元宝转得更多",
                         .bgIcon = 12,
                         .effectId = effect,
                         .rankId = 2,
                         .points = [table] { return table->jifen; },
                         .list = "turntableInfos",
                         .record =
                             [table] {
                               return Json{{"id", table->id}, {"times", table->times}, {"jifen", table->jifen}};
                             }});
  world.on(230022, [&world, table, draws](const Json& request) {
    Row rules = ConfigDataManager::find(ConfigData::CoronaConfig, effect);
    bool isNoble = world.player.attr(PlayerPowerDefine::POWER_vipLevel) > 0;
    int64_t spins = world.player.attr(PlayerPowerDefine::POWER_all_spend_coin) / rules.num("limit") + 1 +
                    (isNoble ? rules.num("condition") : 0) - table->times;
    if (!world.activities->isOpen(TURNTABLE)) return Json{{"rs", ENDED}};
    if (spins < request["times"]) return Json{{"rs", SHORT}};
    Json won = Json::array();
    for (int i = 0; i < request["times"]; ++i) {
      Row row = draws->next(rules.num("rewardID"));
      won.push_back(row.num("ID"));
      table->jifen += row.num("ntegral");
      ++table->times;
    }
    return Json{{"rs", 0}, {"rewards", won}, {"jifen", table->jifen}};
  });
  world.onNewDay.push_back([table] { table->times = 0; });
}

void addFortune(World& world) {
  auto fortune = std::make_shared<FortuneInfo>(FortuneInfo{.id = FORTUNE, .times1 = 3, .times2 = 2});
  auto draws = std::make_shared<Draws>(world);
  auto record = [fortune] {
    return Json{{"id", fortune->id},
                {"times1", fortune->times1},
                {"times2", fortune->times2},
                {"freeTimes1", fortune->freeTimes1},
                {"freeTimes2", fortune->freeTimes2}};
  };
  constexpr int effect = 1;
  world.activities->add({.activityId = FORTUNE,
                         .uitype = ActivityDefine::LIMIT_CHANGELUCK_ID,
                         .name = "招财转运",
                         .info = "充值指定数额，即可转动幸运之轮",
                         .bgIcon = 13,
                         .effectId = effect,
                         .list = "fortuneInfos",
                         .record = record});
  world.on(230059, [&world, fortune, draws, record](const Json& request) {
    int wheel = request["type"];
    if (!world.activities->isOpen(FORTUNE)) return Json{{"rs", ENDED}};
    if (fortune->times(wheel) == 0) return Json{{"rs", SHORT}};
    int& free = wheel == 1 ? fortune->freeTimes1 : fortune->freeTimes2;
    --(free > 0 ? free : wheel == 1 ? fortune->times1 : fortune->times2);
    Row rules = ConfigDataManager::find(ConfigData::FortuneConfig, {{"effectID", effect}});
    Row row = draws->next(rules.num(wheel == 1 ? "rewardID1" : "rewardID2"));
    return Json{{"rs", 0}, {"fortuneInfo", record()}, {"rewardId", row.num("ID")}};
  });
}

void addFirecrackers(World& world) {
  auto lit = std::make_shared<std::vector<int>>();
  world.activities->add({.activityId = FIRECRACKERS,
                         .uitype = ActivityDefine::LIMIT_SPRING_SQUIB_ID,
                         .name = "爆竹有礼",
                         .info = "每日充值得爆竹，点燃爆竹迎好礼",
                         .bgIcon = 14,
                         .list = "squibInfos",
                         .record = [lit] {
                           return Json{{"activityId", FIRECRACKERS}, {"pos", *lit}};
                         }});
  world.on(230026, [&world, lit](const Json& request) {
    int earned = 0;
    for (Row row : ConfigDataManager::table(ConfigData::FirecrackerConfig))
      earned += world.player.attr(PlayerPowerDefine::POWER_today_charge) >= row.num("recharge");
    if (!world.activities->isOpen(FIRECRACKERS)) return Json{{"rs", ENDED}};
    if (earned <= int(lit->size()) || std::ranges::count(*lit, request["pos"].get<int>())) return Json{{"rs", SHORT}};
    lit->push_back(request["pos"]);
    for (const RewardItem& reward : SquibProxy::getRewards(int(lit->size()))) world.player.add(reward);
    world.player.deliveredAs = shownByItself;
    return Json{{"rs", 0}, {"activityId", FIRECRACKERS}};
  });
  world.onNewDay.push_back([&world, lit] {
    lit->clear();
    world.player.add(PlayerPowerDefine::POWER_all_spend_coin,
                     -world.player.attr(PlayerPowerDefine::POWER_all_spend_coin));
  });
}

void addLever(World& world) {
  static constexpr int group = 101, one = 68, ten = 598;
  struct Lever {
    bool isFree = true;
    int drawn = 0;
  };
  auto lever = std::make_shared<Lever>();
  world.activities->add({.activityId = LEVER,
                         .uitype = ActivityDefine::LIMIT_ACTION_LABA_ID,
                         .name = "军队拉霸",
                         .info = "每日首次免费，连拉十次赏赐十倍",
                         .bgIcon = 15});
  world.on(230003, [&world, lever](const Json& request) {
    int type = request["type"];
    Json info{{"id", 1},         {"activityId", LEVER}, {"price", one},
              {"tenPrice", ten}, {"type", type},        {"rewardgroup", group}};
    if (type != LabaInfo::INFORMATION) {
      if (!world.activities->isOpen(LEVER)) return Json{{"rs", ENDED}};
      if (type == LabaInfo::FREE ? !std::exchange(lever->isFree, false)
                                 : !world.player.payGold(type == LabaInfo::TEN ? ten : one))
        return Json{{"rs", SHORT}};
      auto pool = ConfigDataManager::filter(ConfigData::LaBaRewardConfig, {{"rewardgroup", group}});
      LabaInfo drawn{.type = type, .rewardgroupId = pool[size_t(++lever->drawn) * 7 % pool.size()].num("ID")};
      for (const RewardItem& prize : LabaProxy::getPrizes(drawn)) world.player.add(prize);
      world.player.deliveredAs = shownByItself;
      info["rewardgroupId"] = drawn.rewardgroupId;
    }
    info["free"] = int(lever->isFree);
    return Json{{"rs", 0}, {"labaInfo", info}};
  });
  world.onNewDay.push_back([lever] { lever->isFree = true; });
}

}  // namespace

void addLotteryRules(World& world) {
  addEggs(world);
  addTurntable(world);
  addFortune(world);
  addFirecrackers(world);
  addLever(world);
}
