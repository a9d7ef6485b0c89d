#include "component/widget/gear/ui_skill_icon.h"

#include "component/widget/ui_tip.h"
#include "framework/config_data_manager.h"
#include "platform/scene/sprite.h"

// All skills share one picture.
UISkillIcon::UISkillIcon(Node& place) : BasicComponent(place) {
  constexpr float border = 6;
  const Vec2 middle = place.middle();
  for (auto [picture, size] : {std::pair{"images/ui/slot", place.width()},
                               std::pair{"images/consigliere/skill4", place.width() - 2 * border}}) {
    Sprite& sprite = place.add<Sprite>(picture);
    sprite.setSize(size, size);
    sprite.setPosition(middle);
  }
  onTap(place, &UISkillIcon::onIconTouch);
}

void UISkillIcon::onIconTouch() {
  if (Row skill = ConfigDataManager::find(ConfigData::CounsellorSkillConfig, skillId_))
    UITip::show({{{std::string(skill.text("name"))}}, {{std::string(skill.text("info"))}}});
}
