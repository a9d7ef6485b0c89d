#include "game/modules/gear.h"
#include "modules/gear/consigliere/consigliere_module.h"
#include "modules/gear/consigliere_img/consigliere_img_module.h"
#include "modules/gear/equip/equip_module.h"
#include "modules/gear/equip_img/equip_img_module.h"
#include "modules/gear/equip_soul/equip_soul_module.h"
#include "modules/gear/hero_trea_put/hero_trea_put_module.h"
#include "modules/gear/hero_trea_train/hero_trea_train_module.h"
#include "modules/gear/hero_trea_warehouse/hero_trea_warehouse_module.h"
#include "modules/gear/lottery_equip/lottery_equip_module.h"
#include "modules/gear/parts/parts_module.h"
#include "modules/gear/parts_strengthen/parts_strengthen_module.h"
#include "modules/gear/parts_warehouse/parts_warehouse_module.h"
#include "modules/subjects.h"

void addGearModules(ModuleRegistry& modules) {
  // One line for each screen.
  modules.add<ConsigliereImgModule>(Modules::ConsigliereImgModule);
  modules.add<ConsigliereModule>(Modules::ConsigliereModule);
  modules.add<EquipImgModule>(Modules::EquipImgModule);
  modules.add<EquipModule>(Modules::EquipModule);
  modules.add<EquipSoulModule>(Modules::EquipSoulModule);
  modules.add<HeroTreaPutModule>(Modules::HeroTreaPutModule);
  modules.add<HeroTreaTrainModule>(Modules::HeroTreaTrainModule);
  modules.add<HeroTreaWarehouseModule>(Modules::HeroTreaWarehouseModule);
  modules.add<LotteryEquipModule>(Modules::LotteryEquipModule);
  modules.add<PartsModule>(Modules::PartsModule);
  modules.add<PartsStrengthenModule>(Modules::PartsStrengthenModule);
  modules.add<PartsWarehouseModule>(Modules::PartsWarehouseModule);
}
