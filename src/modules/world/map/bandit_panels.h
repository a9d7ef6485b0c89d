// A camp of bandits that only this player sees: what it is worth, and the team against it. The battle begins at once,
// without a march.
#pragma once
#include "component/widget/army/ui_city_info_panel.h"
#include "game/proxy/world/bandit_dungeon_proxy.h"
#include "modules/world/map/map_sortie_panel.h"

class BanditCityInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "BanditCityInfoPanel";
  explicit BanditCityInfoPanel(const PanelPlace& place);
  void setSubject(const BanditDungeonInfo& camp);

 private:
  void onGo();
  void closeIfCampGone();
  BanditDungeonInfo camp_;
  UICityInfoPanel info_{*this, find("info"), UICityInfoPanel::Kind::BANDITS};
};

class BanditPanel : public MapSortiePanel {
 public:
  static constexpr auto NAME = "BanditPanel";
  explicit BanditPanel(const PanelPlace& place);
  void setSubject(const BanditDungeonInfo& camp);

 private:
  void onFight(const TeamSlots& team);
  // The server has approved the attack on a camp, so the battle begins.
  void onApproved(int campId) {
    if (campId == camp_.id) hideAtOnce();
  }
  void closeIfCampGone();
  BanditDungeonInfo camp_;
};
