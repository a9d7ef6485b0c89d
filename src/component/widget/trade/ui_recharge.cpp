#include "component/widget/trade/ui_recharge.h"

#include "component/widget/component_utils.h"
#include "game/game_config.h"
#include "game/global_config.h"
#include "game/module_jump_manager.h"
#include "game/modules.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/text_words.h"

bool UIRecharge::canPay(int64_t gold) {
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold) >= gold) return true;
  open<UIRecharge>("UIRecharge");
  return false;
}

void UIRecharge::ask(int64_t gold, MessageBox question) {
  question.onOk = handler([gold, buy = question.onOk] {
    if (buy && canPay(gold)) buy();
  });
  GameUi::current().showMessageBox(question);
}

void UIRecharge::confirm(int64_t gold, const std::string& question, const Handler<void()>& buy) {
  if (canPay(gold))
    ask(gold, {.content = question, .onOk = buy, .gameSettingKey = std::string(GameConfig::PAYTWOCONFIRM)});
}

UIRecharge::UIRecharge(Node& layout) : TopPopup(layout) {
  frame.setTitle(TextWords::get(337));
  onTap(find("rechargeBtn"), &UIRecharge::onRecharge);
}

void UIRecharge::onRecharge() {
  ModuleJumpManager::jump(std::string(Modules::RechargeModule.name), "RechargePanel");
  close();
}
