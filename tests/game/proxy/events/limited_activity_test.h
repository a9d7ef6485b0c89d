// The only limited activity that runs.
#pragma once
#include "game/proxy/army/army_test.h"
#include "game/proxy/player/red_point_proxy.h"

inline constexpr int kActivity = 7;  // its id

class LimitedActivityTest : public ArmyTest {
 protected:
  // `more` are further fields of the login snapshot: R"("list": [])".
  void logInWithActivity(int kind, const std::string& more = {}) {
    const Json activity{{"activityId", kActivity}, {"effectId", 1}, {"endTime", 9999999999}, {"uitype", kind}};
    logInWith({}, R"("limitActivitys": [)" + activity.dump() + "]" + (more.empty() ? "" : ", " + more));
  }
  static int badge() { return proxy<RedPointProxy>().getRedPointById(kActivity); }
};
