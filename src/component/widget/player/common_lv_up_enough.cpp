#include "component/widget/player/common_lv_up_enough.h"

#include "component/widget/trade/ui_recharge.h"
#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/text_words.h"

void CommonLvUpEnough(const std::map<int, int>& missing, int question, const Handler<void()>& onGo) {
  int64_t gold = 0;
  std::string names;
  for (auto [typeId, num] : missing) {
    Row offer = ConfigDataManager::find(ConfigData::ShopConfig, {{"itemID", typeId}});
    // Pieces of heroes are nothing to buy, but others may stand in for them.
    if (!offer && !ConfigDataManager::find(ConfigData::HeroPieceConfig, typeId))
      return GameUi::current().showSysMessage(TextWords::get(290068));
    Row item = ConfigDataManager::find(ConfigData::ItemConfig, typeId);
    if (!offer || !item) continue;
    gold += int64_t(offer.num("goldprice")) * num;
    names += (names.empty() ? "" : ",") + std::string(item.text("name"));
  }
  if (gold <= 0) return onGo();
  UIRecharge::ask(gold, {.content = TextWords::get(question, names, gold, names), .onOk = onGo});
}
