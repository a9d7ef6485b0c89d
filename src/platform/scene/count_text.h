// The number on a badge. The picture below it widens with it to both sides, so that long numbers needn't be written
// smaller. In layouts "Count".
#pragma once
#include "platform/scene/text.h"

class CountText : public Text {
 public:
  CountText() = default;
  void fitGround();

 protected:
  CountText(const CountText&) = default;
  std::shared_ptr<Node> copy() const override;
  void prepare(uint32_t pass) override;
};
