#include "server/world.h"

void addActivityShopRules(World& world);       // modules 23, 41
void addBroadSealRules(World& world);          // module 23
void addChangeLuckRules(World& world);         // module 23
void addChargeCardRules(World& world);         // module 49
void addChargeShareRules(World& world);        // module 23
void addCollectBlessRules(World& world);       // module 23
void addConsortRules(World& world);            // module 23
void addCookingWineRules(World& world);        // module 23
void addDayRechargeRules(World& world);        // module 23
void addDayTurntableRules(World& world);       // module 23
void addEmperorAwardRules(World& world);       // module 23
void addExamRules(World& world);               // module 37
void addGeneralAndSoldierRules(World& world);  // module 23
void addJingJueCityRules(World& world);        // module 23
void addLegionRichRules(World& world);         // module 23
void addMartialTeachRules(World& world);       // module 23
void addPartsGodRules(World& world);           // module 23
void addPullBarRules(World& world);            // module 23
void addRechargeRebateRules(World& world);     // module 23
void addRedBagRules(World& world);             // module 23
void addRedPacketOfferRules(World& world);     // module 23
void addRichVillageRules(World& world);        // module 57
void addSmashEggRules(World& world);           // module 23
void addSpringSquibRules(World& world);        // module 23
void addTimetableRules(World& world);          // module 31
void addTurntableRules(World& world);          // module 23
void addVipBoxRules(World& world);             // module 23
void addVipRebateRules(World& world);          // module 23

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
  addTimetableRules(world);
}
