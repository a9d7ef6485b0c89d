// The number on a badge, in layouts "Count". The badge, its parent, widens with it to both sides, so that long numbers
// needn't be written smaller.
#pragma once
#include "platform/scene/text.h"

class CountText : public Text {
 public:
  CountText() = default;
  void widenBadge();

 protected:
  CountText(const CountText&) = default;
  std::shared_ptr<Node> copy() const override;
  void prepare(uint32_t pass) override;  // called before another number is drawn
};
