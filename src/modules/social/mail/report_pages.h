// The pages of battle reports: on a fight, on a war over a town, and on spies and troops that met nobody.
#pragma once
#include "component/screen/basic_component.h"
#include "component/widget/war/town_report_view.h"
#include "game/proxy/social/mail_proxy.h"
#include "platform/scene/button.h"

struct ReportView {
  const MailDetailInfo& mail;                // a report, so it has `infos`
  std::optional<ChatChannel> sharedIn = {};  // none: it is the player's own

  const MailReportInfos& infos() const { return *mail.infos; }
  std::optional<WorldTile> place() const;  // none: unknown, or not shown to those with whom the report is shared
};

// Each page has a layout of its own: the styles "mailFight", "mailScout" and "townReport".
class FightReportPage : public BasicComponent {
 public:
  explicit FightReportPage(Node& layout) : BasicComponent(layout) {}
  void show(const ReportView& report);

 private:
  struct City {
    std::string picture = {};
    std::optional<int> prosperity = {};  // before the fight; none: the report doesn't tell it
    int prosperityChange = 0, mostProsperity = 0;
    std::optional<WorldTile> tile = {};  // where a tap leads; none: nowhere
  };
  void showHead(const ReportView& report);
  void showCities(const ReportView& report);
  void showCity(std::string_view side, const City& city);  // side: "left" or "right"
  std::optional<WorldTile> tileOf(const ReportView& report, bool isOwn) const;
  void showTeams(const ReportTeams& teams);
  void showRewards(const MailReportInfos& infos);
  void onCity(WorldTile tile);

  ListView& list_ = getPanelRoot().as<ListView>();
};

class ScoutReportPage : public BasicComponent {
 public:
  explicit ScoutReportPage(Node& layout) : BasicComponent(layout) {}
  void show(const ReportView& report);

 private:
  void showHead(const ReportView& report);
  void showGathering(const MailReportInfos& infos);
  void showTarget(const ReportView& report);
  void showTroops(const SpiedTroops& troops);

  ListView& list_ = getPanelRoot().as<ListView>();
};

class TownReportPage : public BasicComponent {
 public:
  explicit TownReportPage(Node& layout) : BasicComponent(layout) {}
  void show(const ReportView& report);
};
