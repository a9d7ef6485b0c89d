#include "component/widget/player/common_lv_up_enough.h"

#include "component/widget/trade/ui_recharge.h"
#include "framework/config_data_manager.h"
#include "game/proxy/trade/item_prices.h"
#include "game/say.h"

void CommonLvUpEnough(const std::vector<RewardItem>& missing, int question, const Handler<void()>& onGo) {
  int64_t gold = 0;
  std::string names;
  for (const RewardItem& one : missing) {
    // Pieces of heroes are nothing to buy, but others may stand in for them.
    if (one.power == GamePowerConfig::HeroFragment) continue;
    if (!ItemPrices::areSold({one})) return say(290068);
    gold += ItemPrices::of(one);
    std::string_view name = ConfigDataManager::find(ConfigData::ItemConfig, one.typeid_).text("name");
    names += (names.empty() ? "" : ",") + std::string(name);
  }
  if (gold <= 0) return onGo();
  UIRecharge::ask(gold, {.content = TextWords::get(question, names, gold, names), .onOk = onGo});
}
