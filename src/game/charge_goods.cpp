#include "game/charge_goods.h"

#include "framework/config_data_manager.h"
#include "game/game_config.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

Row find(int amount, int chargeType, std::optional<int> platform) {
  const int type = chargeType > GameConfig::chargeTypeNormal ? 1 : 0;  // a gift pack, or gold
  // The table calls the price "limit".
  if (!platform) return ConfigDataManager::find(ConfigData::ChargeGoodsConfig, {{"limit", amount}, {"type", type}});
  return ConfigDataManager::find(ConfigData::ChargeGoodsConfig,
                                 {{"limit", amount}, {"type", type}, {"platform", *platform}});
}

}  // namespace

std::string ChargeGoods::getChargeProductName(int amount, int chargeType, std::optional<int> platform) {
  Row product = find(amount, chargeType, platform);
  return product ? std::string(product.text("name"))
                 : std::to_string(int64_t(amount) * goldPerYuan) + TextWords::get(Words::gold);
}

std::string ChargeGoods::getChargeProductId(int amount, int chargeType, int platform) {
  return std::string(find(amount, chargeType, platform).text("code"));
}

std::string ChargeGoods::getChargeProductGroup(int platform) {
  std::string codes;
  for (Row product : ConfigDataManager::filter(ConfigData::ChargeGoodsConfig, {{"platform", platform}}))
    codes += (codes.empty() ? "" : ",") + std::string(product.text("code"));
  return codes;
}
