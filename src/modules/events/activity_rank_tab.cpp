#include "modules/events/activity_rank_tab.h"

ActivityRankTab::ActivityRankTab(const PanelPlace& place) : BasicPanel(place, "ActivityRankTab") {
  listen(AppEvent::PROXY_UPDATE_ACTIVITY_RANK, &ActivityRankTab::onRanking);
}
void ActivityRankTab::onShowHandler() {
  if (const LimitActivityInfo* activity = module<ActivityModule>().activity())
    rank.show(*activity, points(activity->activityId));
}
void ActivityRankTab::onRanking(int activityId) {
  if (activityId == module<ActivityModule>().activityId()) onShowHandler();
}
