// A symbol of the slot machine in the frame of its quality, with a count.
//
//   UIOtherIcon::on(row.symbol).updateData({.color = 3, .typeid_ = 5, .num = 7});
#pragma once
#include "platform/scene/node.h"

struct OtherIconInfo {
  int color = 1;    // of its quality
  int typeid_ = 0;  // which symbol it is
  int num = 0;      // 0: no count is shown
};

class UIOtherIcon : public Owner {
 public:
  static UIOtherIcon& on(Node& holder) { return holder.getOrAttach<UIOtherIcon>(); }
  void updateData(const OtherIconInfo& info);

  explicit UIOtherIcon(Node& holder);  // made by on()

 private:
  Node& root_;
};
