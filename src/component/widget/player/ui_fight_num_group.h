// A number whose figures turn, one after the other from the left, until they show another number:
//
//   parent.add<UIFightNumGroup>(1234, 1240).setPosition(200, 500);
//
// It begins at once and stays until it is taken away. The roll that players see when their power changes is power_roll.h.
#pragma once
#include <cstdint>

#include "platform/scene/digit_label.h"

class UIFightNumGroup : public Node {
 public:
  UIFightNumGroup(int64_t from, int64_t to);
  std::string text() const;  // the figures that are seen now

 private:
  std::vector<DigitLabel*> digits_;
};
