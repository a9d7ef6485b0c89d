// The reports of the arena: the player's own fights, and those of everybody. Opened with a report that was shared in a
// chat, it shows that one alone.
#pragma once
#include "component/screen/basic_module.h"
#include "component/screen/page_of.h"
#include "component/widget/question.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/war/arena_proxy.h"

class ArenaMailModule : public BasicModule {
 public:
  ArenaMailModule();
  void openReport(ArenaProxy::Reports whose, int64_t id);

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onReport(const ArenaReportDetail& report);

  ArenaProxy::Reports askedList_{};  // the list that holds the report with askedId_
  int64_t askedId_ = 0;              // the report that the player waits for, or 0
};

class ArenaMailPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ArenaMailPanel";
  explicit ArenaMailPanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};

class ArenaReportsPanel : public BasicPanel {
 protected:
  ArenaReportsPanel(const PanelPlace& place, ArenaProxy::Reports whose);

 private:
  struct ReportRow {
    Node& root;
    Node& unread = root.find("bg");
    Sprite& result = root.find("imgResult");
    Text& name = root.find("name");
    Text& time = root.find("time");
    Node& read = root.find("readTxt");
  };
  void onShowHandler() override;
  void drawReport(ReportRow& row, const ArenaReportInfo& report);
  void onReport(int64_t id) { module<ArenaMailModule>().openReport(whose_, id); }
  void onDeleteAll(const std::vector<int64_t>& shownIds);
  std::optional<Offer> deleteReportsOffer(const std::vector<int64_t>& ids) const;

  ArenaProxy::Reports whose_;
  ListView& list_ = find("bgListView");
};
using ArenaMailPerPanel = PageOf<ArenaReportsPanel, "ArenaMailPerPanel", ArenaProxy::Reports::OWN>;
using ArenaMailAllPanel = PageOf<ArenaReportsPanel, "ArenaMailAllPanel", ArenaProxy::Reports::ALL>;
