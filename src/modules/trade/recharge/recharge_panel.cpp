#include "modules/trade/recharge/recharge_panel.h"

#include <fmt/format.h>

#include "component/screen/basic_module.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/rich_label.h"
#include "framework/config_data_manager.h"
#include "game/charge_goods.h"
#include "game/game_config.h"
#include "game/global_config.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/player/real_name_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/say.h"
#include "game/sdk_manager.h"
#include "game/words.h"
#include "platform/scene/touch_area.h"

namespace {

constexpr int kGoldPerYuan = ChargeGoods::goldPerYuan;

// The server limits some players (getIsPunish): without a real name they can't pay, and minors have to stay below a
// daily sum.
bool isAllowedOrSay(int yuan) {
  const auto& realName = proxy<RealNameProxy>();
  const auto& info = realName.getRealNameInfo();
  const bool isLimited = GameConfig::run().isOpenRealNameVerify.value_or(false) && realName.getIsPunish();
  if (!isLimited || !info) return true;

  if (info->state == RealNameInfo::NOT_REGISTERED) {
    say(461021);  // 请先完成实名认证，再进行充值
    return false;
  }

  const int64_t goldToday = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_today_charge);
  const int64_t yuanToday = goldToday / kGoldPerYuan;
  if (info->state == RealNameInfo::MINOR && yuan + yuanToday >= realName.getMaxDailyCharge()) {
    say(461020);  // 今日可充值额度不足，未成年人请适度消费
    return false;
  }
  return true;
}

}  // namespace

RechargePanel::RechargePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("recharge");
  setText("vip/vipBtn", TextWords::get(1505));  // VIP特权
  onTap(find("vip/vipBtn"), &RechargePanel::onVip);
  find("vip/vipBtn")->setVisible(SDKManager::hasWebPages());

  std::vector<RewardItem> gifts(GlobalConfig::FirstRechargeReward.begin(), GlobalConfig::FirstRechargeReward.end());
  ComponentUtils::renderRewards(firstGift_, gifts);

  listen(AppEvent::PROXY_UPDATE_RECHARGE_INFO, &RechargePanel::draw);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &RechargePanel::onRole);
}

void RechargePanel::onRole(const RoleInfoChange& change) {
  using Power = PlayerPowerDefine;
  if (change.mayConcern(Power::POWER_vipLevel) || change.mayConcern(Power::POWER_vipExp)) draw();
}

void RechargePanel::draw() {
  // The gift is shown here only to players without a VIP level, even if the activity still offers it.
  bool offersFirstGift = proxy<ActivityProxy>().isFirstCharge() && proxy<VipProxy>().getVipLevel() == 0;
  firstGift_.setVisible(offersFirstGift);
  constexpr float gap = 10;
  Node* partAbove = offersFirstGift ? &firstGift_ : &vipPart_;
  NodeUtils::adaptiveListView(list_, nullptr, partAbove, gap);  // down to the screen's edge

  drawVip();
  auto tiers = ConfigDataManager::filter(ConfigData::ChargeConfig, {});
  std::ranges::stable_sort(tiers, std::greater(), [](const Row& tier) { return tier.num("limit"); });
  fillCells(list_, tiers, &RechargePanel::drawTier);
}

void RechargePanel::drawVip() {
  constexpr Color goldColor = color(0xeebb11);
  int level = proxy<VipProxy>().getVipLevel();
  bool isHighest = level >= VipProxy::getMaxVIPLv();
  int64_t experience = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_vipExp);
  int64_t needed = VipProxy::getExperience(level + 1);

  setText("vip/badge/num", fmt::format("VIP{}", level));
  setText("vip/highestTxt", isHighest ? TextWords::get(Words::topVip) : "");
  for (const char* part : {"vip/bar", "vip/infoTxt"}) find(part)->setVisible(!isHighest);

  ProgressBar& bar = find("vip/bar/bar");
  bar.setProgress(experience, needed);
  setText("vip/bar/num", fmt::format("{}/{}", experience, needed));

  const int64_t missing = std::max<int64_t>(0, needed - experience);
  const RichLine info{{TextWords::get(1514)},  // 再充值
                      {std::to_string(missing), goldColor},
                      {TextWords::get(1515)},                         // 元宝即可成为
                      {TextWords::get(1516, level + 1), goldColor}};  // VIP{}
  RichLabel::on(find("vip/infoTxt")).setString({info});
}

void RechargePanel::drawTier(Cell& cell, const Row& tier) {
  int yuan = tier.num("limit");
  int gold = yuan * kGoldPerYuan;
  bool isDouble = proxy<RoleProxy>().isDoubleByLimit(yuan);

  TextureManager::updateImageView(cell.picture, fmt::format("images/recharge/{}.png", tier.num("icon")));
  cell.doubleMark.setVisible(isDouble);
  cell.gold.setText(fmt::format("{}{}", gold, TextWords::get(Words::gold)));
  cell.bonus.setText(TextWords::get(1517, isDouble ? gold : tier.num("restore")));  // 赠{}元宝
  cell.price.setText(fmt::format("￥{}", yuan));

  onGuardedTap(cell.root, &RechargePanel::onTier, yuan);
  onGuardedTap(cell.price, &RechargePanel::onTier, yuan);
  for (Node* part : std::initializer_list<Node*>{&cell.root, &cell.price})
    part->dropPressIfChanged({.key = {isDouble}});
}

void RechargePanel::onVip() { SDKManager::showWebHtmlView("html/vip.html"); }

void RechargePanel::onTier(int yuan) {
  if (isAllowedOrSay(yuan)) SDKManager::charge(yuan, GameConfig::chargeTypeNormal);
}
