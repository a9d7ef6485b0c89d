#include "component/widget/cost_icons.h"

#include "component/screen/node_utils.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/trade/item_prices.h"

CostIcons::CostIcons(Node& layout, int count, AmountText amountText) : amountText_(amountText) {
  for (int i = 1; i <= count; ++i) {
    Node& icon = layout.find("cost" + std::to_string(i));
    icons_.push_back(&icon);
  }
}

std::vector<RewardItem> CostIcons::show(const std::vector<RewardItem>& costs) {
  for (size_t i = 0; i < icons_.size(); ++i) {
    icons_[i]->setVisible(i < costs.size());
    if (i < costs.size()) show(*icons_[i], costs[i], proxy<RoleProxy>().getRolePowerValue(costs[i]), amountText_);
  }
  return ItemPrices::missingOf(costs);
}

std::vector<RewardItem> CostIcons::showCentred(const std::vector<RewardItem>& costs) {
  NodeUtils::showRow(*icons_[0]->parent(), "cost", costs.size());
  return show(costs);
}

void CostIcons::show(Node& icon, const RewardItem& cost, int64_t owned, AmountText amountText) {
  RewardItem stock{cost.power, cost.typeid_, owned};  // the icon's tip shows the stock
  UIIcon::on(icon.find("icon")).updateData(stock, {.showNum = false, .showName = true});
  RichLabel::on(icon.find("numTxt")).setString({ComponentUtils::ownedOfNeeded(owned, cost.num, amountText)});
}
