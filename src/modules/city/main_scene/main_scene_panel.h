// The home city: every building on the ground that the player moves.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/player/role_proxy.h"
#include "modules/city/main_scene/building_widget.h"
#include "modules/city/main_scene/city_ambience.h"
#include "modules/city/main_scene/city_soldiers.h"
#include "modules/city/main_scene/city_weather.h"
#include "modules/city/main_scene/scene_map.h"

class MainScenePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MainScenePanel";
  explicit MainScenePanel(const PanelPlace& place);

  void enterSceneAction();
  void update() override;
  void setAnimated(bool isAnimated);  // what moves in the city rests while it is out of sight

  // Moves the map to a building for the guide, which presses it by its name.
  void moveToBuildingPanel(Node& building, const Handler<void()>& then = {});
  // An empty slot that takes the same kinds of buildings as this one. If there is none, this one.
  int getOneOfAllLand(int slot) const;
  // Any empty slot. If there is none, the first that takes all kinds.
  int getOneOfAllLand2() const;

 private:
  void onShowHandler() override;
  void onHideHandler() override { setAnimated(false); }
  void onUpdateSoldiers() { soldiers_.update(); }
  void updateBuildingInfo(const BuildingInfo& info);
  void onShowBuildingUpEffect(const BuildingInfo& info);
  void onRoleChanged(const RoleInfoChange& change);
  // Null if the layout has no place for the building.
  BuildingWidget* getOrMakeWidget(const BuildingInfo& info);
  void onHeld(bool isHeld);
  void onZoom();
  void onBuildingTapped(BuildingWidget* building);
  void onProductTapped(BuildingWidget* building);
  bool isOpenOrSay(BuildingPos pos) const;

  Node& places_ = find("places");
  SceneMap& map_;
  std::map<std::string, std::unique_ptr<BuildingWidget>> buildings_;  // by the names of their places
  CitySoldiers soldiers_;
  CityAmbience ambience_;
  std::optional<CityWeather> weather_;
};
