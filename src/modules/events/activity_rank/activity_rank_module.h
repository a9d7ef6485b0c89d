// The ranking of a limited activity, without the activity's own screen.
#pragma once
#include "component/widget/events/ui_rank_panel.h"
#include "game/proxy/events/activity_rank_proxy.h"
#include "game/text_words.h"
#include "modules/events/activity_module.h"

class ActivityRankPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "ActivityRankPanel";
  explicit ActivityRankPanel(const PanelPlace& place) : ActivityPanel(place) {
    setTitle(TextWords::get(800026));  // 活动排行
    listen(AppEvent::PROXY_UPDATE_ACTIVITY_RANK, &ActivityRankPanel::updateView);
  }

 private:
  void onShowHandler() override { updateView(); }
  void updateView();
  UITabRankPanel rank_{*this, find("rank")};
};

using ActivityRankModule = ActivityScreenOf<ActivityModule::ANY_RANKED, ActivityRankPanel>;
