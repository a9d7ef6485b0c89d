// Tells about an item: what it is called, what it does, how many there are, and leads to where it belongs.
#pragma once
#include "component/widget/item_look.h"
#include "component/widget/tip_popup.h"

class UIIconTip : public TipPopup {
 public:
  struct Told {
    RewardItem item;
    IconOptions options = {};
  };
  static void show(const RewardItem& item, const IconOptions& options = {});
  static void show(const Handler<Told()>& told);  // what may change while the player reads it, such as the count
  static void showHeld(int item, const IconOptions& options = {});  // with the number that he has

  explicit UIIconTip(Node& layout) : TipPopup(layout) {}

 private:
  void update() override;
  void renderData(const RewardItem& item, IconOptions options);
  void onShare(int typeId);
  void onJump(int typeId);

  Handler<Told()> told_;
  RewardItem item_;
};
