// The week card, which is for sale: who has paid for it has it for seven days.
#include "framework/config_data_manager.h"
#include "server/activities.h"

static constexpr int weekCard = 1, days = 7;

void addChargeCardRules(World& world) {
  struct Card {
    int left = 0;
    bool isTaken = false;
  };
  auto card = std::make_shared<Card>();
  auto state = [card] {
    Json own = Json::array();
    if (card->left > 0) own.push_back({{"id", weekCard}, {"remainTimes", card->left}, {"isGet", int(card->isTaken)}});
    return Json{{"id", Json::array({weekCard})}, {"chargeCardInfo", own}};
  };
  world.atLogin.push_back([state](Json& snapshot) { snapshot["chargeCardOpenInfo"] = state(); });
  world.onNewDay.push_back([card] { card->isTaken = false; });
  world.on(490000, [card](const Json& request) {
    constexpr int notForSale = -1;
    bool isForSale = request["id"] == weekCard && card->left == 0;
    return Json{{"rs", isForSale ? 0 : notForSale}, {"id", request["id"]}};
  });
  world.activities->onPaid.push_back([&world, card, state](const PaidOrder& order) {
    if (order.type != ConfigDataManager::find(ConfigData::ChargeCardConfig, weekCard).num("chargeType")) return;
    *card = {card->left + days, card->left > 0 && card->isTaken};
    world.push(490002, Json{{"chargeCardOpenInfo", state()}});
  });
  world.on(490001, [&world, card](const Json& request) {
    if (card->left == 0 || card->isTaken) return Json{{"rs", -1}};
    card->isTaken = true;
    --card->left;
    for (const RewardItem& reward :
         ConfigDataManager::find(ConfigData::ChargeCardConfig, weekCard).cells<RewardItem>("dayReward"))
      world.player.add(reward);
    return Json{{"rs", 0}, {"id", request["id"]}, {"remainTimes", card->left}};
  });
}
