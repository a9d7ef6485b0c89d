// The timers that the server keeps for the player, as command 30000 tells of them.
#pragma once
#include <cstdint>
#include <vector>

#include "platform/core/fields.h"

struct TimerDefine {
  static constexpr int BUILDING_LEVEL_UP = 1;    // an upgrade, by the building's type and index
  static constexpr int BUILD_CREATE = 2;         // an order, by the building's index and its own number there
  static constexpr int BUILD_AUTO_LEVLE_UP = 3;  // time for automatic building, 0 and 0
};

struct TimeInfo {
  int bigtype = 0, smalltype = 0, othertype = 0;
  int remainTime = 0;    // seconds
  int lestime = 0;       // the same, as the server last counted them
  int64_t lasttime = 0;  // when the timer ends
  int num = 0;           // of what is ordered; seconds of automatic building kept while that is off
  int attr1 = 0;         // what is ordered
  int attr2 = 0;         // the seconds that the order alone takes
  int attr3 = 0;
  int64_t begintime = 0;
  int isReset = 0;  // 1: not to be counted
  FIELDS(bigtype, smalltype, othertype, remainTime, lestime, lasttime, num, attr1, attr2, attr3, begintime, isReset)
};

// Only a local server sets the flags. Without them, the list is the game server's and holds all timers.
struct TimeList {
  std::vector<TimeInfo> timeInfos;
  int type = 0;
  bool fromClient = false;  // the list is the local server's own, and holds all timers of buildings but not all others
  bool fromSysServer = false;  // the game server's list, without timers of buildings unless automatic building runs
  bool fromAllServer = false;  // the game server's list as it came
  bool isAutoLeveling = false;
  FIELDS(timeInfos, type, fromClient, fromSysServer, fromAllServer, isAutoLeveling)
};
