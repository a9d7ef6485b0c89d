#include "modules/trade/vip_supply/vip_supply_module.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/claim_button.h"
#include "component/widget/component_utils.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/module_jump_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/say.h"
#include "game/words.h"

VipSupplyPanel::VipSupplyPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("activity");
  for (int day = 1; day <= VipSupplyProxy::DAYS; ++day) onTap(days_[size_t(day - 1)].root, &VipSupplyPanel::onDay, day);
  onGuardedTap(payBtn_, &VipSupplyPanel::onPay);
  onGuardedTap(takeBtn_, &VipSupplyPanel::onTake);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &VipSupplyPanel::onRole);
  listen(AppEvent::PROXY_UPDATE_VIPSUPPLY_POINT, &VipSupplyPanel::draw);
  listen(AppEvent::PROXY_UPDATE_VIPSUPPLY_TIMECOMPLEC, &VipSupplyPanel::onEnd);
}

// Begins with the first gift that can be taken. If there is none, it begins with the last one that was taken.
void VipSupplyPanel::onShowHandler() {
  if (chosenDay_ != 0) return draw();
  const auto& supply = proxy<VipSupplyProxy>();

  chosenDay_ = 1;
  for (int day = 1; day <= VipSupplyProxy::DAYS; ++day) {
    if (supply.getState(day) == VipSupplyInfo::AHEAD) continue;
    chosenDay_ = day;
    if (supply.getState(day) == VipSupplyInfo::READY) break;
  }
  draw();
}

void VipSupplyPanel::onRole(const RoleInfoChange& change) {
  if (change.has(PlayerPowerDefine::POWER_vipLevel)) draw();
}

void VipSupplyPanel::draw() {
  constexpr Color grey{155, 155, 155};
  constexpr Color white{255, 255, 255};

  const auto& supply = proxy<VipSupplyProxy>();
  for (int i = 1; i <= VipSupplyProxy::DAYS; ++i) {
    Day& day = days_[size_t(i - 1)];
    int state = supply.getState(i);
    day.chest.setTint(state == VipSupplyInfo::TAKEN ? grey : white);
    day.chosenMark.setVisible(i == chosenDay_);
    day.glow.setVisible(state == VipSupplyInfo::READY);
    day.state.setVisible(state != VipSupplyInfo::AHEAD);
    if (state != VipSupplyInfo::AHEAD) {
      const char* picture = state == VipSupplyInfo::READY ? "images/vipSupply/14.png" : "images/vipSupply/15.png";
      TextureManager::updateImageView(day.state, picture);
    }
  }

  Row supplyRow = ConfigDataManager::find(ConfigData::SupplyRewardConfig, chosenDay_);
  ComponentUtils::renderRewards(gifts_, supplyRow.cells<RewardItem>("reward"));

  bool isVip = proxy<VipProxy>().getVipLevel() > 0;
  rechargeHint_.setVisible(!isVip);
  payBtn_.setVisible(!isVip);
  takeBtn_.setVisible(isVip);

  int state = supply.getState(chosenDay_);
  takeBtn_.setText(textOf(state == VipSupplyInfo::TAKEN ? Claim::TAKEN : Claim::READY));
  NodeUtils::setGray(takeBtn_, state != VipSupplyInfo::READY);  // a tap still says why not
  drawTime();
}

void VipSupplyPanel::drawTime() {
  time_.setText(TimeUtils::getStandardFormatTimeString(proxy<VipSupplyProxy>().getTime()));
}

void VipSupplyPanel::onEnd() {
  say(Words::activityOverOrNotOpen);
  module().hideSelf();
}

void VipSupplyPanel::onDay(int day) {
  chosenDay_ = day;
  draw();
}

void VipSupplyPanel::onPay() { ModuleJumpManager::toRecharge(); }

// The gift costs nothing, but players of the lowest VIP levels are asked all the same.
void VipSupplyPanel::onTake() {
  constexpr int notAskedFrom = 3;  // VIP level
  int state = proxy<VipSupplyProxy>().getState(chosenDay_);
  if (state == VipSupplyInfo::TAKEN) return say(230142);              // 这一日的补给已领取
  if (state == VipSupplyInfo::AHEAD) return say(230145, chosenDay_);  // 第{}日的补给尚未到领取时间

  if (proxy<VipProxy>().getVipLevel() >= notAskedFrom) {
    proxy<VipSupplyProxy>().take(chosenDay_);
  } else {
    Question::ask(this, &VipSupplyPanel::takeGiftOffer, chosenDay_);
  }
}

std::optional<Offer> VipSupplyPanel::takeGiftOffer(int day) const {
  if (proxy<VipSupplyProxy>().getState(day) != VipSupplyInfo::READY) return {};
  return Offer{.key = {day},
               .content = TextWords::get(230140, proxy<VipProxy>().getVipLevel()),  // 主公已是VIP{}，是否现在领取补给？
               .onYes = handler([day] { proxy<VipSupplyProxy>().take(day); })};
}
