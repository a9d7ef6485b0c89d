// Tells about an item: what it is called, what it does, how many there are, and leads to where it belongs.
#pragma once
#include "component/widget/item_look.h"
#include "component/widget/tip_popup.h"

class UIIconTip : public TipPopup {
 public:
  static void show(const RewardItem& item, const IconOptions& options = {});

  explicit UIIconTip(Node& layout) : TipPopup(layout) {}

 private:
  void update() override;
  void onShare(int typeId);
  void onJump(int typeId);

  RewardItem item_;
  IconOptions options_;
};
