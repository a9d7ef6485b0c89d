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
  enum Tab { OWN_LEGION, ALL };  // of the ranking of players
  void onShowHandler() override;
  void onHideHandler() override { tabs_.select(OWN_LEGION); }
  void update() override;
  void onTab();
  Rank shownRanking() const;
  int cityId() const { return module<LordCityLists>().cityId(); }
  void askRanking() const { proxy<LordCityAffairsProxy>().askRank(shownRanking(), cityId()); }
  void draw();
  void drawRow(WarRankRow& row, const LordCityRankEntry& entry);
  void onReward();

  RankOf ranked_;
  RankingNews news_;
  TabStrip& tabs_ = TabStrip::on(find("sides"));
  ListView& list_ = find("list");
};
using LordCityRankSinglePanel = PageOf<LordCityRankList, "LordCityRankSinglePanel", RankOf::PLAYERS>;
using LordCityRankLegionPanel = PageOf<LordCityRankList, "LordCityRankLegionPanel", RankOf::LEGIONS>;

class LordCityRankModule : public LordCityLists {
 public:
  LordCityRankModule() { addPanels<LordCityRankPanel>(); }
};
