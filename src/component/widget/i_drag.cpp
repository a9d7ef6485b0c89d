#include "component/widget/i_drag.h"

#include <utility>

#include "component/screen/node_utils.h"
#include "platform/scene/action.h"
#include "platform/scene/node.h"
#include "platform/scene/touch_area.h"

namespace {

constexpr int kNoPlace = 0;
constexpr int kHeldZ = 1000;
constexpr float kTapReach = 10;                       // a finger that moves less has tapped
constexpr float kEdgeGap = 50;                        // between what is dragged and the screen's left and lower edge
constexpr float kBackTime = 0.15f, kSwapTime = 0.2f;  // s

}  // namespace

IDrag::IDrag(std::vector<Node*> slots) : slots_(std::move(slots)) {
  for (Node* slot : slots_) {
    homes_.push_back(slot->position());
    slot->onTouch(handler(this, &IDrag::touched));
  }
}

int IDrag::placeOf(const Node& slot) const { return int(std::ranges::find(slots_, &slot) - slots_.begin()) + 1; }

static bool isTapSoFar(const TouchEvent& event) { return (event.at - event.start).length() < kTapReach; }

void IDrag::touched(const TouchEvent& event) {
  if (event.kind == TouchEvent::Press) return pickUp(event);
  if (heldSlot_ != event.node || event.finger != holdingFinger_) return;
  if (event.kind == TouchEvent::Move) return drag(event);
  letGo();
  drop(event);
}

void IDrag::pickUp(const TouchEvent& event) {
  Node& slot = *event.node;
  const int place = placeOf(slot);
  const bool isAway = heldSlot_ && heldSlot_->position() != homeOf(placeOf(*heldSlot_));
  if (isAway || isBusy() || !allows(place)) return;
  if (heldSlot_) letGo();  // the other thumb only holds the phone

  heldSlot_ = &slot;
  holdingFinger_ = event.finger;
  slot.setTapHarmless(true);  // or a drag from a side of the screen would be dropped as the phone's swipe back
  grabOffset_ = slot.position() - slot.parent()->toLocal(event.at);
  heldZ_ = slot.z();
  slot.setZ(kHeldZ);
  onHeld(place);
}

void IDrag::drag(const TouchEvent& event) {
  Node& slot = *event.node;
  const int place = placeOf(slot);
  if (isTapSoFar(event)) {  // the widget stays: a tap at its border would end beside it
    slot.setPosition(homeOf(place));
    return setTarget(kNoPlace);
  }

  Vec2 at{std::max(event.at.x, kEdgeGap), std::max(event.at.y, kEdgeGap)};
  slot.setPosition(slot.parent()->toLocal(at) + grabOffset_);
  const int target = onTarget ? targetOf(place, event.at) : place;
  const bool canSwap = target != place && allows(target);
  setTarget(canSwap ? target : kNoPlace);
}

void IDrag::drop(const TouchEvent& event) {
  const int place = placeOf(*event.node);
  if (event.kind == TouchEvent::Cancel) return sendHome(place, kBackTime);
  if (isTapSoFar(event)) {
    event.node->setPosition(homeOf(place));
    // Missed: the player meant what lay here before, or only holds the phone.
    if (event.aim != TouchEvent::Missed) onTap(place);
    return;
  }

  const int target = targetOf(place, event.at);
  if (target == place || !allows(target)) return sendHome(place, kBackTime);
  exchange(place, target);
}

void IDrag::exchange(int place, int target) {
  Node*& here = slots_[size_t(place) - 1];
  Node*& there = slots_[size_t(target) - 1];
  std::swap(here, there);
  if (onSwap({place, target})) {
    sendHome(target, kSwapTime);
  } else {
    std::swap(here, there);
  }
  sendHome(place, kBackTime);
}

void IDrag::setTarget(int target) {
  if (target == target_) return;
  target_ = target;
  onTarget(target);
}

void IDrag::letGo() {
  setTarget(kNoPlace);
  heldSlot_->setZ(heldZ_);
  heldSlot_->setTapHarmless(false);
  heldSlot_ = nullptr;
  onHeld(kNoPlace);
}

// Of the places that the dragged widget lies on, the one nearest to the finger; its own place when there is none.
int IDrag::targetOf(int place, Vec2 at) const {
  int nearest = place;
  float least = 0;
  for (int other = 1; other <= int(slots_.size()); ++other) {
    if (other == place) continue;
    const bool isUnder = onTarget ? slot(other).hitTest(at) : NodeUtils::isOverlap(slot(place), slot(other));
    if (!isUnder) continue;
    float distance = (slot(other).worldPosition() - at).length();
    if (nearest == place || distance < least) {
      nearest = other;
      least = distance;
    }
  }
  return nearest;
}

void IDrag::sendHome(int place, float seconds) {
  ++movingCount_;
  auto onArrived = handler(this, [this] { --movingCount_; });
  slot(place).run(act::sequence(act::moveTo(seconds, homeOf(place)), act::call(onArrived)));
}
