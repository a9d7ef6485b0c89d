#include "component/widget/ui_move_btn.h"

#include "component/screen/node_utils.h"
#include "framework/timer_manager.h"
#include "platform/core/cause.h"
#include "platform/core/whole.h"
#include "platform/scene/button.h"
#include "platform/scene/touch_area.h"

namespace {
constexpr double kRepeatInterval = 100;  // ms
constexpr int kTapRepeats = 3;           // a finger that is lifted before the third repeat has only tapped
}  // namespace

UIMoveBtn::UIMoveBtn(Node& slider) : BasicComponent(slider), bar_(find("track/toolBar")) {
  minus_.onTouch(handler(this, [this](const TouchEvent& e) { onStep(-1, e); }));
  plus_.onTouch(handler(this, [this](const TouchEvent& e) { onStep(1, e); }));
  track_.onTouch(handler(this, &UIMoveBtn::onTrack));
  placeKnob(1);
}

void UIMoveBtn::setEnterCount(int most, Start start, int least) {
  askedLeast_ = least;
  chosen_ = start == Start::Most ? std::max(0, most) : least;
  choseMost_ = start == Start::Most;
  setMost(most);
}

void UIMoveBtn::setLimits(int most) {
  most_ = std::max(0, most);
  least_ = std::min(askedLeast_, most_);
}

void UIMoveBtn::setMost(int most) {
  setLimits(most);
  applyCount(chosen_);
}

void UIMoveBtn::followMost(int most) {
  setLimits(most);
  applyCount(choseMost_ ? most_ : chosen_);
}

void UIMoveBtn::setCount(int count) {
  chosen_ = count;
  choseMost_ = count == most_;
  applyCount(count);
}

void UIMoveBtn::applyCount(int count) {
  count_ = std::clamp(count, least_, most_);
  placeKnob(part());
  NodeUtils::setGray(minus_, count_ == least_);
  NodeUtils::setGray(plus_, count_ == most_);
  onChange(count_);
}

float UIMoveBtn::part() const {
  if (most_ > least_) return float(count_ - least_) / float(most_ - least_);
  return most_ > 0 ? 1.f : 0.f;  // there is nothing to choose: the bar is full or empty
}

void UIMoveBtn::placeKnob(float part) {
  float half = knob_.width() / 2;
  float room = track_.width() - knob_.width();
  knob_.setX(half + room * part);
  bar_.setPercent(100 * part);
}

void UIMoveBtn::onStep(int by, const TouchEvent& event) {
  if (event.kind == TouchEvent::Press) {
    isDragged_ = false;
    heldStep_ = by;
    repeats_ = 0;
    TimerManager::add(kRepeatInterval, handler(this, &UIMoveBtn::repeatStep));
    step(by);
  } else if (event.kind != TouchEvent::Move) {
    TimerManager::remove(handler(this, &UIMoveBtn::repeatStep));
  }
}

// A tap is one step, however slow the finger. Once the player holds the button, the steps since then come at once.
void UIMoveBtn::repeatStep() {
  ++repeats_;
  if (repeats_ == kTapRepeats) step(heldStep_ * kTapRepeats);
  if (repeats_ > kTapRepeats) step(heldStep_);
}

void UIMoveBtn::step(int by) {
  CausedByPlayer scope;  // the player holds the button
  if (int next = std::clamp(count_ + by, least_, most_); next != count_) setCount(next);
}

// The knob stays under the finger; the count is the nearest one. Once the other thumb has pressed a button, the finger
// only rests there until it has gone some way: a tremble must not take the step back.
void UIMoveBtn::onTrack(const TouchEvent& event) {
  const bool goesOn = (event.at - draggedTo_).length() >= TouchEvent::slip;
  if (event.kind == TouchEvent::Press || goesOn) isDragged_ = true;
  if (event.isOver()) isDragged_ = false;
  if (!isDragged_) return placeKnob(part());
  draggedTo_ = event.at;

  float half = knob_.width() / 2;
  float room = track_.width() - knob_.width();
  float at = std::clamp((track_.toLocal(event.at).x - half) / room, 0.f, 1.f);
  int count = toWhole(std::floor(std::lerp(double(least_), double(most_), double(at)) + 0.5), least_, most_);
  if (count != count_) setCount(count);
  placeKnob(at);
}
