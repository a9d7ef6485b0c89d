// Wine with guests at a table.
#include <memory>

#include "framework/config_data_manager.h"
#include "game/proxy/events/cooking_wine_proxy.h"
#include "server/activities.h"
#include "server/modules/events/turns.h"

namespace {

enum Refusal { SHORT = -1, ENDED = -2, NOT_NOW = -3 };
constexpr int kActivityId = 840;

}  // namespace

void addCookingWineRules(World& world) {
  auto cook = std::make_shared<CookInfo>(CookInfo{kActivityId});
  const FreeTries free(world, kActivityId);
  auto seats = [cook] {
    Json all = Json::array();
    for (const CookSeatInfo& seat : cook->info)
      all.push_back({{"pos", seat.pos}, {"typeId", seat.typeId}, {"fidelity", seat.fidelity}});
    return all;
  };
  auto rules = [&world] {
    return ConfigDataManager::find(ConfigData::CookingWineConfig, world.activities->rulesNumber(kActivityId));
  };

  world.activities->add(
      {.activityId = kActivityId,
       .uitype = ActivityDefine::LIMIT_COOKINGWINE_ID,
       .rankId = 13,
       .points = [cook] { return cook->integral; },
       .snapshotField = "cookInfos",
       .records =
           [free, cook, seats] {
             return Json{
                 {"activityId", kActivityId}, {"free", free.used()}, {"info", seats()}, {"integral", cook->integral}};
           },
       .beginAnew = anew(cook, {kActivityId})});

  world.on(CookingProxy::SEAT_HERO, [&world, cook, rules](const Json& request) {
    int pos = request["pos"], hero = request["typeId"];
    bool isTaken = cook->seat(pos).typeId != 0;
    if (!world.activities->isOpen(kActivityId)) return Json{{"rs", ENDED}};
    if (lookUp(cook->info, hero, &CookSeatInfo::typeId)) return Json{{"rs", NOT_NOW}};  // he sits there already
    if (isTaken && !world.player.payGold(rules().num("changePrice"))) return Json{{"rs", SHORT}};

    std::erase_if(cook->info, [pos](const CookSeatInfo& seat) { return seat.pos == pos; });
    cook->info.push_back({pos, hero});
    return Json{{"rs", 0}, {"activityId", kActivityId}, {"pos", pos}, {"typeId", hero}};
  });

  world.on(CookingProxy::TOAST, [&world, free, cook, seats, rules](const Json& request) {
    struct Price {
      int times = 0, gold = 0;
      FIELDS(times, gold)
    };
    constexpr int item = GamePowerConfig::Item, pointsPerCup = 10;
    constexpr RewardItem gifts[] = {{item, 4045, 1},
                                    {GamePowerConfig::Resource, PlayerPowerDefine::POWER_tael, 20000},
                                    {item, 4014, 1},
                                    {item, 3134, 2},
                                    {item, 2048, 1}};

    int times = request["times"];
    if (!world.activities->isOpen(kActivityId)) return Json{{"rs", ENDED}};
    if (cook->info.size() < 2) return Json{{"rs", NOT_NOW}};

    bool isNoble = world.player.attr(PlayerPowerDefine::POWER_vipLevel) > 0;
    const bool isPaid = times == 0 ? free.use(rules().num(isNoble ? "vFreeTimes" : "freeTimes"))
                                   : payFor(world.player, times, rules().cells<Price>("onePrice"));
    if (!isPaid) return Json{{"rs", SHORT}};

    Json won = Json::array();
    for (int i = 0; i < std::max(1, times); ++i) {
      const int cup = int(cook->integral / pointsPerCup);
      CookSeatInfo& seat = cook->info[size_t(cup) % cook->info.size()];  // the guests drink in turn
      RewardItem gift = prizeOfTurn(gifts, cup);
      ++seat.fidelity;
      if (seat.fidelity >= rules().num("fullFidelity")) {  // he is a friend for good, and leaves some of his soul
        constexpr int pieces = 10;
        seat.fidelity = 0;
        Row soul = ConfigDataManager::find(ConfigData::HeroPieceConfig, {{"compound", seat.typeId}});
        if (soul) gift = {GamePowerConfig::HeroFragment, soul.num("ID"), pieces};
      }
      world.player.won({gift});
      won.push_back(gift);
      cook->integral += pointsPerCup;
    }

    return Json{
        {"rs", 0}, {"activityId", kActivityId}, {"info", seats()}, {"integral", cook->integral}, {"rewardList", won}};
  });
}
