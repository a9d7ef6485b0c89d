// The armies of each grade: where they stand, what is left of them, and how far it is.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/tab_strip.h"
#include "game/proxy/world/rebels_proxy.h"
#include "game/world_tile.h"
#include "platform/scene/text.h"

class RebelsInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "RebelsInfoPanel";
  explicit RebelsInfoPanel(const PanelPlace& place);

 private:
  struct Army {
    RebelArmyInfo info;
    int marchTime = 0;  // s
  };
  struct ArmyRow {
    Node& root;
    Sprite& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& place = root.find("posTxt");
    Node& alive = root.find("alive");
    Node& dead = root.find("dead");
    ProgressBar& health = alive.find("hp/bar");
    Text& healthTxt = alive.find("hp/num");
    Text& time = alive.find("timeTxt");
    Node& fight = alive.find("btnFight");
    Text& state = dead.find("stateTxt");
    Text& killer = dead.find("killerTxt");
  };
  void refresh();  // draws what is known, and again when the server has answered
  void updateUI();
  void onShowHandler() override { refresh(); }
  void update() override;
  void showTimes();
  void onGrade();
  void showArmies();
  void drawArmy(ArmyRow& row, const Army& army);
  void onFight(WorldTile tile);
  void onTip();

  TabStrip& grades_ = TabStrip::on(find("grades"));
  ListView& svRebels_ = find("svRebels");
  int grade_ = RebelsProxy::REBELS_TYPE_1;
};
