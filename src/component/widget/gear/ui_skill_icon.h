// A skill of an adviser on the place that a layout keeps for it. A tap shows what the skill does.
//
//   UISkillIcon::on(row.skill).updateData(1101);     // CounsellorSkillConfig
#pragma once
#include "component/screen/basic_component.h"

class UISkillIcon final : public BasicComponent {
 public:
  static UISkillIcon& on(Node& place) { return place.getOrAttach<UISkillIcon>(); }
  explicit UISkillIcon(Node& place);  // made by on()
  void updateData(int skillId) { skillId_ = skillId; }

 private:
  void onIconTouch();
  int skillId_ = 0;
};
