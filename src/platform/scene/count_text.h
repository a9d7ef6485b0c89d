// The number on a badge: the picture that it lies on grows with it to both sides, so that a long one stays as large as a
// short one. In layouts "Count".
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
