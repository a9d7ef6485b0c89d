// An army of rebels on the map: what is left of it, how far it is and what its defeat brings; and the team that marches
// against it.
#pragma once
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "modules/world/map/map_sortie_panel.h"

class MapRebelsPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MapRebelsPanel";
  explicit MapRebelsPanel(const PanelPlace& place);
  void setSubject(const WorldTileInfo& tile);

  // What an attack on these rebels may bring. It depends on their fighting power.
  static std::vector<RewardItem> rewardsFor(const WorldTileInfo::Rebels& rebels);

 private:
  void drawRebels(const WorldTileInfo& tile);
  void onFight();
  void updateOrClose();
  void askMarchTime();
  void setMarchTime(const MarchTime& answer);
  WorldTileInfo tile_;
};

class MapRebelsFightPanel : public MapSortiePanel {
 public:
  static constexpr auto NAME = "MapRebelsFightPanel";
  explicit MapRebelsFightPanel(const PanelPlace& place);
  void setSubject(const WorldTileInfo& tile);

 private:
  void onFight(const TeamSlots& team);
  void onAttacking();
  void updateOrClose();
  WorldTile tile_;
};
