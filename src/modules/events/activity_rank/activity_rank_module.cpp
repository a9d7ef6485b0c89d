#include "modules/events/activity_rank/activity_rank_module.h"

ActivityRankModule::ActivityRankModule() : ActivityModule(ANY_RANKED) {
  panels<ActivityRankPanel>();
  listen(AppEvent::PROXY_UPDATE_ACTIVITY_RANK, &ActivityRankPanel::updateView);
}
void ActivityRankPanel::updateView() {
  if (activity()) rank.show(*activity(), {});
}
