// The rankings of the legions' war: players by their victories, and legions.
#pragma once
#include "component/screen/page_of.h"
#include "component/screen/screen_of.h"
#include "component/widget/ui_tab_control.h"
#include "component/widget/war/rank_row.h"
#include "game/proxy/war/legion_war_proxy.h"

class WarlordsRankPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "WarlordsRankPanel";
  explicit WarlordsRankPanel(const PanelPlace& place);

 private:
  UITabControl tabs{*this};
};

class WarlordsRankList : public BasicPanel {
 protected:
  WarlordsRankList(const PanelPlace& place, bool ofLegions);

 private:
  void onShowHandler() override;
  void onRanks(const LegionWarRanks& ranks);
  void draw(WarRankRow& row, const LegionWarRankInfo& info);
  int valueOf(const LegionWarRankInfo& info) const { return ofLegions_ ? info.memberNum : info.wins; }
  void onReward();

  bool ofLegions_;
  std::optional<int> rewards_;  // rankingreward of CRankingRewardConfig
};
using WarlordsRankPerPanel = PageOf<WarlordsRankList, "WarlordsRankPerPanel", false>;
using WarlordsRankLegionPanel = PageOf<WarlordsRankList, "WarlordsRankLegionPanel", true>;

using WarlordsRankModule =
    ScreenOf<ModuleShowType::NONE, WarlordsRankPanel, WarlordsRankPerPanel, WarlordsRankLegionPanel>;
