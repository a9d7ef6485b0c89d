// The imperial exams: a page to answer on, the ranking, and what can be won.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/events/ui_rank_panel.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/events/exams_proxy.h"

class ProvincialExamModule : public BasicModule {
 public:
  ProvincialExamModule();

 private:
  void onHideModule() override { proxy<ProvincialExamProxy>().closeAllRemainTime(); }
};

class PalaceExamModule : public BasicModule {
 public:
  PalaceExamModule();

 private:
  void onHideModule() override { proxy<PalaceExamProxy>().closeAllRemainTime(); }
};

class ProvincialExamPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ProvincialExamPanel";
  explicit ProvincialExamPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { updateTips(); }
  void updateTips();
  bool onTab(std::string_view panel);
  UITabControl tabs_{*this};
};

class PalaceExamPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "PalaceExamPanel";
  explicit PalaceExamPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { updateTips(); }
  void updateTips();
  bool onTab(std::string_view panel);
  UITabControl tabs_{*this};
};

class ProvlExamRanklistPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ProvlExamRanklistPanel";
  explicit ProvlExamRanklistPanel(const PanelPlace& place) : BasicPanel(place) {
    listen(AppEvent::PROXY_PROVEXAM_RANK_UPDATE, &ProvlExamRanklistPanel::showView);
  }

 private:
  void onShowHandler() override;
  void showView();
  UITabRankPanel rank_{*this, find("rank")};
};

class PalaceExamRankPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "PalaceExamRankPanel";
  explicit PalaceExamRankPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void onTake();
  void showView();
  UITabRankPanel rank_{*this, find("rank")};
  Button& takeBtn_ = find("takeBtn");
};

class ProvExamRewardPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ProvExamRewardPanel";
  explicit ProvExamRewardPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void drawTier(RewardTier& tier, const Row& reward);
  void onTake();
  void updateListView();  // the points and the button; the list itself never changes
  Button& takeBtn_ = find("takeBtn");
};
