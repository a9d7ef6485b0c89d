#include "game/proxy/player/unlocked.h"

#include <fmt/ranges.h>

#include <cstdlib>
#include <set>

#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/effect_queue_manager.h"
#include "game/game_ui.h"
#include "game/local_db_manager.h"
#include "game/modules/guide.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/events/charge_card_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"

namespace {

std::string keyOf(OpensBy kind) { return fmt::format("announced{}", int(kind)); }

// What the device keeps: the level up to which opened functions are noted, and those of them that the player hasn't
// been told of yet.
struct Noted {
  std::optional<int> upTo;
  std::set<int> untold;
};

Noted noted(OpensBy kind) {
  Noted all;
  for (const std::string& kept :
       StringUtils::splitString(LocalDBManager::getValueForKey(keyOf(kind)).value_or(""), " ")) {
    int number = std::atoi(kept.c_str());
    if (!all.upTo) {  // it stands first
      all.upTo = number;
    } else {
      all.untold.insert(number);
    }
  }
  return all;
}

void keep(OpensBy kind, const Noted& all) {
  LocalDBManager::setValueForKey(keyOf(kind), fmt::format("{} {}", all.upTo.value_or(0), fmt::join(all.untold, " ")));
}

void play(OpensBy kind, int level, const EffectTurn& turn) {
  if (!functionsToTell({kind, level}).empty()) GameUi::current().openModule(Modules::UnlockModule, {kind, level, turn});
  if (kind != OpensBy::ROLE_LEVEL) return;
  if (level == levelOf(FunctionId::TAVERN) || level == levelOf(FunctionId::FEAST))
    proxy<RedPointProxy>().check(RedPointType::PUB);
  if (level == levelOf(FunctionId::WEEK_CARD)) MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_WEEKCARD_UPDATE);
}

void queue(OpensBy kind, const std::set<int>& levels) {
  for (int level : levels) {
    EffectQueueManager::addEffect(EffectQueueType::UNLOCK,
                                  handler([kind, level](const EffectTurn& turn) { play(kind, level, turn); }));
  }
}

// Notes which functions the levels above `before` open, and returns those levels, also where nothing is to be
// announced.
std::set<int> note(OpensBy kind, int before, int now) {
  std::set<int> levels;
  Noted all = noted(kind);
  for (Row row : ConfigDataManager::filter(ConfigData::NewFunctionOpenConfig, {{"type", int(kind)}})) {
    if (int need = row.num("need"); need > before && need <= now) {
      levels.insert(need);
      if (row.num("windowShow") == 1) all.untold.insert(row.num("ID"));
    }
  }
  all.upTo = std::max(all.upTo.value_or(before), now);
  keep(kind, all);
  return levels;
}

}  // namespace

std::deque<Row> functionsToTell(const UnlockOpen& opened) {
  std::deque<Row> all;
  const std::set<int> untold = noted(opened.openType).untold;
  for (Row row : ConfigDataManager::filter(ConfigData::NewFunctionOpenConfig,
                                           {{"need", opened.openLevel}, {"type", int(opened.openType)}}))
    if (untold.contains(row.num("ID"))) all.push_back(row);
  return all;
}

void rememberAnnounced(Row function) {
  Noted all = noted(kindOf(function));
  if (all.untold.erase(function.num("ID"))) keep(kindOf(function), all);
}

void announceUnlocked(OpensBy kind, int before, int now) { queue(kind, note(kind, before, now)); }

void announceMissedFunctions() {
  const auto& role = proxy<RoleProxy>();
  const auto& city = proxy<BuildingProxy>();
  for (auto [kind, level] :
       {std::pair(OpensBy::ROLE_LEVEL, role.getRoleAttrInt(PlayerPowerDefine::POWER_level)),
        std::pair(OpensBy::COMMAND_LEVEL, city.getCommandLv()),
        std::pair(OpensBy::BARRACKS_LEVEL, city.getBuildingMaxLvByType(BuildingTypeConfig::BARRACK).level)}) {
    note(kind, noted(kind).upTo.value_or(level), level);  // on a new device the player has missed nothing
    std::set<int> levels;
    for (int function : noted(kind).untold) {
      if (Row row = ConfigDataManager::find(ConfigData::NewFunctionOpenConfig, function))
        levels.insert(row.num("need"));
    }
    queue(kind, levels);
  }
}
