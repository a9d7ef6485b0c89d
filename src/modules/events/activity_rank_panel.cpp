#include "modules/events/activity_rank_panel.h"

ActivityRankPanel::ActivityRankPanel(const PanelPlace& place) : BasicPanel(place, "ActivityRankPanel") {
  listen(AppEvent::PROXY_UPDATE_ACTIVITY_RANK, &ActivityRankPanel::onRanking);
}
void ActivityRankPanel::onShowHandler() {
  if (const LimitActivityInfo* activity = module<ActivityModule>().activity())
    rank.show(*activity, points(activity->activityId));
}
void ActivityRankPanel::onRanking(int activityId) {
  if (activityId == module<ActivityModule>().activityId()) onShowHandler();
}
