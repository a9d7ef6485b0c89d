// Tells the player that he has too little gold, and leads to where there is more. Offers do that by themselves
// (offer_button.h).
#pragma once
#include "component/widget/top_popup.h"

class UIRecharge : public TopPopup {
 public:
  static void show();
  static bool canPayOrSay(int64_t gold);

  explicit UIRecharge(Node& layout);

 private:
  void update() override;
  void showGifts();
  void showVip();
  void onRecharge();
};
