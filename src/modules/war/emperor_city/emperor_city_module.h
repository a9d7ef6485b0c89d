// The war over the imperial cities: who holds each of them and what it yields, who has fought best, and how it is
// fought.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/badge.h"
#include "component/widget/ui_tab_control.h"
#include "component/widget/war/rank_row.h"
#include "component/widget/war/ranking_news.h"
#include "game/proxy/war/emperor_city_proxy.h"
#include "platform/scene/button.h"

class EmperorCityModule : public BasicModule {
 public:
  EmperorCityModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
};

class EmperorCityPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EmperorCityPanel";
  explicit EmperorCityPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { setTabRedPoint(); }
  void setTabRedPoint();
  UITabControl tabs_{*this};
};

class EmperorCityInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EmperorCityInfoPanel";
  explicit EmperorCityInfoPanel(const PanelPlace& place);

 private:
  struct YieldView {
    Node& root;
    Sprite& icon = root.find("icon");
    Text& num = root.find("numTxt");
  };
  struct CityRow {
    Node& root;
    Sprite& icon = root.find("icon");
    Sprite& name = root.find("nameImg");
    Sprite& state = root.find("stateImg");
    Text& holder = root.find("holderTxt");
    Text& office = root.find("officeTxt");
    Text& buff = root.find("buffTxt");
    Text& next = root.find("nextTxt");
    Button& get = root.find("getBtn");
    Button& attack = root.find("attackBtn");
    Badge badge{root.find("getBtn/dotBg")};
    Node& go = root.find("goBtn");
    YieldView yields[3] = {{root.find("yield1")}, {root.find("yield2")}, {root.find("yield3")}};
  };
  void onShowHandler() override { redraw(); }
  void redraw();
  void drawCity(CityRow& row, const EmperorCityStateInfo& info);
  static void showYields(CityRow& row, const Row& config);
  void takeReward(int cityId) { proxy<EmperorCityProxy>().takeCityReward(cityId); }
  void showOnMap(int cityId);
  void askReports();
  void openReports();
  void onPower();
  ListView& list_ = find("list");
};

class EmperorCityRankPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EmperorCityRankPanel";
  explicit EmperorCityRankPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void update() override;
  void showTab();
  RankOf shownRanking() const { return RankOf(tabs_.selected()); }  // the tabs stand in RankOf's order
  void redraw();
  void drawRank(WarRankRow& row, const EmperorRankInfo& info);
  void onRewards();
  void showReward();
  void takeRankReward() { proxy<EmperorCityProxy>().takeRankReward(); }
  TabStrip& tabs_ = TabStrip::on(find("sides"));
  ListView& list_ = find("list");
  RankingNews news_;
};

// Rules, and four pages with pictures, which the player swipes round in a ring.
class EmperorCityHelpPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EmperorCityHelpPanel";
  explicit EmperorCityHelpPanel(const PanelPlace& place);

 private:
  struct Rule {
    Node& root;
    Text& text = root.find("txt");
  };
  static constexpr int pageCount = 4;
  void showTab();
  void drawRule(Rule& row, const Row& rule);
  void onDrag(const TouchEvent& event);
  float pageX(int page) const;  // where the page lies while nobody drags the ring
  void placePages(float dragged);
  void slidePages();
  TabStrip& tabs_ = TabStrip::on(find("sides"));
  int currentPage_ = 0;  // counted from 0
};
