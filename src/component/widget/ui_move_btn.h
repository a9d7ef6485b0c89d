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
  // For a most that changes while the player looks. His choice stays, and if it is out of reach for a while, it comes
  // back.
  void setMost(int most);
  void followMost(int most);  // the same, but if he has chosen the most, he gets the new most
  void setCount(int count);
  int count() const { return count_; }
  Handler<void(int)> onChange;  // called after every change, also by code

 private:
  void onStep(int by, const TouchEvent& event);
  void onHeld();
  void step(int by);
  void onTrack(const TouchEvent& event);
  void limit(int most);
  void put(int count);
  void show(float part);
  float part() const;

  Node& minus_ = find("minusBtn");
  Node& plus_ = find("plusBtn");
  Node& track_ = find("track");
  Node& knob_ = find("track/moveBtn");
  ProgressBar& bar_;
  int askedLeast_ = 1;  // least_ is lower if the most is
  int least_ = 1, most_ = 1, count_ = 1;
  int chosen_ = 1;  // count_, unless that is out of reach for now
  bool choseMost_ = true;
  bool isDragged_ = false;  // the knob follows a finger
  Vec2 draggedTo_;          // where the finger was when it last moved the knob
  // The button that is held, as the step of -1 or 1 that it makes, and how often it has repeated.
  int held_ = 0, repeats_ = 0;
};
