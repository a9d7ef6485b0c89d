#include "component/widget/trade/ui_recharge.h"

#include "component/widget/component_utils.h"
#include "game/global_config.h"
#include "game/module_jump_manager.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/proxy/start/system_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

void UIRecharge::show() { open<UIRecharge>("UIRecharge"); }

bool UIRecharge::canPayOrSay(int64_t gold) {
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold) >= gold) return true;
  show();
  return false;
}

UIRecharge::UIRecharge(Node& layout) : TopPopup(layout) {
  frame_.setTitle(TextWords::get(337));  // 元宝不足
  onGuardedTap(find("rechargeBtn"), &UIRecharge::onRecharge);
  // The gold for which the player has paid before may come while this is open.
  MsgCenter::addEventListener(AppEvent::PROXY_SYSTEM_CHARGESUCESS, handler(this, &UIRecharge::close));
  update();
}

void UIRecharge::update() {
  bool isFirst = proxy<ActivityProxy>().isFirstCharge();
  find("first")->setVisible(isFirst);
  find("vip")->setVisible(!isFirst);
  if (isFirst) {
    showGifts();
  } else {
    showVip();
  }
}

void UIRecharge::showGifts() {
  const auto& gifts = GlobalConfig::FirstRechargeReward;
  ComponentUtils::renderRewards(find("first"), {gifts.begin(), gifts.end()});
}

void UIRecharge::showVip() {
  int level = proxy<VipProxy>().getVipLevel();
  bool isHighest = level >= VipProxy::getMaxVIPLv();
  auto badge = [](int number) { return "VIP" + std::to_string(number); };
  setText("vip/badge/num", badge(level));
  find("vip/next")->setVisible(!isHighest);
  if (isHighest) return setText("vip/line1", TextWords::get(Words::topVip));

  int64_t experience = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_vipExp);
  int64_t missing = std::max<int64_t>(0, VipProxy::getExperience(level + 1) - experience);
  setText("vip/line1", TextWords::get(1501, missing));  // 再获{}点VIP经验，即可升至

  setText("vip/next/badge/num", badge(level + 1));
  setText("vip/next/line2", TextWords::get(1502) + " ×1");  // 立得VIP礼包
  // 开启VIP / 级的全部特权
  setText("vip/next/line3", TextWords::get(1503) + std::to_string(level + 1) + TextWords::get(1504));
}

void UIRecharge::onRecharge() {
  ModuleJumpManager::toRecharge();
  close();
}
