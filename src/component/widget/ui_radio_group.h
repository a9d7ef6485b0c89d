// Check boxes of which at most one is ticked.
//
//   UIRadioGroup joinType_{{&find("openBox"), ...}, 1};
#pragma once
#include <vector>

#include "platform/core/handler.h"

class CheckBox;

class UIRadioGroup : public Owner {
 public:
  UIRadioGroup(std::vector<CheckBox*> boxes, int selected = 0);  // 1 is the first, 0 none
  int getCurSelectIndex() const { return selected_; }
  void setSelectIndex(int index);
  Handler<void()> onChange;  // by the player

 private:
  std::vector<CheckBox*> boxes_;
  int selected_;
};
