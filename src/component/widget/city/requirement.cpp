#include "component/widget/city/requirement.h"

#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "game/building_config.h"
#include "game/product_price.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/reward_manager.h"
#include "game/text_words.h"
#include "game/words.h"

using Kind = GamePowerConfig;

Requirement::Requirement(const RewardItem& item) : needed(item) {
  owned = item.power == Kind::Building ? proxy<BuildingProxy>().getBuildingMaxLvByType(item.typeid_).level
                                       : proxy<RoleProxy>().getRolePowerValue(item);
}

// The residence's level has a kind of its own.
bool Requirement::isLevel() const { return needed.power == Kind::Building || needed.power == Kind::Command; }

std::vector<Requirement> Requirement::of(Row level) {
  const std::vector<RewardItem> needs = BuildingConfig::needs(level);
  return {needs.begin(), needs.end()};
}

std::vector<Requirement> Requirement::forPlayer(Row level) {
  std::vector<Requirement> all = of(level);
  for (Requirement& requirement : all)
    if (!requirement.isLevel())
      requirement.needed.num = proxy<BuildingProxy>().getNeedNumberByDiscount(requirement.needed.num);
  return all;
}

std::vector<Requirement> Requirement::ofScience(Row level) {
  if (!level) return {};  // there is no further level
  std::vector<Requirement> all;
  all.emplace_back(RewardItem{Kind::Building, BuildingTypeConfig::SCIENCE, level.num("reqSCenterLv")});
  all.emplace_back(RewardItem{Kind::Resource, PlayerPowerDefine::POWER_prestigeLevel, level.num("reqPrestigeLv")});
  for (const RewardItem& item : priceOfScience(level)) all.emplace_back(item);
  return all;
}

std::vector<RewardItem> Requirement::priceOf(Row level) {
  std::vector<RewardItem> price;
  for (const Requirement& requirement : forPlayer(level))
    if (!requirement.isLevel()) price.push_back(requirement.needed);
  return price;
}

std::vector<RewardItem> Requirement::priceOfScience(Row level) {
  return sciencePrice(level, proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_519));
}

void RequirementRow::show(const Requirement& requirement) {
  const RewardItem& item = requirement.needed;
  bool isLevel = requirement.isLevel();
  bool isMet = requirement.isMet();
  auto text = [&](int64_t n) {
    return isLevel ? TextWords::get(Words::level, n) : StringUtils::formatNumberByK(double(n));
  };
  Color color = ColorUtils::enoughColor(isMet);

  RewardItem stock{item.power, item.typeid_, requirement.owned};                    // the icon's tip shows the stock
  UIIcon::on(icon).updateData(stock, {.showNum = false, .isTouchable = !isLevel});  // a level has no tip
  name.setText(isLevel ? BuildingConfig::name(item.typeid_)
                       : RewardManager::getConfigByPowerAndID(item.power, item.typeid_).name);

  const std::string owned =
      isLevel ? text(requirement.owned)
              : StringUtils::formatHeldAgainst(requirement.owned, item.num, StringUtils::formatNumberByK);
  need.setText(text(item.num));
  ownedTxt.setText(owned);
  ownedTxt.setColor(color);

  mark.setText(isMet ? "√" : "×");
  mark.setColor(color);
}

void RequirementRow::showPaid() {
  ownedTxt.setText("");
  mark.setText("√");
  mark.setColor(ColorUtils::commonColor::Green);
}
