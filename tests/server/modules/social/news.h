// What everybody hears in the chat when it happens: wars, towns that fall, champions, great prizes.
#pragma once
#include <array>

#include "server/world.h"

// Rows of NoticeConfig, which says where a tap on the line leads. world/talk.json has their words.
enum class News {
  ARENA_WON = 1,
  ARENA_HELD,
  RANK = 601,
  LEVEL = 1601,
  TAVERN = 1701,
  TOWN_TAKEN = 2101,
  TOWN_HELD,
  TOWN_WAR,
  TOWN_FREE,
  LEGION = 2201,
  LEGION_WAR_CALLS = 2601,
  LEGION_WAR_BEGINS,
  LEGION_WAR_WON,
  IMPERIAL_WAR = 2701,
  CAPITAL_HELD,
  CAPITAL_FREE,
  CAMP_TAKEN,
  CAMP_WON,
  EMPEROR,
  KING,
  ORDNANCE = 3104,
  BOSS = 3201,
  DAY_TURNTABLE = 3601,
  EMPEROR_AWARD = 3701,
  GIFT = 4101,
  VIP_BOX = 4201,
  SQUIBS = 4701,
  EGGS = 5101,
  WINE = 5201,
  LION = 5701,
  TREASURE_HUNT = 5801,
  REBELS = 6201,
  RICHES = 6301,
  LORD_WAR = 6701,
  LORD_CITY_TAKEN,
  LORD_CITIES_HELD
};

// The names fill the gaps in the line. There is a pause between two lines about others, so that people can talk, too: a
// few lines wait for their turn, and the rest are left out, as are repetitions within the hour. What is about the
// player or his legion is told at once.
void tellAll(World& world, News what, const std::array<std::string, 3>& names = {});
// The player has logged in and heard what was said before. Until the first login, tellAll() says nothing.
void beginNews(World& world);
