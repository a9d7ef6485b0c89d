#include "modules/events/activity_rank/activity_rank_module.h"

void ActivityRankPanel::updateView() {
  if (activity()) rank_.show(*activity());
}
