// The timers that the server keeps for the player, as command 30000 tells of them.
#pragma once
#include <cstdint>
#include <vector>

#include "platform/core/fields.h"

// A timer's bigtype, and what smalltype and othertype then are.
struct TimerDefine {
  static constexpr int BUILDING_LEVEL_UP = 1;    // an upgrade: the building's type and index
  static constexpr int BUILD_CREATE = 2;         // an order: the building's index and the order's number
  static constexpr int BUILD_AUTO_LEVLE_UP = 3;  // time for automatic building: both are 0
  static constexpr bool isOfBuilding(int bigtype) { return bigtype == BUILDING_LEVEL_UP || bigtype == BUILD_CREATE; }
};

struct TimeInfo {
  int bigtype = 0, smalltype = 0, othertype = 0;
  int remainTime = 0;    // seconds
  int lestime = 0;       // the same, as the server last counted them
  int64_t lasttime = 0;  // when the timer ends
  // How many are ordered. While automatic building is off: the seconds that are left of it.
  int num = 0;
  int attr1 = 0;  // what is ordered
  int attr2 = 0;  // the seconds that the order alone takes
  int attr3 = 0;  // nothing reads it
  int64_t begintime = 0;
  int isReset = 0;  // 1: the client ignores this timer
  FIELDS(bigtype, smalltype, othertype, remainTime, lestime, lasttime, num, attr1, attr2, attr3, begintime, isReset)
};

// Without flags, the list is the game server's and holds all timers. A local server (game/local_server.h) sets them.
struct TimeList {
  std::vector<TimeInfo> timeInfos;
  int type = 0;  // nothing reads it
  // The list is the local server's own. It holds all timers of buildings, but not all others.
  bool fromClient = false;
  // The list is the game server's, without timers of buildings. While automatic building runs, it has these, too.
  bool fromSysServer = false;
  bool fromAllServer = false;   // the game server's whole list
  bool isAutoLeveling = false;  // automatic building runs
  FIELDS(timeInfos, type, fromClient, fromSysServer, fromAllServer, isAutoLeveling)
};
