#include "game/screen_ways.h"

#include "game/module_jump_manager.h"
#include "game/modules/events.h"
#include "game/modules/legion.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"
#include "game/proxy/world/bandit_dungeon_proxy.h"
#include "game/say.h"
#include "game/words.h"

bool ScreenWays::toTask(const Row& task) {
  const std::string module(task.text("jumpmodule", ""));
  const std::string panel(task.text("reaches", ""));
  const auto& role = proxy<RoleProxy>();
  if (module.empty()) return false;

  // A table without that column may still have a task in the legion's main screen.
  const char* const usualPage = module == Modules::LegionSceneModule.name ? "LegionRecommendPanel" : "";
  const std::string pageToJoin(task.text("withoutLegion", usualPage));
  if (!pageToJoin.empty() && !role.hasLegion())
    return role.isOpenOrSay(FunctionId::LEGION) && ModuleJumpManager::jump(Modules::LegionApplyModule, pageToJoin);

  if (module == Modules::WarlordsModule.name) {
    ModuleJumpManager::jump(module);
    return false;  // the war's screen opens with the server's answer
  }
  if (module == Modules::WorldBossModule.name &&
      !proxy<BattleActivityProxy>().getBattleActivityByType(ServerAction::WORLD_BOSS)) {
    say(Words::activityOverOrNotOpen);
    return false;
  }

  if (module == Modules::MapModule.name && panel == "BanditPanel") return toBandits(task.num("finishcond1", 0));
  if (module == Modules::GameActivityModule.name) return toGifts(task.num("finishcond1"));
  return ModuleJumpManager::jump(module, panel);
}

bool ScreenWays::toBandits(int level) {
  const auto& bandits = proxy<BanditDungeonProxy>();
  const auto camp = bandits.getOneBanditPosition(level);
  if (camp) {
    ModuleJumpManager::showTile(*camp);
  } else if (bandits.isAnyThere()) {
    say(351);  // 流寇正在休整，稍后再来
  } else {
    say(352);  // 流寇已经离去
  }
  return camp.has_value();
}

// The hall doesn't list an activity of which all is taken. It would open on its first page, which asks for a payment.
bool ScreenWays::toGifts(int activity) {
  const ActivityInfo* gifts = proxy<ActivityProxy>().getDataById(activity);
  if (gifts && !ActivityProxy::isActivityHide(*gifts))
    return ModuleJumpManager::jump(Modules::GameActivityModule, {activity});

  const bool comesEveryDay = gifts && gifts->resettime == 1;
  if (!gifts) {
    say(Words::activityOverOrNotOpen);
  } else if (comesEveryDay) {
    say(18013);  // 今日已领取
  } else {
    say(Words::taken);
  }
  return false;
}
