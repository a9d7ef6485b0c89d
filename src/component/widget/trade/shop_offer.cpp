#include "component/widget/trade/shop_offer.h"

#include <fmt/format.h>

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/player_power_define.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/trade/item_prices.h"
#include "game/text_words.h"

bool ShopOffer::isAffordable() const {
  bool isGold = price.power == GamePowerConfig::Resource && price.typeid_ == PlayerPowerDefine::POWER_gold;
  return isGold || ItemPrices::canPay({price});
}

// `condition`: an attribute with its least and its most value. Yields the words for a player who doesn't meet it.
// No attribute gets higher than the most that the tables ask for, so such a player has too little.
static std::string lackOf(const std::vector<int>& condition) {
  if (condition.size() < 3) return {};
  const int attribute = condition[0], least = condition[1], most = condition[2];
  int64_t value = proxy<RoleProxy>().getRoleAttrValue(attribute);
  if (least <= value && value <= most) return {};
  std::string_view name = ConfigDataManager::find(ConfigData::ResourceConfig, attribute).text("name");
  return TextWords::get(366004, name, least);  // {}达到{}后可兑换
}

ShopOffer ShopOffer::of(Row goods, int bought) {
  return {.goods = firstOf(goods.cells<RewardItem>("target")),
          .price = firstOf(goods.cells<RewardItem>("consume")),
          .bought = bought,
          .most = goods.num("daymax"),
          .isOpenAtLimit = true,
          .lack = lackOf(goods.cells<int>("condition")),
          .info = std::string(goods.text("describe"))};
}

void ShopRow::show(const ShopOffer& offer) {
  UIIcon& goodsIcon = UIIcon::on(icon);
  goodsIcon.updateWithName(offer.goods, name);

  times.setVisible(offer.most > 0);
  const Color boughtColor = offer.bought < offer.most ? ColorUtils::wordGreenColor : ColorUtils::wordRedColor;
  RichLabel::on(times).setString({{{TextWords::get(8240) + " "},  // 今日
                                   {std::to_string(offer.bought), boughtColor},
                                   {fmt::format("/{}{}", offer.most, TextWords::get(8245))}}});  // 次
  NodeUtils::alignNodeL2R({&name, &times}, 12);

  std::string description = offer.info;
  if (description.empty()) {
    for (const RichLine& line : goodsIcon.look().dec)
      for (const RichText& piece : line) description += piece.text;
  }
  info.setText(offer.lack.empty() ? description : offer.lack);
  info.setColor(offer.lack.empty() ? info.ownColor() : ColorUtils::wordBadColor);

  TextureManager::updateImageView(coin, ItemLook::of(offer.price).url);
  price.setText(std::to_string(offer.price.num));
  NodeUtils::setEnable(buyBtn, offer.isOpen());
}
