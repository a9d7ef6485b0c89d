// The week card, which is for sale: who has paid for it has it for seven days.
#include "framework/config_data_manager.h"
#include "game/proxy/events/charge_card_proxy.h"
#include "server/activities.h"

static constexpr int kWeekCard = 1, kDays = 7;

namespace {

using enum ChargeCardProxy::Command;

struct Today {
  bool isTaken = false;
};

}  // namespace

void addChargeCardRules(World& world) {
  struct Card {
    int left = 0;  // days
  };
  auto card = std::make_shared<Card>();
  auto state = [&player = world.player, card] {
    Json own = Json::array();
    bool isTaken = player.today.of<Today>().isTaken;
    if (card->left > 0) own.push_back({{"id", kWeekCard}, {"remainTimes", card->left}, {"isGet", int(isTaken)}});
    return Json{{"id", Json::array({kWeekCard})}, {"chargeCardInfo", own}};
  };
  world.atLogin["chargeCardOpenInfo"] = state;

  world.on(ORDER, [card](const Json& request) {
    constexpr int notForSale = -1;
    bool isForSale = request["id"] == kWeekCard && card->left == 0;
    return Json{{"rs", isForSale ? 0 : notForSale}, {"id", request["id"]}};
  });

  world.activities->onPaid.push_back([&world, card, state](const PaidOrder& order) {
    if (order.type != ConfigDataManager::find(ConfigData::ChargeCardConfig, kWeekCard).num("chargeType")) return;
    if (card->left == 0) world.player.today.of<Today>() = {};
    card->left += kDays;
    world.push(CARDS_CHANGED, Json{{"chargeCardOpenInfo", state()}});
  });

  world.on(TAKE_REWARD, [&world, card](const Json& request) {
    bool& isTaken = world.player.today.of<Today>().isTaken;
    constexpr int nothingToTake = -1;
    if (card->left == 0 || isTaken) return Json{{"rs", nothingToTake}};

    isTaken = true;
    --card->left;
    world.player.add(ConfigDataManager::find(ConfigData::ChargeCardConfig, kWeekCard).cells<RewardItem>("dayReward"));
    return Json{{"rs", 0}, {"id", request["id"]}, {"remainTimes", card->left}};
  });
}
