// The treasure hunt: nine prizes behind doors, a few tries for gold, and points for each.
#include "framework/config_data_manager.h"
#include "game/proxy/events/jing_jue_city_proxy.h"
#include "server/activities.h"

namespace {

using enum JingJueCityProxy::Command;
enum Refusal { SHORT = -1, ENDED = -2, NO_TRY = -3 };
constexpr int kActivityId = 819, kDoors = 9;
constexpr RewardItem kCoins{GamePowerConfig::LimitActivityItem, 1, 3};  // found beside what lies behind a door

struct Hunt {
  static constexpr int hidden = 0;  // the `pos` of a prize that no door has shown yet
  bool hasTry = false;              // one that is paid for, and not used yet
  int integral = 0;                 // the player's points
  int boards = 0;                   // how many there have been
  std::vector<JingJueInfo::Item> items;
  std::map<int, int> merged;  // how often each exchange was made

  Json list() const {
    Json all = Json::array();
    for (const auto& item : items) all.push_back({{"pos", item.pos}, {"rewardInfo", item.rewardInfo}});
    return all;
  }
  Json merges() const {
    Json all = Json::array();
    for (auto [id, times] : merged) all.push_back({{"typeId", id}, {"times", times}});
    return all;
  }
  Json state(const Player& player, const FreeTries& free) const {
    return {{"activityId", kActivityId}, {"freeTimes", free.used()},
            {"itemList", list()},        {"num", player.held(kCoins.power, kCoins.typeid_)},
            {"buy", int(hasTry)},        {"integral", integral}};
  }

  void hide() {  // the same prizes on each board, in another order: the first door that opens shows the first of them
    constexpr int item = GamePowerConfig::Item, resource = GamePowerConfig::Resource;
    constexpr RewardItem prizes[] = {{item, 4045, 5},
                                     {item, 2049, 1},
                                     {item, 3131, 2},
                                     {resource, PlayerPowerDefine::POWER_gold, 60},
                                     {item, 4216, 1},
                                     {item, 2048, 2},
                                     {item, 3141, 2},
                                     {item, 2051, 1},
                                     {resource, PlayerPowerDefine::POWER_tael, 50000}};
    items.clear();
    ++boards;
    for (int i = 0; i < kDoors; ++i) items.push_back({hidden, prizes[(i * 4 + boards) % kDoors]});
  }

  JingJueInfo::Item& next() {
    auto left = std::ranges::find(items, hidden, &JingJueInfo::Item::pos);
    if (left == items.end()) {
      hide();
      left = items.begin();
    }
    return *left;
  }

  void find(World& world, int pos) {
    constexpr int points = 10;
    JingJueInfo::Item& found = next();
    found.pos = pos;
    world.player.won({found.rewardInfo, kCoins});
    integral += points;
  }
};

}  // namespace

void addJingJueCityRules(World& world) {
  auto hunt = std::make_shared<Hunt>();
  const FreeTries free(world, kActivityId);

  world.activities->add({.activityId = kActivityId,
                         .uitype = ActivityDefine::LIMIT_JINGJUECITY_ID,
                         .rankId = 8,
                         .points = [hunt] { return hunt->integral; },
                         .snapshotField = "tombInfos",
                         .records =
                             [&world, free, hunt] {
                               Json all = hunt->state(world.player, free);
                               all["mergeList"] = hunt->merges();
                               return all;
                             },
                         .mailedAtEnd =
                             [hunt] {
                               std::vector<RewardItem> left;
                               if (hunt->hasTry) left.push_back(hunt->next().rewardInfo);
                               return left;
                             },
                         .beginAnew = anew(hunt)});

  auto rules = [&world] {
    return ConfigDataManager::find(ConfigData::TombCityConfig, world.activities->rulesNumber(kActivityId));
  };

  world.on(TAKE_TRY, [&world, free, hunt, rules](const Json&) {
    if (!world.activities->isOpen(kActivityId)) return Json{{"rs", ENDED}};
    if (hunt->hasTry) return Json{{"rs", NO_TRY}};
    if (!free.use(rules().num("freeTime")) && !world.player.payGold(rules().num("onePrice")))
      return Json{{"rs", SHORT}};

    hunt->hasTry = true;
    return Json{{"rs", 0}, {"activityId", kActivityId}};
  });

  world.on(OPEN_DOORS, [&world, free, hunt, rules](const Json& request) {
    constexpr int all = 1;
    const bool isForAll = request["type"] == all;
    const bool isPaid = !isForAll && hunt->hasTry;  // in time, so he may still use his try
    if (!world.activities->isOpen(kActivityId) && !isPaid) return Json{{"rs", ENDED}};

    auto isOpen = [&](int pos) { return std::ranges::count(hunt->items, pos, &JingJueInfo::Item::pos) > 0; };
    if (isForAll) {
      if (!world.player.payGold(rules().num("allPrice"))) return Json{{"rs", SHORT}};
      for (int pos = 1; pos <= kDoors; ++pos)
        if (!isOpen(pos)) hunt->find(world, pos);
      hunt->hasTry = false;
    } else {
      if (!hunt->hasTry || isOpen(request["pos"])) return Json{{"rs", NO_TRY}};
      hunt->hasTry = false;
      hunt->find(world, request["pos"]);
    }

    Json answer = hunt->state(world.player, free);
    answer["rs"] = 0;
    return answer;
  });

  world.on(RESET, [hunt](const Json&) {
    hunt->items.clear();  // all doors are closed: the next one that opens begins a new board
    return Json{{"rs", 0}, {"activityId", kActivityId}};
  });

  world.on(EXCHANGE, [&world, hunt](const Json& request) {
    Row row = ConfigDataManager::find(ConfigData::TombMarketConfig, int(request["typeId"]));
    int most = row.num("compoundTime");
    int& times = hunt->merged[row.num("ID")];
    if ((most != 0 && times >= most) || !world.player.pay({row.cell<RewardItem>("expendItem")}))
      return Json{{"rs", SHORT}};

    ++times;
    world.player.add(row.cells<RewardItem>("compoundItem"));
    return Json{{"rs", 0},
                {"activityId", kActivityId},
                {"mergeList", hunt->merges()},
                {"num", world.player.held(kCoins.power, kCoins.typeid_)}};
  });
}
