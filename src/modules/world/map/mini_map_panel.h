// The whole world as one picture: its towns and cities, the player's own city and what the map behind it shows. A tap
// picks a place to go to.
#pragma once
#include "component/screen/basic_panel.h"
#include "framework/table.h"
#include "game/world_tile.h"
#include "platform/scene/scroll_view.h"

class MiniMapPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MiniMapPanel";
  explicit MiniMapPanel(const PanelPlace& place);

  // Where a tile lies on a picture of the world, and which tile lies at a point of it.
  static Vec2 placeOf(WorldTile tile, Size picture);
  static WorldTile tileAt(Vec2 point, Size picture);

 private:
  struct City {
    Button* icon;
    Row row;                 // in MiniMapShowConfig
    Sprite* flag = nullptr;  // made when a legion holds the town for the first time
  };
  void setSelfPosition();
  void onUpdateMyTownFlag();  // flags the towns of the player's legion, and those of its enemies
  void onShowHandler() override;
  void addCity(Row row);
  void onCity(int index);
  void onMapTouch(const TouchEvent& event);
  void pick(WorldTile tile, int city);  // the city is NO_CITY where there is none
  void drawIcon(int index) const;
  void goToPicked();

  ScrollView& view_ = find("view");
  Sprite& map_ = find("view/map");
  Node& shownMark_ = find("view/map/seen");  // what the world map shows
  Node& ownCityMark_ = find("view/map/own");
  Node& pickedMark_ = find("view/map/target");
  static constexpr int NO_CITY = -1;
  std::vector<City> cities_;
  // The tile that the player has picked. It is kept when the panel closes: "posTxt" names it at the next opening, too.
  std::optional<WorldTile> picked_;
  int selected_ = NO_CITY;  // the city on that tile, by its place in cities_
};
