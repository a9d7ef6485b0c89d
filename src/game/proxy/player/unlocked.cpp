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

Noted readNoted(OpensBy kind) {
  Noted noted;
  for (const std::string& kept :
       StringUtils::splitString(LocalDBManager::getValueForKey(keyOf(kind)).value_or(""), " ")) {
    int number = std::atoi(kept.c_str());
    if (!noted.upTo) {  // the level stands first
      noted.upTo = number;
    } else {
      noted.untold.insert(number);
    }
  }
  return noted;
}

void writeNoted(OpensBy kind, const Noted& noted) {
  LocalDBManager::setValueForKey(keyOf(kind),
                                 fmt::format("{} {}", noted.upTo.value_or(0), fmt::join(noted.untold, " ")));
}

void announce(OpensBy kind, int level, const EffectTurn& turn) {
  if (!functionsToTell({kind, level}).empty()) GameUi::current().openModule(Modules::UnlockModule, {kind, level, turn});

  if (kind != OpensBy::ROLE_LEVEL) return;
  if (level == levelOf(FunctionId::TAVERN) || level == levelOf(FunctionId::FEAST))
    proxy<RedPointProxy>().check(RedPointType::PUB);
  if (level == levelOf(FunctionId::WEEK_CARD)) MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_WEEKCARD_UPDATE);
}

void queue(OpensBy kind, const std::set<int>& levels) {
  for (int level : levels) {
    EffectQueueManager::addEffect(EffectQueueType::UNLOCK,
                                  handler([kind, level](const EffectTurn& turn) { announce(kind, level, turn); }));
  }
}

// Notes which functions the levels above `levelBefore` open. Returns all levels that open any, also those whose
// functions aren't announced.
std::set<int> noteOpened(OpensBy kind, int levelBefore, int levelNow) {
  std::set<int> levels;
  Noted noted = readNoted(kind);
  for (Row row : ConfigDataManager::filter(ConfigData::NewFunctionOpenConfig, {{"type", int(kind)}})) {
    if (int need = row.num("need"); need > levelBefore && need <= levelNow) {
      levels.insert(need);
      if (row.num("windowShow") == 1) noted.untold.insert(row.num("ID"));
    }
  }

  noted.upTo = std::max(noted.upTo.value_or(levelBefore), levelNow);
  writeNoted(kind, noted);
  return levels;
}

}  // namespace

std::deque<Row> functionsToTell(const UnlockOpen& opened) {
  std::deque<Row> all;
  const std::set<int> untold = readNoted(opened.openType).untold;
  for (Row row : ConfigDataManager::filter(ConfigData::NewFunctionOpenConfig,
                                           {{"need", opened.openLevel}, {"type", int(opened.openType)}}))
    if (untold.contains(row.num("ID"))) all.push_back(row);
  return all;
}

void rememberAnnounced(Row function) {
  Noted noted = readNoted(kindOf(function));
  if (noted.untold.erase(function.num("ID"))) writeNoted(kindOf(function), noted);
}

void announceUnlocked(OpensBy kind, int levelBefore, int levelNow) {
  queue(kind, noteOpened(kind, levelBefore, levelNow));
}

void announceMissedFunctions() {
  const auto& role = proxy<RoleProxy>();
  const auto& city = proxy<BuildingProxy>();
  for (auto [kind, level] :
       {std::pair(OpensBy::ROLE_LEVEL, role.getRoleAttrInt(PlayerPowerDefine::POWER_level)),
        std::pair(OpensBy::COMMAND_LEVEL, city.getCommandLv()),
        std::pair(OpensBy::BARRACKS_LEVEL, city.getBuildingMaxLvByType(BuildingTypeConfig::BARRACK).level)}) {
    noteOpened(kind, readNoted(kind).upTo.value_or(level), level);  // on a new device the player has missed nothing

    std::set<int> levels;
    for (int function : readNoted(kind).untold) {
      if (Row row = ConfigDataManager::find(ConfigData::NewFunctionOpenConfig, function))
        levels.insert(row.num("need"));
    }
    queue(kind, levels);
  }
}
