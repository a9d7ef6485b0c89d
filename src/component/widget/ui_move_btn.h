// Chooses a count: a knob on a track, with buttons for one less and one more that repeat while they are held. On a
// "countSlider" of a layout:
//
//   UIMoveBtn& slider = UIMoveBtn::on(find("slider"));
//   slider.onChange = handler(this, &X::onCount);          // void onCount(int count)
//   slider.setEnterCount(affordable);                      // from 1
#pragma once
#include "component/screen/basic_component.h"

class ProgressBar;
struct TouchEvent;

class UIMoveBtn : public BasicComponent {
 public:
  static UIMoveBtn& on(Node& slider) { return slider.getOrAttach<UIMoveBtn>(); }
  explicit UIMoveBtn(Node& slider);  // made by on()

  enum class Start { Least, Most };
  // Begins anew, with a count from `least` to `most`.
  void setEnterCount(int most, Start start = Start::Most, int least = 1);
  // For a highest count that changes while the player looks. His choice stays: if it is out of reach for a while, it
  // comes back.
  void setMost(int most);
  void followMost(int most);  // the same, but a player who has chosen the highest count gets the new one
  void setCount(int count);
  int count() const { return count_; }
  Handler<void(int)> onChange;  // called after every change, also by code

 private:
  void onStep(int by, const TouchEvent& event);
  void repeatStep();
  void step(int by);
  void onTrack(const TouchEvent& event);
  void setLimits(int most);
  void applyCount(int count);
  void placeKnob(float part);
  float part() const;

  Node& minus_ = find("minusBtn");
  Node& plus_ = find("plusBtn");
  Node& track_ = find("track");
  Node& knob_ = find("track/moveBtn");
  ProgressBar& bar_;
  int askedLeast_ = 1;  // as setEnterCount was called; least_ is never above most_
  int least_ = 1, most_ = 1, count_ = 1;
  int chosen_ = 1;  // count_, unless that is out of reach for now
  bool choseMost_ = true;
  bool isDragged_ = false;  // the knob follows a finger
  Vec2 draggedTo_;          // where the finger was when it last moved the knob
  // The button that is held, as the step of -1 or 1 that it makes, and how often it has repeated.
  int heldStep_ = 0, repeats_ = 0;
};
