// The timers that the server keeps for the player, as command 30000 tells of them.
#pragma once
#include <cstdint>
#include <vector>

#include "platform/core/fields.h"

// A timer's bigtype. Behind each stands what smalltype and othertype are.
struct TimerDefine {
  static constexpr int BUILDING_LEVEL_UP = 1;    // an upgrade: the building's type and index
  static constexpr int BUILD_CREATE = 2;         // an order: the building's index, and the order's number there
  static constexpr int BUILD_AUTO_LEVLE_UP = 3;  // time for automatic building: both 0
};

struct TimeInfo {
  int bigtype = 0, smalltype = 0, othertype = 0;
  int remainTime = 0;    // seconds
  int lestime = 0;       // the same, as the server last counted them
  int64_t lasttime = 0;  // when the timer ends
  int num = 0;           // of what is ordered; seconds of automatic building kept while that is off
  int attr1 = 0;         // what is ordered
  int attr2 = 0;         // the seconds that the order alone takes
  int attr3 = 0;         // nothing reads it
  int64_t begintime = 0;
  int isReset = 0;  // 1: the client ignores this timer
  FIELDS(bigtype, smalltype, othertype, remainTime, lestime, lasttime, num, attr1, attr2, attr3, begintime, isReset)
};

// Without flags, the list is the game server's and holds all timers. A local server (game/local_server.h) sets them.
struct TimeList {
  std::vector<TimeInfo> timeInfos;
  int type = 0;                 // nothing reads it
  bool fromClient = false;      // the local server's own list: all timers of buildings, but not all others
  bool fromSysServer = false;   // the game server's list without timers of buildings
  bool fromAllServer = false;   // the game server's whole list
  bool isAutoLeveling = false;  // automatic building runs: `fromSysServer` then holds all timers, too
  FIELDS(timeInfos, type, fromClient, fromSysServer, fromAllServer, isAutoLeveling)
};
