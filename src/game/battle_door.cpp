#include "game/battle_door.h"

#include "game/game_ui.h"
#include "game/module_config.h"
#include "game/modules/events.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/legion_war_proxy.h"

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
  if (isUnknown) return GameUi::current().openModule(Modules::WorldBossModule);
  if (!proxy<RoleProxy>().isOpenOrSay(getModuleConfig(door->module).function)) return;

  if (kind != ServerAction::LEGION_WAR) return GameUi::current().openModule({std::string(door->module)});
  // The legion war's state decides which screen opens.
  if (proxy<RoleProxy>().hasLegionOrSay()) proxy<LegionWarProxy>().openScreen();
}
