// Check boxes of which at most one is ticked.
//
//   UIRadioGroup joinType_{{&find("openBox"), ...}, 1};
#pragma once
#include <vector>

#include "platform/core/handler.h"

class CheckBox;

class UIRadioGroup : public Owner {
 public:
  static constexpr int NONE = 0, FIRST = 1;  // boxes are counted from 1
  UIRadioGroup(std::vector<CheckBox*> boxes, int selected = NONE);
  int getCurSelectIndex() const { return selected_; }
  void setSelectIndex(int index);
  Handler<void()> onChange;  // called when the player ticks a box, or unticks it

 private:
  std::vector<CheckBox*> boxes_;
  int selected_;
};
