#include "game/modules/trade.h"
#include "modules/subjects.h"
#include "modules/trade/gift_bag/gift_bag_module.h"
#include "modules/trade/recharge/recharge_module.h"
#include "modules/trade/shop/shop_module.h"
#include "modules/trade/vip_supply/vip_supply_module.h"

void addTradeModules(ModuleRegistry& modules) {
  // One line for each screen.
  modules.add<RechargeModule>(Modules::RechargeModule);
  modules.add<ShopModule>(Modules::ShopModule);
  modules.add<GiftBagModule>(Modules::GiftBagModule);
  modules.add<VipSupplyModule>(Modules::VipSupplyModule);
}
