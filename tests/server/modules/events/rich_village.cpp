// The dice manor: six dice, a first throw and three more of those without a six, each dearer than the one before.
#include <memory>
#include <random>

#include "framework/config_data_manager.h"
#include "game/proxy/events/rich_village_proxy.h"
#include "server/activities.h"

namespace {

using enum RichManorProxy::Command;
enum Refusal { SHORT = -1, ENDED = -2, NOT_NOW = -3 };
constexpr int kActivityId = 830, kEffect = 1, kTopFace = 6;

class Manor {
 public:
  explicit Manor(World& world) : world_(world) {}

  Json info() const {
    Json exchanges = Json::array();
    for (auto [id, times] : exchanged_) exchanges.push_back({{"id", id}, {"times", times}});
    return {{"activityId", kActivityId},
            {"state", int(thrown_ > 0)},
            {"diceInfo", dice_},
            {"changeTimes", rules().num("changeLimit") - std::max(0, thrown_ - 1)},
            {"itemInfo", exchanges}};
  }

  int roll() {
    if (thrown_ > rules().num("changeLimit")) return NOT_NOW;
    RewardItem price = first(ConfigDataManager::find(ConfigData::RichManorPriceConfig,
                                                     {{"priceID", rules().num("priceID")}, {"randomTimes", thrown_}}),
                             "itemCost");

    int64_t held = std::min(price.num, world_.player.held(price.power, price.typeid_));
    if (!world_.player.payGold((price.num - held) * rules().num("priceChange"))) return SHORT;
    price.num = held;
    world_.player.take({price});

    std::uniform_int_distribution<int> face(1, kTopFace);
    for (int& die : dice_)
      if (thrown_ == 0 || die != kTopFace) die = face(luck_);
    ++thrown_;
    return 0;
  }

  int take() {
    if (thrown_ == 0) return NOT_NOW;
    world_.player.add(endTurn());
    return 0;
  }

  // What the dice have won.
  std::vector<RewardItem> endTurn() {
    const int sixes = thrown_ > 0 ? int(std::ranges::count(dice_, kTopFace)) : 0;
    thrown_ = 0;
    Row row = ConfigDataManager::find(ConfigData::RichManorRewardConfig,
                                      {{"rewardGroup", rules().num("rewardGroup")}, {"diceNum", sixes}});
    return row ? std::vector{first(row, "reward")} : std::vector<RewardItem>();
  }

  void beginAnew() { exchanged_.clear(); }
  int exchange(int id) {
    Row row = ConfigDataManager::find(ConfigData::RichManorChangeConfig, id);
    if (!row || (row.num("exchangeLimit") > 0 && exchanged_[id] >= row.num("exchangeLimit"))) return NOT_NOW;
    if (!world_.player.pay({first(row, "itemCost")})) return SHORT;
    world_.player.add(first(row, "item"));
    ++exchanged_[id];
    return 0;
  }

 private:
  static Row rules() { return ConfigDataManager::find(ConfigData::RichManorConfig, {{"effectID", kEffect}}); }
  static RewardItem first(const Row& row, const char* column) { return row.cells<RewardItem>(column).at(0); }

  World& world_;
  std::mt19937 luck_{6};
  std::vector<int> dice_{1, 2, 3, 4, 5, 6};
  int thrown_ = 0;  // throws in this turn
  std::map<int, int> exchanged_;
};

}  // namespace

void addRichVillageRules(World& world) {
  auto manor = std::make_shared<Manor>(world);
  world.activities->add({.activityId = kActivityId,
                         .uitype = ActivityDefine::LIMIT_RICH_POWERFUL_VILLAGE_ID,
                         .effectId = kEffect,
                         .snapshotField = "richManorInfos",
                         .records = [manor] { return manor->info(); },
                         .mailedAtEnd = [manor] { return manor->endTurn(); },
                         .beginAnew = [manor] { manor->beginAnew(); }});

  auto answer = [manor](int rs) { return Json{{"rs", rs}, {"info", manor->info()}}; };
  world.on(ROLL, [&world, answer, manor](const Json&) {
    return answer(world.activities->isOpen(kActivityId) ? manor->roll() : int(ENDED));
  });

  // Also after the activity's end: the player has paid in time.
  world.on(TAKE_PRIZE, [answer, manor](const Json&) { return answer(manor->take()); });
  world.on(EXCHANGE, [answer, manor](const Json& request) { return answer(manor->exchange(request["id"])); });
}
