#include "server/world.h"

void addRedBagRules(World& world);         // 23
void addForgingRules(World& world);        // 23
void addChargeCardRules(World& world);     // 49
void addTurntableRules(World& world);      // 23
void addSoldierPieceRules(World& world);   // 23
void addTreasureHuntRules(World& world);   // 23
void addMartialRules(World& world);        // 23
void addLegionRichRules(World& world);     // 23
void addTimetableRules(World& world);      // 31
void addRedBagRules(World& world);         // 23
void addForgingRules(World& world);        // 23
void addRechargeAwardRules(World& world);  // 23
void addActivitySaleRules(World& world);   // 23, 41
void addTimetableRules(World& world);      // 31
void addRedBagRules(World& world);         // 23
void addForgingRules(World& world);        // 23
void addExamRules(World& world);           // 37
void addLotteryRules(World& world);        // 23
void addDiceRules(World& world);           // 57
void addFeastRules(World& world);          // 23
void addTimetableRules(World& world);      // 31

void addEventsRules(World& world) {
  // A line for each.
  addRedBagRules(world);
  addForgingRules(world);
  addChargeCardRules(world);
  addTurntableRules(world);
  addSoldierPieceRules(world);
  addTreasureHuntRules(world);
  addMartialRules(world);
  addLegionRichRules(world);
  addRechargeAwardRules(world);
  addActivitySaleRules(world);
  addExamRules(world);
  addLotteryRules(world);
  addDiceRules(world);
  addFeastRules(world);
  addTimetableRules(world);
}
