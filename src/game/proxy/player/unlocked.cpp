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

// What the device stores, so that the player reads of each opened function once.
struct Announcements {
  std::optional<int> notedLevel;  // functions that open up to this level are announced, or in the set below
  std::set<int> unreadFunctions;  // those that the player hasn't read of yet: rows of NewFunctionOpenConfig
};

Announcements readAnnouncements(OpensBy kind) {
  Announcements announcements;
  const std::string stored = LocalDBManager::getValueForKey(keyOf(kind)).value_or("");
  for (const std::string& digits : StringUtils::splitString(stored, " ")) {
    int number = std::atoi(digits.c_str());
    if (!announcements.notedLevel) {  // the level stands first
      announcements.notedLevel = number;
    } else {
      announcements.unreadFunctions.insert(number);
    }
  }
  return announcements;
}

void writeAnnouncements(OpensBy kind, const Announcements& announcements) {
  const std::string functions = fmt::format("{}", fmt::join(announcements.unreadFunctions, " "));
  LocalDBManager::setValueForKey(keyOf(kind), fmt::format("{} {}", announcements.notedLevel.value_or(0), functions));
}

void announce(OpensBy kind, int level, const EffectTurn& turn) {
  if (!functionsToTell({kind, level}).empty()) GameUi::current().openModule(Modules::UnlockModule, {kind, level, turn});

  if (kind != OpensBy::ROLE_LEVEL) return;
  if (level == levelOf(FunctionId::TAVERN) || level == levelOf(FunctionId::FEAST))
    proxy<RedPointProxy>().recount(RedPointType::PUB);
  if (level == levelOf(FunctionId::WEEK_CARD)) MsgCenter::sendNotification(AppEvent::PROXY_ACTIVITY_WEEKCARD_UPDATE);
}

void queueAnnouncements(OpensBy kind, const std::set<int>& levels) {
  for (int level : levels) {
    EffectQueueManager::addEffect(EffectQueueType::UNLOCK,
                                  handler([kind, level](const EffectTurn& turn) { announce(kind, level, turn); }));
  }
}

// Notes which functions the levels above `levelBefore` open. Returns all levels that open any, also those whose
// functions aren't announced.
std::set<int> noteOpened(OpensBy kind, int levelBefore, int levelNow) {
  std::set<int> levels;
  Announcements announcements = readAnnouncements(kind);
  for (Row function : ConfigDataManager::filter(ConfigData::NewFunctionOpenConfig, {{"type", int(kind)}})) {
    const int neededLevel = function.num("need");
    if (neededLevel <= levelBefore || neededLevel > levelNow) continue;
    levels.insert(neededLevel);
    const bool isAnnounced = function.num("windowShow") == 1;
    if (isAnnounced) announcements.unreadFunctions.insert(function.num("ID"));
  }

  announcements.notedLevel = std::max(announcements.notedLevel.value_or(levelBefore), levelNow);
  writeAnnouncements(kind, announcements);
  return levels;
}

}  // namespace

std::deque<Row> functionsToTell(const UnlockOpen& opened) {
  std::deque<Row> all;
  const std::set<int> unread = readAnnouncements(opened.openType).unreadFunctions;
  for (Row function : ConfigDataManager::filter(ConfigData::NewFunctionOpenConfig,
                                                {{"need", opened.openLevel}, {"type", int(opened.openType)}}))
    if (unread.contains(function.num("ID"))) all.push_back(function);
  return all;
}

void rememberAnnounced(Row function) {
  Announcements announcements = readAnnouncements(kindOf(function));
  const bool wasUnread = announcements.unreadFunctions.erase(function.num("ID")) > 0;
  if (wasUnread) writeAnnouncements(kindOf(function), announcements);
}

void announceUnlocked(OpensBy kind, int levelBefore, int levelNow) {
  const std::set<int> levels = noteOpened(kind, levelBefore, levelNow);
  queueAnnouncements(kind, levels);
}

void announceMissedFunctions() {
  const auto& role = proxy<RoleProxy>();
  const auto& city = proxy<BuildingProxy>();
  for (auto [kind, level] :
       {std::pair(OpensBy::ROLE_LEVEL, role.getRoleAttrInt(PlayerPowerDefine::POWER_level)),
        std::pair(OpensBy::COMMAND_LEVEL, city.getCommandLv()),
        std::pair(OpensBy::BARRACKS_LEVEL, city.getBuildingMaxLvByType(BuildingTypeConfig::BARRACK).level)}) {
    // On a new device nothing is noted yet. There the player has missed nothing.
    const int notedLevel = readAnnouncements(kind).notedLevel.value_or(level);
    noteOpened(kind, notedLevel, level);

    std::set<int> levels;
    for (int functionId : readAnnouncements(kind).unreadFunctions) {
      if (Row function = ConfigDataManager::find(ConfigData::NewFunctionOpenConfig, functionId))
        levels.insert(function.num("need"));
    }
    queueAnnouncements(kind, levels);
  }
}
