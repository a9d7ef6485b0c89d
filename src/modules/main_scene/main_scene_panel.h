// The home city: every building on the ground that the player moves.
#pragma once
#include "component/basic_panel.h"
#include "modules/main_scene/building_widget.h"
#include "modules/main_scene/scene_map.h"

class MainScenePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MainScenePanel";
  explicit MainScenePanel(const PanelPlace& place);

  void updateBuildingInfo(const BuildingInfo& info);
  void onShowBuildingUpEffect(const BuildingInfo& info);
  void enterSceneAction();
  void moveToBuildingPanel(Node& building, const Handler<void()>& then = {});  // for the guide
  void update() override;

 private:
  void onShowHandler() override;
  void onHideHandler() override;
  BuildingWidget* building(const BuildingInfo& info);
  void onHeld(bool held);
  void onZoom();
  void onBuilding(BuildingWidget* building);
  void onProduct(BuildingWidget* building);
  bool isClosed(BuildingPos pos) const;

  Node& places = find("places");
  SceneMap& map;
  std::map<int, std::unique_ptr<BuildingWidget>> inner, fields;  // by place inside the walls, by field slot
};
