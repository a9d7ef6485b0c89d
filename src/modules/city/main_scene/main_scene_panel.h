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
  void setLively(bool lively);  // the city is seen

  // Moves to a building for the guide, which presses it by its name.
  void moveToBuildingPanel(Node& building, const Handler<void()>& then = {});
  int getOneOfAllLand(int slot) const;  // an empty slot that takes the same kinds as this one, or else this one
  int getOneOfAllLand2() const;         // any empty slot, or else the first that takes everything

 private:
  void onShowHandler() override;
  void onHideHandler() override { setLively(false); }
  void onUpdateSoldiers() { soldiers_.update(); }
  void updateBuildingInfo(const BuildingInfo& info);
  void onShowBuildingUpEffect(const BuildingInfo& info);
  void onRole(const RoleInfoChange& change);
  BuildingWidget* building(const BuildingInfo& info);
  void onHeld(bool held);
  void onZoom();
  void onBuilding(BuildingWidget* building);
  void onProduct(BuildingWidget* building);
  bool isOpenOrSay(BuildingPos pos) const;

  Node& places_ = find("places");
  SceneMap& map_;
  std::map<std::string, std::unique_ptr<BuildingWidget>> buildings_;  // by the names of their places
  CitySoldiers soldiers_;
  CityAmbience ambience_;
  std::optional<CityWeather> weather_;
};
