// What one step of a building or a science takes, beside what the player has.
//
//   UIBuildingTip::show(BuildingStep{type, 0});
#pragma once
#include "component/widget/city/requirement.h"
#include "component/widget/tip_popup.h"
#include "platform/core/rich_text.h"

struct BuildingStep {
  int type = 0, level = 0;  // from this level to the next
};
struct ScienceStep {
  int science = 0, level = 0;
  bool operator==(const ScienceStep&) const = default;
};

class UIBuildingTip : public TipPopup {
 public:
  static void show(const BuildingStep& step);
  static void show(const ScienceStep& step);

  explicit UIBuildingTip(Node& layout);

 private:
  void fill(const std::string& name, int level, int time, const RichLabelLines& info,
            const std::vector<Requirement>& requirements);
  ListView& listView = find("listView");
};
