// The last battle over a town: how it went for each side, and every single fight.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "component/widget/war/fight_row.h"
#include "component/widget/war/war_side.h"
#include "game/proxy/war/city_war_proxy.h"

class TownReportModule : public BasicModule {
 public:
  TownReportModule();
  bool mayOpenOrSay(const ExtraMsg& extraMsg) override;
  const TownBattleReport& report() const { return report_; }
  const std::vector<TownFightInfo>& ownFights() const { return ownFights_; }
  int ownTeamCount() const { return ownTeamCount_; }  // the player's teams that fought or stood ready

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void findOwnFights();

  TownBattleReport report_;
  std::vector<TownFightInfo> ownFights_;
  int ownTeamCount_ = 0;
};

class TownReportPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TownReportPanel";
  explicit TownReportPanel(const PanelPlace& place);

 private:
  UITabControl tabs_{*this};
};

// How it went for each side.
class TownAllReportPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TownAllReportPanel";
  explicit TownAllReportPanel(const PanelPlace& place) : BasicPanel(place) {}

 private:
  void onShowHandler() override;
};

// All fights of the battle.
class TownLegionReportPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TownLegionReportPanel";
  explicit TownLegionReportPanel(const PanelPlace& place);

 private:
  struct FightLine {
    Node& root;
    WarSide left{root.find("left")}, right{root.find("right")};
    Sprite& result = root.find("result");
  };
  void onShowHandler() override;
  void drawFight(FightLine& row, const TownFightInfo& fight);
  void onOwnFights();
};

// The player's own fights, to be watched.
class TownMyTeamPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "TownMyTeamPanel";
  explicit TownMyTeamPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void drawFight(FightRow& row, const TownFightInfo& fight);
  void onWatch(int battleId);
};
