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

  void update() override;        // tells what comes next in the world
  void onMapMoved();             // turns the arrow that points home
  void showPos(WorldTile tile);  // names the tile in the middle for a moment

 private:
  enum class Axis { X, Y };
  void onRoleInfoUpdateResp();
  void updateMyTownRedPoint();
  void pointHome();
  void showEmperorCityState();  // the war for the imperial cities, while there is one
  void onShowHandler() override;
  void onCoordinate(Axis axis);
  void onTyped(Axis axis, std::optional<int> number);
  void typeX(std::optional<int> number) { onTyped(Axis::X, number); }
  void typeY(std::optional<int> number) { onTyped(Axis::Y, number); }
  void onGo();
  void onHome();
  void onSearch();
  void onMap();
  void onHelp();
  void onMarks();
  void onEnergy();
  void onWarehouse();
  void onTownMsg();
  void onTownRank();
  void onBuyCommand();
  bool buyCommandCallback(const SaleChoice& choice);

  std::optional<int> x_, y_;  // the typed coordinates; none while a field is empty
  ResourceFigures& resources_ = find("top/warehouseBtn")->getOrAttach<ResourceFigures>();
  Node& way_ = find("way");  // the arrow that points home, and how far it is
  double pointedAt_ = -1;    // when onMapMoved() last turned the arrow
};
