#include "component/widget/cost_icons.h"

#include "component/widget/component_utils.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "game/proxy/player/role_proxy.h"

CostIcons::CostIcons(Node& layout, int count, const char* name) {
  for (int i = 1; i <= count; ++i) {
    Node& icon = layout.find(name + std::to_string(i));
    icons_.push_back(&icon);
  }
}

std::map<int, int> CostIcons::show(const std::vector<RewardItem>& costs) {
  std::map<int, int> missing;
  for (size_t i = 0; i < icons_.size(); ++i) icons_[i]->setVisible(i < costs.size());
  for (size_t i = 0; i < costs.size(); ++i) {
    int64_t held = proxy<RoleProxy>().getRolePowerValue(costs[i].power, costs[i].typeid_);
    if (i < icons_.size()) show(*icons_[i], costs[i], held);
    if (held < costs[i].num) missing[costs[i].typeid_] += int(costs[i].num - held);
  }
  return missing;
}

void CostIcons::show(Node& icon, const RewardItem& cost, int64_t held) {
  UIIcon::on(icon.find("icon")).updateData(cost, {.showNum = false, .showName = true});
  RichLabel::on(icon.find("numTxt")).setString({ComponentUtils::ownedOfNeeded(held, cost.num)});
}
