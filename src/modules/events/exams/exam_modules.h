// The imperial exams: a page to answer on, the ranking, and what can be won.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/events/ui_rank_panel.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/events/exam_activity_proxy.h"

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
  void updateTips();

 private:
  void onShowHandler() override { updateTips(); }
  UITabControl tabs{*this};
};
class PalaceExamPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "PalaceExamPanel";
  explicit PalaceExamPanel(const PanelPlace& place);
  void updateTips();

 private:
  void onShowHandler() override { updateTips(); }
  UITabControl tabs{*this};
};

class ProvlExamRanklistPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ProvlExamRanklistPanel";
  explicit ProvlExamRanklistPanel(const PanelPlace& place) : BasicPanel(place) {}
  void showView();

 private:
  void onShowHandler() override;
  UITabRankPanel rank{*this, find("rank")};
};
class PalaceExamRankPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "PalaceExamRankPanel";
  explicit PalaceExamRankPanel(const PanelPlace& place);
  void showView();

 private:
  void onShowHandler() override;
  void onTake() { proxy<PalaceExamProxy>().takeReward(); }
  UITabRankPanel rank{*this, find("rank")};
  Button& takeBtn = find("takeBtn");
};

class ProvExamRewardPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ProvExamRewardPanel";
  explicit ProvExamRewardPanel(const PanelPlace& place);
  void updateListView();

 private:
  void onShowHandler() override;
  void drawBand(RewardTier& tier, const Row& band, int index);
  void onTake();
  Button& takeBtn = find("takeBtn");
};
