#include "game/screen_ways.h"

#include "game/battle_door.h"
#include "game/module_jump_manager.h"
#include "game/modules/legion.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/words.h"

bool ScreenWays::toTask(const Row& task) {
  std::string module(task.text("jumpmodule")), panel(task.text("reaches"));
  const auto& role = proxy<RoleProxy>();
  if (module.empty()) return false;
  if (module == Modules::WarlordsModule.name) {  // the war's screen opens with the server's answer
    BattleDoor::open(ServerAction::LEGION_WAR);
    return false;
  }
  if (module == Modules::WorldBossModule.name &&
      !proxy<BattleActivityProxy>().getBattleActivityByType(ServerAction::WORLD_BOSS)) {
    say(Words::activityOverOrNotOpen);
    return false;
  }
  if (module == Modules::MapMilitaryModule.name && !role.isOpenOrSay(FunctionId::MAP_MILITARY)) return false;
  if (module == Modules::LegionSceneModule.name && !role.hasLegion()) {
    if (!role.isOpenOrSay(FunctionId::LEGION)) return false;
    module = Modules::LegionApplyModule.name, panel = "LegionRecommendPanel";
  }
  return ModuleJumpManager::jump(module, panel);
}
