#include "component/widget/trade/ui_goods_panel.h"

#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/game_ui.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

UIGoodsPanel::UIGoodsPanel(const PanelPlace& place) : BasicPanel(place) {
  slider.onChange = handler(this, &UIGoodsPanel::onCount);
  onTap(button, &UIGoodsPanel::onButton);
  listen(AppEvent::PROXY_BUYGOODS_UPDATE, &UIGoodsPanel::onBought);
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &UIGoodsPanel::onItems);
}

void UIGoodsPanel::onShow(Mode mode, int typeId) {
  constexpr int most = 100;
  mode_ = mode;
  typeId_ = typeId;
  Row offer = ConfigDataManager::find(ConfigData::ShopConfig, {{"itemID", typeId}});
  shopId_ = offer.num("ID");
  price_ = offer.num("goldprice");
  bool buys = mode == Mode::BUY;

  setTitle(TextWords::get(buys ? 1606 : 5049));
  UIIcon& shown = UIIcon::on(icon);
  shown.updateData({GamePowerConfig::Item, typeId, 1});
  shown.writeName(nameTxt);
  RichLabel::on(infoTxt).setString(shown.look().dec);
  buyPanel.setVisible(buys);
  int64_t gold = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold);
  unitTxt.setText(std::to_string(price_));
  ownTxt.setText(StringUtils::formatNumberByK(double(gold)));
  button.setText(TextWords::get(buys ? 105 : 104));
  button.setVisible(!buys || offer);  // what the shop lacks has no price
  slider.setEnterCount(buys ? most : std::min(most, proxy<ItemProxy>().getItemNumByType(typeId)),
                       UIMoveBtn::Start::Least);
}

void UIGoodsPanel::onCount(int count) {
  count_ = count;
  countTxt.setText(std::to_string(count));
  priceTxt.setText(std::to_string(int64_t(count) * price_));
}

void UIGoodsPanel::onButton() {
  if (mode_ == Mode::BUY)
    proxy<ItemProxy>().buyGoods(shopId_, count_);
  else
    proxy<ItemProxy>().useItem({typeId_, count_});
}
// A purchase ends with its answer, which may come after the new count.
void UIGoodsPanel::onItems(const ItemChanges& changes) {
  bool isUsed =
      std::ranges::count(changes.updateItemIdList, typeId_) + std::ranges::count(changes.removeItemIdList, typeId_) > 0;
  if (mode_ == Mode::USE && isUsed) hide();
}
void UIGoodsPanel::onBought(const ResultAnswer& answer) {
  if (answer.rs != 0) return;
  GameUi::current().showSysMessage(TextWords::get(541));
  hide();
}
