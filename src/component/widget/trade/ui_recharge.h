// Tells the player that he has too little gold, and leads to where there is more. Whatever costs gold asks a Question
// first, or is bought with a button that names its price:
//
//   if (UIRecharge::canPay(price)) proxy<ItemProxy>().buyGoods(id, num);
#pragma once
#include "component/widget/top_popup.h"
#include "game/game_ui.h"

class UIRecharge : public TopPopup {
 public:
  static bool canPay(int64_t gold);

  explicit UIRecharge(Node& layout);

 private:
  void showGifts();
  void showVip();
  void onRecharge();
};
