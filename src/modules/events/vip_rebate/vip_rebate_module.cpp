#include "modules/events/vip_rebate/vip_rebate_module.h"

#include <fmt/format.h>

#include "component/widget/claim_button.h"
#include "component/widget/component_utils.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_tip.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/module_jump_manager.h"
#include "game/modules.h"
#include "game/reward_manager.h"
#include "game/text_words.h"

namespace {

std::string timeOf(const LimitActivityInfo* activity) {
  return activity ? TimeUtils::getLimitActFormatTimeString(activity->startTime, activity->endTime) : "";
}

}  // namespace

VipRebateModule::VipRebateModule() : ActivityModule(ActivityDefine::ACTIVITY_CONDITION_VIP_GO_TYPE) {
  panels<VipRebatePanel, VipRebateMainPanel, VipGrandTotalPanel>();
  listen(AppEvent::PROXY_UPDATE_VIPREBATEVIEW, &VipRebateMainPanel::draw);
  listen(AppEvent::PROXY_UPDATE_VIPREBATEVIEW, &VipGrandTotalPanel::draw);
}

VipRebatePanel::VipRebatePanel(const PanelPlace& place) : BasicPanel(place) {
  frame().setTitleImg("vipRebate");
  frame().setBgType(ModulePanelBgType::ACTIVITY);
  frame().setHelpHandle(handler(this, &VipRebatePanel::onHelp));
  tabs.add<VipRebateMainPanel>(TextWords::get(230121));
  tabs.add<VipGrandTotalPanel>(TextWords::get(230125));
}
void VipRebatePanel::onHelp() { UITip::showTexts(230121, 230126, {230121, 230125}); }

// ---- by the day

VipRebateMainPanel::VipRebateMainPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("rechargeBtn"), &VipRebateMainPanel::onRecharge);
}
void VipRebateMainPanel::onRecharge() { ModuleJumpManager::jump(Modules::RechargeModule, "RechargePanel"); }
void VipRebateMainPanel::draw() {
  const auto& owner = module<VipRebateModule>();
  setText("top/timeTxt", timeOf(owner.activity()));
  setText("top/numTxt", std::to_string(owner.record().num));
  rows(find("list"), owner.record().vipgoinfo, &VipRebateMainPanel::drawTier);
}
void VipRebateMainPanel::drawTier(Line& line, const VipRebateTier& tier, int) {
  Row row = ConfigDataManager::find(ConfigData::VipGoConfig, tier.effctid);
  const auto& rewards = row.cells<int>("reward");
  if (auto shown = RewardManager::getRewardConfigById(rewards.empty() ? 0 : rewards[0])) {
    UIIcon& icon = UIIcon::on(line.icon);
    icon.updateData(*shown);
    icon.writeName(line.name);
  }
  line.charge.setText(TextWords::get(230127, row.num("charge")));
  bool isReached = module<VipRebateModule>().record().num >= row.num("charge");
  showClaim(line.takeBtn, claimOf(isReached, tier.isGet == 1), greyClaim);
  onTap(line.takeBtn, &VipRebateMainPanel::onTake, tier.effctid);
}
void VipRebateMainPanel::onTake(int tier) {
  proxy<VipRebateProxy>().take(module<VipRebateModule>().activityId(), tier);
}

// ---- for all

VipGrandTotalPanel::VipGrandTotalPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("takeBtn"), &VipGrandTotalPanel::onTake);
  onTap(find("rechargeBtn"), &VipGrandTotalPanel::onRecharge);
}
void VipGrandTotalPanel::onRecharge() { ModuleJumpManager::jump(Modules::RechargeModule, "RechargePanel"); }
void VipGrandTotalPanel::draw() {
  const auto& owner = module<VipRebateModule>();
  Row tier = VipRebateProxy::totalTier();
  int need = tier.num("charge"), has = owner.record().allnum;
  setText("top/timeTxt", timeOf(owner.activity()));
  setText("top/numTxt", std::to_string(has));
  setText("bar/num", fmt::format("{}/{}", has, need));
  ProgressBar& bar = find("bar/bar");
  bar.setPercent(std::min(100.f, 100 * float(has) / float(std::max(1, need))));
  setText("rewards/chargeTxt", TextWords::get(230128, need));
  ComponentUtils::renderRewards(find("rewards"), RewardManager::rewardGroupToArray(tier.cells<int>("reward")), 4);
  showClaim(find("takeBtn"), claimOf(has >= need, owner.record().allnumGet == 1), greyClaim);
}
void VipGrandTotalPanel::onTake() {
  proxy<VipRebateProxy>().take(module<VipRebateModule>().activityId(), VipRebateProxy::totalTier().num("ID"));
}
