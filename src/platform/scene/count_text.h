// The number on a badge; layouts call it "Count". The badge is its parent, and widens with it to both sides, so that
// long numbers needn't be written smaller.
#pragma once
#include "platform/scene/text.h"

class CountText : public Text {
 public:
  CountText() = default;
  void widenBadge();

 protected:
  CountText(const CountText&) = default;
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void prepare(uint32_t pass) override;  // widens the badge before another number is drawn
};
