#include "game/proxy/player/unlocked.h"

#include <fmt/core.h>

#include <cstdlib>
#include <set>

#include "framework/config_data_manager.h"
#include "game/effect_queue_manager.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/local_db_manager.h"
#include "game/modules/guide.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/events/charge_card_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"

namespace {

std::string keyOf(OpensBy kind) { return fmt::format("announced{}", int(kind)); }

// Some functions open without a word.
void play(const UnlockOpen& opened, const EffectTurn& turn) {
  const auto [kind, level, waiting] = opened;
  if (ConfigDataManager::find(ConfigData::NewFunctionOpenConfig,
                              {{"need", level}, {"type", int(kind)}, {"windowShow", 1}}))
    GameUi::current().openModule(Modules::UnlockModule, {kind, level, turn});
  else
    rememberAnnounced(opened);
  if (kind != OpensBy::ROLE_LEVEL) return;
  if (level == levelOf(FunctionId::TAVERN) || level == levelOf(FunctionId::FEAST))
    proxy<RedPointProxy>().check(RedPointType::PUB);
  if (level == levelOf(FunctionId::WEEK_CARD)) MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_WEEKCARD_UPDATE);
}

}  // namespace

void rememberAnnounced(const UnlockOpen& seen) { LocalDBManager::setValueForKey(keyOf(seen.openType), seen.openLevel); }

void announceUnlocked(OpensBy kind, int before, int now) {
  if (!LocalDBManager::getValueForKey(keyOf(kind))) rememberAnnounced({kind, before});
  std::set<int> levels;  // that open something
  for (Row row : ConfigDataManager::filter(ConfigData::NewFunctionOpenConfig, {{"type", int(kind)}}))
    if (int need = row.num("need"); need > before && need <= now) levels.insert(need);
  for (int level : levels)
    EffectQueueManager::addEffect(
        EffectQueueType::UNLOCK,
        handler([opened = UnlockOpen{kind, level}](const EffectTurn& turn) { play(opened, turn); }));
}

void announceMissed() {
  const auto& city = proxy<BuildingProxy>();
  for (auto [kind, level] :
       {std::pair(OpensBy::ROLE_LEVEL, GameConfig::run().level), std::pair(OpensBy::COMMAND_LEVEL, city.getCommandLv()),
        std::pair(OpensBy::BARRACKS_LEVEL, city.getBuildingMaxLvByType(BuildingTypeConfig::BARRACK).level)}) {
    auto seen = LocalDBManager::getValueForKey(keyOf(kind));
    announceUnlocked(kind, seen ? std::atoi(seen->c_str()) : level, level);
  }
}
