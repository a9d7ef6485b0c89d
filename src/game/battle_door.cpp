#include "game/battle_door.h"

#include "game/module_jump_manager.h"
#include "game/modules/events.h"
#include "game/modules/war.h"
#include "game/modules/world.h"

std::span<const BattleDoor> BattleDoor::all() {
  static constexpr BattleDoor doors[] = {{ServerAction::LEGION_WAR, "battlefield", Modules::WarlordsModule.name},
                                         {ServerAction::PROVINCIAL_EXAM, "keju", Modules::ProvincialExamModule.name},
                                         {ServerAction::PALACE_EXAM, "keju", Modules::PalaceExamModule.name},
                                         {ServerAction::REBELS, "dijunlaixi", Modules::RebelsModule.name},
                                         {ServerAction::WORLD_BOSS, "boss", Modules::WorldBossModule.name},
                                         {ServerAction::EMPEROR_CITY, "huangcheng", Modules::EmperorCityModule.name},
                                         {ServerAction::LORDCITY_BATTLE, "lordcity", Modules::LordCityModule.name}};
  return doors;
}

void BattleDoor::open(ServerAction kind) {
  auto door = std::ranges::find(all(), kind, &BattleDoor::kind);
  // For all that only a newer server has, the game opens the world boss.
  const bool isUnknown = door == all().end();
  ModuleJumpManager::jump(std::string(isUnknown ? Modules::WorldBossModule.name : door->module));
}
