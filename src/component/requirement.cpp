#include "component/requirement.h"

#include "component/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "game/building_config.h"
#include "game/proxy/building_proxy.h"
#include "game/proxy/role_proxy.h"
#include "game/reward_manager.h"
#include "game/text_words.h"

using Kind = GamePowerConfig;

Requirement::Requirement(const RewardItem& item) : needed(item) {
  held = item.power == Kind::Building ? proxy<BuildingProxy>().getBuildingMaxLvByType(item.typeid_).level
                                      : proxy<RoleProxy>().getRolePowerValue(item.power, item.typeid_);
}
bool Requirement::isLevel() const { return needed.power == Kind::Building || needed.power == Kind::Command; }

std::vector<Requirement> Requirement::of(Row level, bool discounted) {
  std::vector<Requirement> all;
  for (RewardItem item : BuildingConfig::needs(level)) {
    if (discounted && item.power == Kind::Resource) item.num = proxy<BuildingProxy>().getNeedNumberByDiscount(item.num);
    all.emplace_back(item);
  }
  return all;
}

void RequirementRow::show(const Requirement& requirement) {
  const RewardItem& item = requirement.needed;
  bool isLevel = requirement.isLevel(), isMet = requirement.isMet();
  auto text = [&](int64_t n) { return isLevel ? TextWords::get(529, n) : StringUtils::formatNumberByK(double(n)); };
  Color color = isMet ? ColorUtils::commonColor::Green : ColorUtils::commonColor::Red;

  icon.as<UIIcon>().updateData(item);
  name.setText(isLevel ? BuildingConfig::name(item.typeid_)
                       : RewardManager::getConfigByPowerAndID(item.power, item.typeid_).name);
  need.setText(text(item.num));
  held.setText(text(requirement.held));
  held.setColor(color);
  mark.setText(isMet ? "√" : "×");
  mark.setColor(color);
  addBtn.setVisible(!isMet);
}
