// What the next level of a building or a science takes, beside what the player has.
//
//   UIBuildingTip::showBuilding({type, slot});
#pragma once
#include "component/widget/city/requirement.h"
#include "component/widget/tip_popup.h"
#include "game/proxy/city/building_proxy.h"
#include "platform/core/rich_text.h"

class UIBuildingTip : public TipPopup {
 public:
  // Where nothing is built yet, it shows the first level.
  static void showBuilding(BuildingPos at);
  static void showScience(int type);

  explicit UIBuildingTip(Node& layout);

 private:
  void update() override {
    if (science_) {
      drawScience();
    } else {
      drawBuilding();
    }
  }
  void drawBuilding();
  void drawScience();
  void fill(const std::string& name, int level, int time, const RichLabelLines& info,
            const std::vector<Requirement>& requirements);

  BuildingPos building_;
  int science_ = 0;  // 0: it shows the building
  ListView& listView_ = find("listView");
};
