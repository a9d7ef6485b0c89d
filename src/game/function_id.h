// What opens as the player and his city grow: the rows of NewFunctionOpenConfig that code asks for.
//
//   if (proxy<RoleProxy>().isOpenOrSay(FunctionId::SEASONS)) ...
#pragma once
#include "framework/config_data.h"
#include "framework/config_data_manager.h"

enum class FunctionId {
  NONE = 0,
  TAVERN = 5,
  EXPEDITION = 6,
  LEGION = 7,
  FEAST = 9,
  EXPLOIT_TASKS = 10,
  ORDNANCE = 12,
  SUPPORT = 17,  // the people's gifts
  WORLD_BOSS = 44,
  ADVISERS = 45,
  TREASURES = 46,
  TALENTS = 47,
  RANKS = 48,
  ACTIVITIES = 49,
  REBELS = 51,
  SEASONS = 52,
  WEEK_CARD = 54,
  LEVEL_UP_BY_HAND = 56,  // a button that raises the role's level
  LORD_CITIES = 57,
  EXPLOITS = 60,
  MAP_MILITARY = 61  // plans for the central plains
};

inline Row rowOf(FunctionId function) {
  return ConfigDataManager::find(ConfigData::NewFunctionOpenConfig, int(function));
}

// The level at which it opens: mostly the player's, for some that of a building.
inline int levelOf(FunctionId function) { return rowOf(function).num("need"); }
