#include "component/widget/trade/ui_pay_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/trade/ui_recharge.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

namespace {
Row offerOf(const RewardItem& item) {
  return item.power == GamePowerConfig::Item
             ? ConfigDataManager::find(ConfigData::ShopConfig, {{"itemID", item.typeid_}})
             : Row();
}
}  // namespace

std::vector<RewardItem> UIPayPanel::missingOf(const std::vector<RewardItem>& costs) {
  std::vector<RewardItem> missing;
  for (const RewardItem& cost : costs) {
    int64_t held = proxy<RoleProxy>().getRolePowerValue(cost.power, cost.typeid_);
    if (held < cost.num) missing.push_back({cost.power, cost.typeid_, cost.num - held});
  }
  return missing;
}
bool UIPayPanel::isSold(const std::vector<RewardItem>& missing) {
  return std::ranges::all_of(missing, [](const RewardItem& one) { return bool(offerOf(one)); });
}
void UIPayPanel::buy(BasicModule& module, const std::vector<RewardItem>& missing, const Handler<void()>& onPaid) {
  missing.empty() ? onPaid() : module.show<UIPayPanel>(PayOffer{missing, onPaid});
}

UIPayPanel::UIPayPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(128));
  setText("cancelBtn", TextWords::get(101));
  setText("payBtn", TextWords::get(100));
  onTap(find("cancelBtn"), &UIPayPanel::onCancel);
  onTap(find("payBtn"), &UIPayPanel::onPay);
}

void UIPayPanel::onShow(const PayOffer& offer) {
  constexpr int places = 5;
  onPaid_ = offer.onPaid;
  gold_ = 0;
  for (const RewardItem& one : offer.missing) gold_ += offerOf(one).num("goldprice") * one.num;
  int count = std::min(places, int(offer.missing.size()));
  for (int i = 0; i < places; ++i) {
    Node& icon = icons.find("icon" + std::to_string(i + 1));
    icon.setVisible(i < count);
    if (i >= count) continue;
    icon.setX(icons.width() * (float(i) + 0.5f) / float(count));
    UIIcon::on(icon).updateData(offer.missing[size_t(i)], {.showName = true});
  }
  setText("infoTxt", TextWords::get(270030, gold_));
}

void UIPayPanel::onPay() {
  hide();
  if (UIRecharge::canPay(gold_)) onPaid_();
}
