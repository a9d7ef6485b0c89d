#include "component/widget/player/ui_resource_buy.h"

#include "component/screen/basic_module.h"
#include "component/widget/offer_button.h"
#include "component/widget/rich_label.h"
#include "component/widget/trade/ui_goods_panel.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/trade/item_prices.h"
#include "game/proxy/world/seasons_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/core/log.h"

namespace {

int64_t priceOf(Row offer) { return ItemPrices::now(offer.num("itemID"), offer.num("price")); }

bool isCoolingDown(Row offer) {
  Row item = ConfigDataManager::find(ConfigData::ItemConfig, offer.num("itemID"));
  return proxy<ItemProxy>().getCDGroup(item.num("cdgroup")).remainTime > 0;
}

}  // namespace

UIResourceBuy::UIResourceBuy(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(321));  // 使用道具
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &UIResourceBuy::refresh);
  listen(AppEvent::PROXY_SEASONS_UPDATE_WORLDLEVEL, &UIResourceBuy::refresh);  // which lowers prices
}

int UIResourceBuy::listFor(int resource) {
  constexpr int resources[] = {PlayerPowerDefine::POWER_tael, PlayerPowerDefine::POWER_iron,
                               PlayerPowerDefine::POWER_stones, PlayerPowerDefine::POWER_wood,
                               PlayerPowerDefine::POWER_food};
  constexpr int firstList = 6;  // in FillListConfig, the lists of these five follow each other
  auto found = std::ranges::find(resources, resource);
  return found == std::end(resources) ? 0 : firstList + int(found - resources);
}

void UIResourceBuy::onShowHandler() {
  refresh();
  if (listView_.count() > 0) return;
  logger::warn("清单{}没有可补充资源的物品", list_);
  hideAtOnce();
}

void UIResourceBuy::refresh() {
  std::vector<Row> offers = ConfigDataManager::filter(ConfigData::FillListConfig, {{"type", list_}});
  std::ranges::stable_sort(offers, {}, [](Row offer) { return offer.num("sort"); });
  fillRows(listView_, offers, &UIResourceBuy::drawItem);
}

void UIResourceBuy::drawItem(Item& item, const Row& offer) {
  constexpr Color red{255, 0, 0};
  int typeId = offer.num("itemID");
  int owned = proxy<ItemProxy>().getItemNumByType(typeId);

  UIIcon& icon = UIIcon::on(item.icon);
  icon.updateData({GamePowerConfig::Item, typeId, owned}, {.num = owned > 0 ? RichLine() : RichLine{{"0", red}}});
  item.name.setText(icon.look().name);
  RichLabel::on(item.info).setString(icon.look().dec);

  item.useBtn.setText(TextWords::get(Words::use));
  item.buyBtn.setText(TextWords::get(Words::buy));
  item.price.setText(std::to_string(priceOf(offer)));

  item.pricePanel.setVisible(owned == 0);
  item.buyBtn.setVisible(owned == 0);
  item.useBtn.setVisible(owned > 0);

  offerOn(item.useBtn, this, &UIResourceBuy::useItemOffer, typeId);
  offerOn(item.buyBtn, this, &UIResourceBuy::purchaseOffer, offer);
}

std::optional<Offer> UIResourceBuy::useItemOffer(int typeId) {
  if (proxy<ItemProxy>().getItemNumByType(typeId) == 0) return {};
  return Offer{.key = {typeId},
               .costs = {{GamePowerConfig::Item, typeId, 1}},
               .onYes = handler(this, &UIResourceBuy::use, typeId)};
}

void UIResourceBuy::use(int typeId) {
  if (proxy<ItemProxy>().getItemNumByType(typeId) > 1) {
    module().show<UIGoodsPanel>(GoodsOffer::toUse(typeId));
  } else {
    const bool isSent = proxy<ItemProxy>().useItem({typeId, 1});
    if (!isSent) return;
  }
  hide();
}

// What is bought here is used at once. While its kind is cooling down, a press asks nothing: buy() says why it can't be
// had.
std::optional<Offer> UIResourceBuy::purchaseOffer(const Row& offer) {
  int64_t price = priceOf(offer);
  return Offer{.key = {offer.num("ID")},
               .gold = price,
               .content = isCoolingDown(offer) ? "" : TextWords::get(106, price),  // 是否花费{}元宝购买并使用？
               .onYes = handler(this, &UIResourceBuy::buy, offer)};
}

void UIResourceBuy::buy(const Row& offer) {
  if (isCoolingDown(offer)) return NetChannel::errorCodeHandler(ItemProxy::BUY_RESOURCE, -3);  // 该道具冷却中
  if (proxy<ItemProxy>().buyResource(offer.num("ID"))) hide();
}
