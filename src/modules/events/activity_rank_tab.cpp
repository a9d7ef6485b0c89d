#include "modules/events/activity_rank_tab.h"

#include "game/proxy/events/activity_rank_proxy.h"

ActivityRankTab::ActivityRankTab(const PanelPlace& place) : ActivityPanel(place, "ActivityRankTab") {
  listen(AppEvent::PROXY_UPDATE_ACTIVITY_RANK, &ActivityRankTab::onRanking);
}
void ActivityRankTab::onShowHandler() {
  points_ = module<ActivityModule>().points();
  if (activity()) rank.show(*activity(), points_);
}
// What was won just before the player came here may be told late.
void ActivityRankTab::update() {
  if (module<ActivityModule>().points() != points_) onShowHandler();
}
void ActivityRankTab::onRanking(int activity) {
  if (activity == activityId()) onShowHandler();
}
