// The battlefield of the legions' war: the reports of all fights, the own legion's and the player's, as they come in.
#pragma once
#include "component/screen/page_of.h"
#include "component/screen/screen_of.h"
#include "component/widget/ui_tab_control.h"
#include "component/widget/war/fight_row.h"
#include "component/widget/war/war_side.h"
#include "game/proxy/war/legion_war_proxy.h"
#include "platform/scene/button.h"

class WarlordsFieldPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "WarlordsFieldPanel";
  explicit WarlordsFieldPanel(const PanelPlace& place);

 private:
  void onHelp();
  UITabControl tabs_{*this};
};

class UIFightInfosPanel : public BasicPanel {
 protected:
  using Reports = LegionWarProxy::Reports;
  UIFightInfosPanel(const PanelPlace& place, Reports whose);

 private:
  struct Line {
    Node& root;
    Node& fight = root.find("fight");
    Node& news = root.find("news");
    WarSide left{root.find("fight/left")}, right{root.find("fight/right")};
    Text& time = root.find("fight/timeTxt");
    Text& wins = root.find("fight/winsTxt");
    Text& text = root.find("news/txt");
    Sprite& result = root.find("fight/result");
    Sprite& mark = root.find("mark");
  };
  void onShowHandler() override;
  void update() override;
  void redraw();
  void drawEntry(Line& line, const WarlordsReportEntry& entry);
  void drawFight(Line& line, const LegionWarFightInfo& fight);
  void openReplaysOrMembers();

  Reports whose_;
  bool isRedrawDelayed_ = false;  // until the player looks at the newest report again
  ListView& list_ = find("list");
};
using WarlordsFieldAllPanel = PageOf<UIFightInfosPanel, "WarlordsFieldAllPanel", LegionWarProxy::Reports::ALL>;
using WarlordsFieldLegionPanel =
    PageOf<UIFightInfosPanel, "WarlordsFieldLegionPanel", LegionWarProxy::Reports::OWN_LEGION>;
using WarlordsFieldPerPanel = PageOf<UIFightInfosPanel, "WarlordsFieldPerPanel", LegionWarProxy::Reports::OWN>;

// The player's own fights, to be watched.
class WarlordsFieldPerFightPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "WarlordsFieldPerFightPanel";
  explicit WarlordsFieldPerFightPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void drawFight(FightRow& row, const LegionWarFightInfo& fight);
  void onWatch(int battleId) { proxy<LegionWarProxy>().watch(battleId); }
};

using WarlordsFieldModule = ScreenOf<ModuleShowType::NONE, WarlordsFieldPanel, WarlordsFieldPerFightPanel>;
