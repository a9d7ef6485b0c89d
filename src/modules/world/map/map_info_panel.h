// What floats over the world map: resources and energy, a place to type coordinates, the way home, the doors to the
// small map, the search and the marked places, and the wars that concern the player.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/city/resource_figures.h"
#include "component/widget/trade/ui_buy_sale_command.h"
#include "game/world_tile.h"

class MapInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MapInfoPanel";
  explicit MapInfoPanel(const PanelPlace& place);

  void update() override;
  void onMapMoved();
  void showPos(WorldTile tile);  // shows the coordinates of the tile in the middle

 private:
  enum class Axis { X, Y };
  void onRoleInfoUpdateResp();
  void updateMyTownRedPoint();
  void updateHomeArrow();
  void showEmperorCityState();  // the war for the imperial cities, while there is one
  void onShowHandler() override;
  void onCoordinate(Axis axis);
  void setCoordinate(Axis axis, std::optional<int> number);
  void setTileX(std::optional<int> number) { setCoordinate(Axis::X, number); }
  void setTileY(std::optional<int> number) { setCoordinate(Axis::Y, number); }
  void onGo();
  void onHome();
  void onSearch();
  void onMiniMap();
  void onHelp();
  void onMarks();
  void onEnergy();
  void onWarehouse();
  void onTownMsg();   // lists the towns of the player's legion
  void onTownRank();  // asks for the ranks of the legions
  void onBuyCommand();
  bool buyCommandCallback(const SaleChoice& choice);

  std::optional<int> x_, y_;  // the typed coordinates; none while a field is empty
  ResourceFigures& resources_ = find("top/warehouseBtn")->getOrAttach<ResourceFigures>();
  Node& homeArrow_ = find("way");  // the arrow that points home, and how far it is
  double arrowUpdatedAt_ = -1;     // in Clock::seconds(): when onMapMoved() last updated the arrow
};
