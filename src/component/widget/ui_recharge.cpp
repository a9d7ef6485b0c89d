#include "component/widget/ui_recharge.h"

#include "component/screen/game_layer.h"
#include "game/module_jump_manager.h"
#include "game/modules.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"

bool UIRecharge::canPay(int64_t gold) {
  constexpr auto name = "UIRecharge";
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold) >= gold) return true;
  Node& layer = GameLayer::current().getLayer(ModuleLayer::UI_TOP_LAYER);
  if (Node* last = layer.child(name)) last->removeFromParent();
  Node& layout = layer.addChild(popUp(load(name)), UI_Z_ORDER_12).find(name);
  layout.as<UIRecharge>();
  return false;
}

UIRecharge::UIRecharge(Node& layout) : BasicComponent(layout) {
  frame.setTitle(TextWords::get(337));
  onTap(find("rechargeBtn"), &UIRecharge::onRecharge);
}

void UIRecharge::onRecharge() {
  ModuleJumpManager::jump(std::string(Modules::RechargeModule.name), "RechargePanel");
  close();
}
