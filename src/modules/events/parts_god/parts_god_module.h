// The ordnance forging: a tab with the forge, and one with the ranking of those who forged most.
#pragma once
#include "game/proxy/events/parts_god_proxy.h"
#include "modules/events/activity_rank_tab.h"

class PartsGodModule : public ActivityModule {
 public:
  PartsGodModule();
  std::optional<int64_t> points() const override { return proxy<ForgingProxy>().getScore(activityId()); }
};

class PartsGodCreatePanel : public RankedActivityPanel {
 public:
  static constexpr auto NAME = "PartsGodCreatePanel";
  explicit PartsGodCreatePanel(const PanelPlace& place);
};

using PartsGodRankPanel = PageOf<ActivityRankTab, "PartsGodRankPanel">;
