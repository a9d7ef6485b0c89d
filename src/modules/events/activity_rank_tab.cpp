#include "modules/events/activity_rank_tab.h"

#include "game/proxy/events/activity_rank_proxy.h"

RankedActivityPanel::RankedActivityPanel(const PanelPlace& place, ModulePanelBgType ground)
    : ActivityPanel(place), ground_(ground) {
  tabs_.condition = handler(this, &RankedActivityPanel::onTab);
}

void RankedActivityPanel::onShowHandler() {
  tabs_.strip().setVisible(tabs_.indexOf(rankingPanel_), module<ActivityModule>().hasRanking());
}

// The ranking can't be read on the activity's picture, so its tab has none.
bool RankedActivityPanel::onTab(std::string_view panel) {
  if (!isIdleOrSay()) return false;
  frame().setBgType(panel == rankingPanel_ ? ModulePanelBgType::NONE : ground_);
  return true;
}

ActivityRankTab::ActivityRankTab(const PanelPlace& place) : ActivityPanel(place, "ActivityRankTab") {
  listen(AppEvent::PROXY_UPDATE_ACTIVITY_RANK, &ActivityRankTab::onRanking);
}

void ActivityRankTab::onShowHandler() {
  module<ActivityModule>().askRanking();  // the ranking that is known may be older than the player's points
  draw();
}

void ActivityRankTab::draw() {
  points_ = module<ActivityModule>().points();
  if (activity()) rank_.show(*activity(), points_);
}

// The server may tell only now of points that the player has won just before he came here.
void ActivityRankTab::update() {
  if (module<ActivityModule>().points() != points_) onShowHandler();
}

void ActivityRankTab::onRanking(int rankedActivityId) {
  if (rankedActivityId == activityId()) draw();
}
