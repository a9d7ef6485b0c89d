// The rankings of the legions' war: players by their victories, and legions.
#pragma once
#include "component/screen/page_of.h"
#include "component/screen/screen_of.h"
#include "component/widget/ui_tab_control.h"
#include "component/widget/war/rank_row.h"
#include "component/widget/war/ranking_news.h"
#include "game/proxy/war/legion_war_proxy.h"

class WarlordsRankPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "WarlordsRankPanel";
  explicit WarlordsRankPanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};

class WarlordsRankList : public BasicPanel {
 protected:
  WarlordsRankList(const PanelPlace& place, RankOf whose);

 private:
  void onShowHandler() override;
  void update() override;
  void askRanking() const;
  void draw();
  void drawRow(WarRankRow& row, const LegionWarRankInfo& info);
  const std::optional<LegionWarRanks>& ranking() const;
  int valueOf(const LegionWarRankInfo& info) const { return whose_ == RankOf::LEGIONS ? info.memberNum : info.wins; }
  void onReward();

  RankOf whose_;
  RankingNews news_;
};
using WarlordsRankPerPanel = PageOf<WarlordsRankList, "WarlordsRankPerPanel", RankOf::PLAYERS>;
using WarlordsRankLegionPanel = PageOf<WarlordsRankList, "WarlordsRankLegionPanel", RankOf::LEGIONS>;

using WarlordsRankModule = ScreenOf<ModuleShowType::NONE, WarlordsRankPanel>;
