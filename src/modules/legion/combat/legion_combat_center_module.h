// Where the legion fights: its own campaign, and the wars between legions.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_control.h"
#include "game/proxy/war/dungeon_x_proxy.h"
#include "modules/legion/combat/ui_battle_activity_panel.h"

class LegionCombatCenterModule : public BasicModule {
 public:
  LegionCombatCenterModule();

 private:
  void onOpenModule(const ExtraMsg&) override { proxy<DungeonXProxy>().askState(); }
};

class LegionCombatCenterPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionCombatCenterPanel";
  explicit LegionCombatCenterPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { updateTabs(); }
  void updateTabs();

  UITabControl tabs_{*this};
};

class LegionCapterPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionCapterPanel";
  explicit LegionCapterPanel(const PanelPlace& place);

 private:
  struct Chapter {
    Node& root;
    Sprite& scene = root.find("window/scene");
    Text& name = root.find("nameTxt");
    Text& tip = root.find("tipTxt");
    Text& strongholdsLeft = root.find("counts/leftTxt");
    Text& boxCount = root.find("counts/boxTxt");
    Node& counts = root.find("counts");
    Node& lock = root.find("lock");
    Node& light = root.find("light");
  };

  void onShowHandler() override { refresh(); }
  void refresh();
  void drawChapter(Chapter& row, const LegionDungeonInfo& chapter, int index);
  void onChapter(int id);  // of LegionCapterConfig, counted from 1
};

class LegionActivityPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionActivityPanel";
  explicit LegionActivityPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { refresh(); }
  void refresh();

  Node& list_ = find("list");
  UIBattleActivityPanel battles_{list_};
};
