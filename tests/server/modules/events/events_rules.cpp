#include "server/world.h"

void addActivityShopRules(World& world);
void addBroadSealRules(World& world);
void addChangeLuckRules(World& world);
void addChargeCardRules(World& world);
void addChargeShareRules(World& world);
void addCollectBlessRules(World& world);
void addConsortRules(World& world);
void addCookingWineRules(World& world);
void addDayRechargeRules(World& world);
void addDayTurntableRules(World& world);
void addEmperorAwardRules(World& world);
void addExamRules(World& world);
void addGeneralAndSoldierRules(World& world);
void addJingJueCityRules(World& world);
void addLegionRichRules(World& world);
void addMartialTeachRules(World& world);
void addPartsGodRules(World& world);
void addPullBarRules(World& world);
void addRechargeRebateRules(World& world);
void addRedBagRules(World& world);
void addRedPacketOfferRules(World& world);
void addRichVillageRules(World& world);
void addSmashEggRules(World& world);
void addSpringSquibRules(World& world);
void addTurntableRules(World& world);
void addVipBoxRules(World& world);
void addVipRebateRules(World& world);

void addEventsRules(World& world) {
  // A line for each. The activity centre lists them in this order.
  addRedBagRules(world);
  addPartsGodRules(world);
  addChargeCardRules(world);
  addTurntableRules(world);
  addGeneralAndSoldierRules(world);
  addJingJueCityRules(world);
  addMartialTeachRules(world);
  addLegionRichRules(world);
  addDayRechargeRules(world);
  addEmperorAwardRules(world);
  addVipRebateRules(world);
  addRechargeRebateRules(world);
  addActivityShopRules(world);
  addVipBoxRules(world);
  addRedPacketOfferRules(world);
  addChargeShareRules(world);
  addExamRules(world);
  addSmashEggRules(world);
  addDayTurntableRules(world);
  addChangeLuckRules(world);
  addSpringSquibRules(world);
  addPullBarRules(world);
  addRichVillageRules(world);
  addCookingWineRules(world);
  addConsortRules(world);
  addBroadSealRules(world);
  addCollectBlessRules(world);
}
