// One fight of the arena: who fought whom, what each side has lost where, and what it won. It can be watched again.
#pragma once
#include "modules/war/arena_mail/arena_mail_module.h"

class ArenaMailInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ArenaMailInfoPanel";
  enum class From { OWN, ALL, CHAT };  // the list or the chat in which the player has opened the report
  explicit ArenaMailInfoPanel(const PanelPlace& place);
  void setSubject(const ArenaReportDetail& report, From from);

 private:
  void onClosePanelHandler() override;
  void drawHead();
  void drawSide(const std::string& place, const ArenaReportSide& side, bool isFirst);
  void onReplay();
  void onDelete();
  void onShare();

  ArenaReportDetail report_;
  From openedFrom_{};
};
