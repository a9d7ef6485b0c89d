// A symbol of the slot machine in the frame of its quality, with a count.
//
//   UIOtherIcon::on(row.symbol).updateData({.color = 3, .typeid_ = 5, .num = 7});
#pragma once
#include "platform/scene/node.h"

struct OtherIconInfo {
  int color = 1, typeid_ = 0, num = 0;  // quality; symbol; a count of 0 is not shown
};

class UIOtherIcon : public Owner {
 public:
  static UIOtherIcon& on(Node& holder) { return holder.attached<UIOtherIcon>(); }
  void updateData(const OtherIconInfo& info);

  explicit UIOtherIcon(Node& holder);  // made by on()

 private:
  Node& root_;
};
