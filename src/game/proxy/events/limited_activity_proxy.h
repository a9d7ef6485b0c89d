// The limited activities that run, each with a screen of its own. What the player has done in them is kept by the
// models of their kinds (activity_records.h).
#pragma once
#include "framework/config_data.h"
#include "framework/table.h"
#include "game/proxy/events/activity_list.h"

struct LimitActivityInfo {
  int activityId = 0, uitype = 0;
  std::string name, info;
  int bgIcon = 0;
  // Its rows in the table of its kind and in that of rankings; rankId 0: it has no ranking.
  int effectId = 0, rankId = 0;
  int64_t startTime = 0, endTime = 0;
  int lestime = 0;       // seconds until it is withdrawn
  int ordnanceTime = 0;  // free forgings used today
  FIELDS(activityId, uitype, name, info, bgIcon, effectId, rankId, startTime, endTime, lestime, ordnanceTime)
};
// The limited activity whose screen is opened.
struct ActivityOpen {
  int activityId = 0;
};

namespace AppEvent {
inline constexpr Event<> PROXY_UPDATE_LIMIT;  // activities have begun or ended
}

// What the server is asked, and what it tells by itself. With the activities that have begun it also tells the first
// records of what the player does in them.
struct LimitedActivities {
  enum Command { LIMITED_LIST = 230002, CHANGED = 230009, BEGUN = 230011 };
};

class LimitedActivityProxy final
    : public ActivityList<LimitActivityInfo, LimitedActivities::LIMITED_LIST, LimitedActivities::BEGUN> {
 public:
  LimitedActivityProxy();
  void initSyncData(const Message& snapshot) override;
  void afterInitSyncData(const Message&) override { onActivitiesChanged(); }
  void resetCountSyncData() override { onActivitiesChanged(); }

  const std::vector<LimitActivityInfo>& getLimitActivityInfo() const { return activities_; }
  // The activity of this kind that runs, or else one that is over but still listed; null if there is none.
  const LimitActivityInfo* getLimitActivityDataByUitype(int uitype) const;
  const LimitActivityInfo* getLimitActivityInfoById(int activityId) const { return findActivity(activityId); }
  bool isLimitActivityOpen(int activityId) const;
  // The rules of an activity: the row of its kind's table that it names. None once it is withdrawn.
  Row getRules(int activityId) const;
  // Whether the tables have the activity's rules. A newer server also opens activities whose rules they lack: there
  // everything would seem to be free.
  bool isKnown(const LimitActivityInfo& activity) const;
  bool isKnownOrSay(const LimitActivityInfo& activity) const;
  // The price in gold of a number of tries at once: the column names prices as [[1, 60], [10, 540]].
  static int getPrice(const Row& rules, std::string_view column, int times);
  // The screen to which an activity's item leads. The item's row names a screen and a kind of activity (`uitype`).
  // While an activity with the named screen is listed, the item leads there, else to the screen of that kind. Empty if
  // neither is listed.
  std::string_view getRunningScreen(std::string_view namedScreen, int uitype) const;
  // Opens the activity's screen.
  static void onOpenActivityModule(const LimitActivityInfo& activity, const std::string& panelName = {});

 private:
  void onActivitiesChanged() override;
  void awaitNextEnd();
};
