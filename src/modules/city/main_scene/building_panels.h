// The full screens of the home city: what can be built on an empty field, and a building with all that can be done
// with it. While one is shown, the city and the display over it are hidden.
#pragma once
#include "component/widget/city/ui_building.h"

class BuildingCreatePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "BuildingCreatePanel";
  explicit BuildingCreatePanel(const PanelPlace& place);
  void setSubject(int slot) { slot_ = slot; }  // a row of BuildBlankConfig
  // Other screens open it with a BuildingPos.
  void setSubjectFrom(const std::any& field) override;

 private:
  struct BuildingRow {
    Node& root;
    Sprite& building = root.find("buildingImg");
    Text& name = root.find("nameTxt");
    Node& info = root.find("infoImg");
    Text& time = root.find("timeTxt");
    Button& create = root.find("createBtn");
    Node& task = root.find("taskImg");
  };
  struct Count {
    Node& root;
    Text& name = root.find("nameTxt");
    Text& num = root.find("numTxt");
  };

  void onShowHandler() override;
  void onHideHandler() override;
  void refresh();
  void drawBuildingType(BuildingRow& row, const int& type, int index);
  std::optional<Offer> newBuildingOffer(int type);
  void create(int type);
  void onBuildingType(int type);
  void onBuildingChanged(const BuildingInfo& building);

  int slot_ = 0;
  ListView& list_ = find("buildingListView");
  std::vector<Count> counts_ = findNumbered<Count>("topPanel/count", 3);
};

class BuildingUpPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "BuildingUpPanel";
  explicit BuildingUpPanel(const PanelPlace& place);
  void setSubject(BuildingPos pos) { pos_ = pos; }
  void setSubjectFrom(const std::any& pos) override;  // without a BuildingPos it shows the residence
  void update() override { building_.update(); }

 private:
  void onShowHandler() override;
  void onHideHandler() override;
  void showTitle();
  void onBuildingGone(BuildingPos gone);

  BuildingPos pos_;
  UIBuilding building_{find("building"), *this};
};
