#include "modules/events/activity_rank_tab.h"

ActivityRankTab::ActivityRankTab(const PanelPlace& place) : ActivityPanel(place, "ActivityRankTab") {
  listen(AppEvent::PROXY_UPDATE_ACTIVITY_RANK, &ActivityRankTab::onRanking);
}
void ActivityRankTab::onShowHandler() {
  if (activity()) rank.show(*activity(), module<ActivityModule>().points());
}
void ActivityRankTab::onRanking(int activity) {
  if (activity == activityId()) onShowHandler();
}
