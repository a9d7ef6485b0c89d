#include "component/widget/trade/ui_recharge.h"

#include "component/widget/component_utils.h"
#include "game/game_config.h"
#include "game/global_config.h"
#include "game/module_jump_manager.h"
#include "game/modules/trade.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/text_words.h"
#include "platform/core/per_run.h"

namespace {

PerRun<std::optional<int64_t>> agreed;  // gold; while the question is asked once more

}  // namespace

bool UIRecharge::canPay(int64_t gold) {
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold) >= gold) return true;
  open<UIRecharge>("UIRecharge");
  return false;
}

void UIRecharge::ask(int64_t gold, MessageBox question, const Handler<void()>& again) {
  auto pay = [gold, buy = question.onOk] {
    if (buy && canPay(gold)) buy();
  };
  if (std::exchange(*agreed, {}).value_or(-1) >= gold) return pay();
  if (again)
    question.onOk = handler([gold, again] {
      *agreed = gold;
      again();
      agreed->reset();
    });
  else
    question.onOk = handler(pay);
  GameUi::current().showMessageBox(question);
}

void UIRecharge::confirm(int64_t gold, const std::string& question, const Handler<void()>& buy,
                         const Handler<void()>& again) {
  if (canPay(gold))
    ask(gold, {.content = question, .onOk = buy, .gameSettingKey = std::string(GameConfig::PAYTWOCONFIRM)}, again);
}

UIRecharge::UIRecharge(Node& layout) : TopPopup(layout) {
  frame.setTitle(TextWords::get(337));
  onTap(find("rechargeBtn"), &UIRecharge::onRecharge);
  bool isFirst = proxy<ActivityProxy>().isFirstCharge();
  find("first")->setVisible(isFirst);
  find("vip")->setVisible(!isFirst);
  isFirst ? showGifts() : showVip();
}

void UIRecharge::showGifts() {
  const auto& gifts = GlobalConfig::FirstRechargeReward;
  ComponentUtils::renderRewards(find("first"), {gifts.begin(), gifts.end()}, int(gifts.size()));
}
void UIRecharge::showVip() {
  int level = proxy<VipProxy>().getVipLevel();
  bool isHighest = level >= VipProxy::getMaxVIPLv();
  auto badge = [](int number) { return "VIP" + std::to_string(number); };
  int64_t has = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_vipExp);
  setText("vip/badge/num", badge(level));
  setText("vip/line1", isHighest
                           ? TextWords::get(1507)
                           : TextWords::get(1501, std::max<int64_t>(0, VipProxy::getExperience(level + 1) - has)));
  find("vip/next")->setVisible(!isHighest);
  if (isHighest) return;
  setText("vip/next/badge/num", badge(level + 1));
  setText("vip/next/line2", TextWords::get(1502) + " ×1");
  setText("vip/next/line3", TextWords::get(1503) + std::to_string(level + 1) + TextWords::get(1504));
}

void UIRecharge::onRecharge() {
  ModuleJumpManager::jump(Modules::RechargeModule, "RechargePanel");
  close();
}
