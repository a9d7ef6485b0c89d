// Who has done most in the battle for a lord city: members of the own legion, all players, and legions.
#pragma once
#include "component/screen/page_of.h"
#include "component/widget/ui_tab_control.h"
#include "component/widget/war/rank_row.h"
#include "component/widget/war/ranking_news.h"
#include "game/proxy/war/lord_city_affairs_proxy.h"
#include "modules/war/lord_city/lord_city_lists.h"

class LordCityRankPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LordCityRankPanel";
  explicit LordCityRankPanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};

class LordCityRankList : public BasicPanel {
 protected:
  LordCityRankList(const PanelPlace& place, RankOf ranked);

 private:
  using Rank = LordCityAffairsProxy::Rank;
  void onShowHandler() override;
  void onHideHandler() override { sides_.select(0); }
  void update() override;
  void onSide();
  Rank shown() const;  // the ranking that ranked_ and the selected side stand for
  int cityId() const { return module<LordCityLists>().cityId(); }
  void ask() const { proxy<LordCityAffairsProxy>().askRank(shown(), cityId()); }
  void draw();
  void drawRow(WarRankRow& row, const LordCityRankEntry& entry);
  void onReward();

  RankOf ranked_;
  RankingNews news_;
  TabStrip& sides_ = TabStrip::on(find("sides"));
  ListView& list_ = find("list");
};
using LordCityRankSinglePanel = PageOf<LordCityRankList, "LordCityRankSinglePanel", RankOf::PLAYERS>;
using LordCityRankLegionPanel = PageOf<LordCityRankList, "LordCityRankLegionPanel", RankOf::LEGIONS>;

class LordCityRankModule : public LordCityLists {
 public:
  LordCityRankModule() { addPanels<LordCityRankPanel, LordCityRankSinglePanel, LordCityRankLegionPanel>(); }
};
