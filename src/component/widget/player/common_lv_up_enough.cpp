#include "component/widget/player/common_lv_up_enough.h"

#include "framework/config_data_manager.h"
#include "game/proxy/trade/item_prices.h"
#include "game/say.h"
#include "game/text_words.h"

namespace {

constexpr int nothingLacks = 290084;  // text

struct Price {
  int64_t gold = 0;
  std::string names = {};  // of what it buys
};
// None where the shop doesn't sell what is missing. Pieces of heroes are nothing to buy, but others may stand in.
std::optional<Price> priceOf(const std::vector<RewardItem>& missing) {
  Price price;
  for (const RewardItem& one : missing) {
    if (one.power == GamePowerConfig::HeroFragment) continue;
    if (!ItemPrices::areSold({one})) return {};
    price.gold += ItemPrices::of(one);
    std::string_view name = ConfigDataManager::find(ConfigData::ItemConfig, one.typeid_).text("name");
    price.names += (price.names.empty() ? "" : ",") + std::string(name);
  }
  return price;
}

// What the level takes may have come while the question stands.
std::optional<Offer> asked(const std::optional<LevelUpOffer>& next) {
  std::optional<Price> price = next ? priceOf(next->missing) : std::nullopt;
  if (!price) return {};
  return Offer{.of = next->of,
               .gold = price->gold,
               .content = price->gold > 0 ? TextWords::get(next->question, price->names, price->gold, price->names)
                                          : TextWords::get(nothingLacks),
               .onYes = next->onGo};
}

}  // namespace

void CommonLvUpEnough(const Handler<std::optional<LevelUpOffer>()>& next) {
  std::optional<LevelUpOffer> now = next();
  if (!now) return;
  std::optional<Price> price = priceOf(now->missing);
  if (!price) return say(290068);
  if (price->gold <= 0) return now->onGo();
  Question::ask(handler([next] { return asked(next()); }));
}
