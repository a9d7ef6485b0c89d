#include "modules/events/vip_rebate/vip_rebate_module.h"

#include <fmt/format.h>

#include "component/widget/claim_button.h"
#include "component/widget/component_utils.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_tip.h"
#include "framework/config_data_manager.h"
#include "game/reward_manager.h"
#include "game/text_words.h"
#include "game/words.h"

VipRebateModule::VipRebateModule() : ActivityModule(ActivityDefine::ACTIVITY_CONDITION_VIP_GO_TYPE) {
  addPanels<VipRebatePanel>();
}

VipRebatePanel::VipRebatePanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("vipRebate");
  frame().setBgType(ModulePanelBgType::ACTIVITY);
  frame().setHelpHandle(handler(this, &VipRebatePanel::onHelp));
  tabs_.add<VipRebateMainPanel>(TextWords::get(230121));  // 每日返利
  tabs_.add<VipGrandTotalPanel>(TextWords::get(230125));  // 累计大礼
}

void VipRebatePanel::onHelp() {
  constexpr int daily = 230121, total = 230125;  // 每日返利, 累计大礼: headings, each before its rules
  constexpr int lastRule = 230126;
  UITip::showTexts(daily, lastRule, Words::activityRules, {daily, total});
}

// ---- the daily rebates

VipRebateMainPanel::VipRebateMainPanel(const PanelPlace& place) : ActivityPanel(place) {
  onGuardedTap(find("rechargeBtn"), &VipRebateMainPanel::onRecharge);
  listen(AppEvent::PROXY_UPDATE_VIPREBATEVIEW, &VipRebateMainPanel::draw);
}

void VipRebateMainPanel::draw() {
  const auto& screen = module<VipRebateModule>();
  showPeriodWithoutCaption("top/timeTxt");
  setText("top/numTxt", std::to_string(screen.record().num));  // recharged today
  fillRows(find("list"), screen.record().vipgoinfo, &VipRebateMainPanel::drawTier);
}

void VipRebateMainPanel::drawTier(Line& line, const VipRebateTier& tier) {
  Row row = ConfigDataManager::find(ConfigData::VipGoConfig, tier.effctid);
  const auto& rewards = row.cells<int>("reward");
  if (auto firstReward = RewardManager::getRewardConfigById(rewards.empty() ? 0 : rewards[0]))
    UIIcon::on(line.icon).updateWithName(*firstReward, line.name);

  line.charge.setText(TextWords::get(230127, row.num("charge")));  // 今日充值达{}元宝
  bool isReached = module<VipRebateModule>().record().num >= row.num("charge");
  const bool isTaken = tier.isGet == 1;
  showClaim(line.takeBtn, claimOf(isReached, isTaken), greyClaim);
  onTap(line.takeBtn, &VipRebateMainPanel::onTake, tier.effctid);
}

void VipRebateMainPanel::onTake(int tierId) { proxy<VipRebateProxy>().take(activityId(), tierId); }

// ---- the rewards for all recharges together

VipGrandTotalPanel::VipGrandTotalPanel(const PanelPlace& place) : ActivityPanel(place) {
  onTap(find("takeBtn"), &VipGrandTotalPanel::onTake);
  onGuardedTap(find("rechargeBtn"), &VipGrandTotalPanel::onRecharge);
  listen(AppEvent::PROXY_UPDATE_VIPREBATEVIEW, &VipGrandTotalPanel::draw);
}

void VipGrandTotalPanel::draw() {
  const auto& screen = module<VipRebateModule>();
  Row tier = VipRebateProxy::totalTier();
  int need = tier.num("charge");
  int recharged = screen.record().allnum;

  showPeriodWithoutCaption("top/timeTxt");
  setText("top/numTxt", std::to_string(recharged));
  setText("bar/num", fmt::format("{}/{}", recharged, need));
  ProgressBar& bar = find("bar/bar");
  bar.setProgress(recharged, need);

  setText("rewards/chargeTxt", TextWords::get(230128, need));  // 活动期间共充值{}元宝，可得全部大礼
  ComponentUtils::renderRewards(find("rewards"), RewardManager::rewardGroupToArray(tier.cells<int>("reward")));
  showClaim(find("takeBtn"), claimOf(recharged >= need, screen.record().allnumGet == 1), greyClaim);
}

void VipGrandTotalPanel::onTake() { proxy<VipRebateProxy>().take(activityId(), VipRebateProxy::totalTier().num("ID")); }
