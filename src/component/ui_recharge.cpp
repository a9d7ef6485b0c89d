#include "component/ui_recharge.h"

#include "component/game_layer.h"
#include "component/panel_frame.h"
#include "game/global_config.h"
#include "game/module_jump_manager.h"
#include "game/modules.h"
#include "game/proxy/role_proxy.h"
#include "game/text_words.h"

bool UIRecharge::canPay(int64_t gold) {
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_gold) >= gold) return true;
}
