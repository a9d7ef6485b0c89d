// Who has done most in the battle for the selected lord city: members of the own legion, all players, and legions.
#pragma once
#include "component/screen/page_of.h"
#include "component/screen/screen_of.h"
#include "component/widget/ui_tab_control.h"
#include "component/widget/war/rank_row.h"
#include "game/proxy/war/lord_city_vote_proxy.h"

class LordCityRankPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LordCityRankPanel";
  explicit LordCityRankPanel(const PanelPlace& place);

 private:
  UITabControl tabs{*this};
};

class LordCityRankList : public BasicPanel {
 protected:
  LordCityRankList(const PanelPlace& place, bool ofLegions);

 private:
  using Rank = LordCityVoteProxy::Rank;
  void onShowHandler() override;
  bool onSide(const TabChoice& choice);
  void ask(Rank of);
  void draw();
  void drawRow(WarRankRow& row, const LordCityRankEntry& entry);
  void onReward();

  bool ofLegions_;
  Rank shown_ = Rank::MEMBERS;
  TabStrip& sides = TabStrip::on(find("sides"));
  ListView& list = find("list");
};
using LordCityRankSinglePanel = PageOf<LordCityRankList, "LordCityRankSinglePanel", false>;
using LordCityRankLegionPanel = PageOf<LordCityRankList, "LordCityRankLegionPanel", true>;

using LordCityRankModule =
    ScreenOf<ModuleShowType::LEFT, LordCityRankPanel, LordCityRankSinglePanel, LordCityRankLegionPanel>;
