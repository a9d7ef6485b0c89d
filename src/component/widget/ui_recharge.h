// Tells the player that he has too little gold, and leads to where there is more. Whatever costs gold asks first:
//
//   if (UIRecharge::canPay(price)) proxy<ItemProxy>().buyGoods(id, num);
#pragma once
#include "component/screen/basic_component.h"
#include "component/screen/panel_frame.h"

class UIRecharge : public BasicComponent {
 public:
  static bool canPay(int64_t gold);

  explicit UIRecharge(Node& layout);

 private:
  void onRecharge();
  void close() { getPanelRoot().parent()->removeFromParent(); }
  PanelFrame frame{getPanelRoot(), handler(this, &UIRecharge::close)};
};
