// The plans for the central plains, and the day's military exploits.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/ui_tab_for_tan_chuang.h"
#include "modules/world/map_military/map_military_central_target_panel.h"
#include "modules/world/map_military/map_military_task_panel.h"

class MapMilitaryModule : public BasicModule {
 public:
  MapMilitaryModule();
};

class MapMilitaryPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MapMilitaryPanel";
  explicit MapMilitaryPanel(const PanelPlace& place);

 private:
  enum Tab { PLAINS, EXPLOITS };
  void onShowHandler() override;
  void onHideHandler() override;
  bool mayOpenTabOrSay(int tab);
  void onTabChanged();
  bool isOnExploits() { return tabs_.strip().selected() == EXPLOITS; }
  void plainschapterUpdate();
  void updateMilitary();
  WinningsShown onMapMilitaryPlayAnima(const ExploitRewards& answer);
  void updateRedPoint();

  MapMilitaryCentralTargetPanel targets_{*this, find("targetPage")};
  MapMilitaryTaskPanel exploits_{find<Node>("taskPage")};
  UITabForTanChuang& tabs_ = UITabForTanChuang::on(find("tabs"));
};
