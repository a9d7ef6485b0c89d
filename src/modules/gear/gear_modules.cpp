#include "game/modules.h"
#include "modules/gear/equip/equip_module.h"
#include "modules/gear/equip_img/equip_img_module.h"
#include "modules/gear/equip_soul/equip_soul_module.h"
#include "modules/gear/lottery_equip/lottery_equip_module.h"
#include "modules/subjects.h"

void addGearModules(ModuleRegistry& modules) {
  // A line for each.
  modules.add<EquipImgModule>(Modules::EquipImgModule);
  modules.add<EquipModule>(Modules::EquipModule);
  modules.add<EquipSoulModule>(Modules::EquipSoulModule);
  modules.add<LotteryEquipModule>(Modules::LotteryEquipModule);
}
