#include "modules/world/map/map_effect.h"

#include "component/screen/effects.h"
#include "platform/scene/action.h"

void MapEffect::show(std::string_view effect) {
  if (name_ == effect) return;
  name_ = effect;
  if (auto before = playing_.lock()) before->removeFromParent();
  if (!name_.empty()) playing_ = Effects::play(name_, parent_).weak_from_this();
}

void MapEffect::fadeTo(std::string_view effect, float seconds) {
  if (name_ == effect) return;
  if (auto before = playing_.lock()) before->run(act::sequence(act::fadeOut(seconds), act::removeSelf()));
  playing_.reset();
  show(effect);
  if (auto next = playing_.lock(); next && parent_.isRunning()) {
    next->setOpacity(0);
    next->run(act::fadeIn(seconds));
  }
}
