#include "game/screen_ways.h"

#include "game/module_jump_manager.h"
#include "game/modules.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/legion_war_proxy.h"
#include "game/say.h"

namespace {

struct Battle {
  ServerAction kind;
  std::string_view module;
  int needs = 0;  // a function that must be unlocked
};
constexpr Battle battles[] = {{ServerAction::PROVINCIAL_EXAM, Modules::ProvincialExamModule.name},
                              {ServerAction::PALACE_EXAM, Modules::PalaceExamModule.name},
                              {ServerAction::REBELS, Modules::RebelsModule.name},
                              {ServerAction::EMPEROR_CITY, Modules::EmperorCityModule.name},
                              {ServerAction::LORDCITY_BATTLE, Modules::LordCityModule.name, 57}};

}  // namespace

void ScreenWays::toBattle(ServerAction kind) {
  const auto& role = proxy<RoleProxy>();
  if (kind == ServerAction::LEGION_WAR) return role.hasLegion() ? proxy<LegionWarProxy>().open() : say(280139);
  auto battle = std::ranges::find(battles, kind, &Battle::kind);
  if (battle == std::end(battles)) return GameUi::current().openModule(Modules::WorldBossModule);
  if (!battle->needs || role.isFunctionUnLock(battle->needs))
    GameUi::current().openModule({.moduleName = std::string(battle->module)});
}

bool ScreenWays::toTask(const Row& task) {
  constexpr int legions = 7, exploits = 61;
  std::string module(task.text("jumpmodule")), panel(task.text("reaches"));
  const auto& role = proxy<RoleProxy>();
  if (module.empty()) return false;
  if (module == Modules::WarlordsModule.name) {  // its screen opens with the server's answer
    toBattle(ServerAction::LEGION_WAR);
    return false;
  }
  if (module == Modules::WorldBossModule.name &&
      !proxy<BattleActivityProxy>().getBattleActivityByType(ServerAction::WORLD_BOSS)) {
    say(249992);
    return false;
  }
  if (module == Modules::MapMilitaryModule.name && !role.isFunctionUnLock(exploits)) return false;
  if (module == Modules::LegionSceneModule.name && !role.hasLegion()) {
    if (!role.isFunctionUnLock(legions)) return false;
    module = Modules::LegionApplyModule.name, panel = "LegionRecommendPanel";
  }
  return ModuleJumpManager::jump(module, panel);
}
