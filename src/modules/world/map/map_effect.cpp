#include "modules/world/map/map_effect.h"

#include "component/screen/effects.h"
#include "game/modules.h"

void MapEffect::show(std::string_view effect) {
  if (name_ == effect) return;
  name_ = effect;
  if (auto before = playing_.lock()) before->removeFromParent();
  if (!name_.empty()) playing_ = Effects::play(name_, at_, {}, Modules::MapModule.name).weak_from_this();
}
