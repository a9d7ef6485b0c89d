#include "component/widget/i_drag.h"

#include <utility>

#include "component/screen/node_utils.h"
#include "platform/scene/action.h"
#include "platform/scene/node.h"
#include "platform/scene/touch_area.h"

namespace {

constexpr int kFrontmost = 1000;
constexpr float kTap = 10;                      // a finger that moves less has tapped
constexpr float kFromEdge = 50;                 // what is dragged keeps this far from the screen's left and lower edge
constexpr float kBack = 0.15f, kAcross = 0.2f;  // s

}  // namespace

IDrag::IDrag(std::vector<Node*> slots) : slots_(std::move(slots)) {
  for (Node* slot : slots_) {
    homes_.push_back(slot->position());
    slot->onTouch(handler(this, &IDrag::touched));
  }
}

int IDrag::placeOf(const Node& slot) const { return int(std::ranges::find(slots_, &slot) - slots_.begin()) + 1; }

void IDrag::touched(const TouchEvent& e) {
  Node& slot = *e.node;
  int place = placeOf(slot);
  if (e.kind == TouchEvent::Press) {
    const bool isAway = held_ && held_->position() != homes_[size_t(placeOf(*held_)) - 1];
    if (isAway || isBusy() || !allows(place)) return;
    if (held_) letGo();  // the other thumb only holds the phone
    held_ = &slot;
    slot.setTapSafe(true);  // or a drag from a side of the screen would be dropped as the phone's swipe back
    grab_ = slot.position() - slot.parent()->toLocal(e.at);
    z_ = slot.z();
    slot.setZ(kFrontmost);
    onHeld(place);
    return;
  }
  if (held_ != &slot) return;
  const bool isStill = (e.at - e.start).length() < kTap;
  if (e.kind == TouchEvent::Move) {
    if (isStill) {  // or a tap at its border would end beside it
      slot.setPosition(homes_[size_t(place) - 1]);
      return aim(0);
    }
    Vec2 at{std::max(e.at.x, kFromEdge), std::max(e.at.y, kFromEdge)};
    slot.setPosition(slot.parent()->toLocal(at) + grab_);
    int target = onTarget ? targetOf(place, e.at) : place;
    return aim(target != place && allows(target) ? target : 0);
  }
  letGo();
  bool isTap = e.kind == TouchEvent::Release && isStill;
  int target = e.kind == TouchEvent::Release && !isTap ? targetOf(place, e.at) : place;
  if (isTap) {
    slot.setPosition(homes_[size_t(place) - 1]);
    if (e.aim != TouchEvent::Missed) onTap(place);
  } else if (target == place || !allows(target)) {
    sendHome(place, kBack);
  } else {
    Node*& here = slots_[size_t(place) - 1];
    Node*& there = slots_[size_t(target) - 1];
    std::swap(here, there);
    if (onSwap({place, target})) {
      sendHome(target, kAcross);
    } else {
      std::swap(here, there);  // takes back this exchange, not those before it
    }
    sendHome(place, kBack);
  }
}

void IDrag::aim(int target) {
  if (std::exchange(aimed_, target) != target) onTarget(target);
}

void IDrag::letGo() {
  aim(0);
  held_->setZ(z_);
  held_->setTapSafe(false);
  held_ = nullptr;
  onHeld(0);
}

// Of the places that the dragged widget lies on, the one nearest to the finger; its own place when there is none.
int IDrag::targetOf(int place, Vec2 at) const {
  int nearest = place;
  float least = 0;
  for (int other = 1; other <= int(slots_.size()); ++other) {
    if (other == place) continue;
    if (onTarget ? !slot(other).hitTest(at) : !NodeUtils::isOverlap(slot(place), slot(other))) continue;
    float far = (slot(other).worldPosition() - at).length();
    if (nearest == place || far < least) {
      nearest = other;
      least = far;
    }
  }
  return nearest;
}

void IDrag::sendHome(int place, float seconds) {
  ++moving_;
  slot(place).run(
      act::sequence(act::moveTo(seconds, homes_[size_t(place) - 1]), act::call(handler(this, [this] { --moving_; }))));
}
