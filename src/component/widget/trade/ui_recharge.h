// Tells the player that he has too little gold, and leads to where there is more. Whatever costs gold asks first:
//
//   if (UIRecharge::canPay(price)) proxy<ItemProxy>().buyGoods(id, num);
//   UIRecharge::ask(price, {.content = "...", .onOk = handler(this, &X::buy)});    // first asks whether he wants to
//   UIRecharge::confirm(price, "...", handler(this, &X::buy));   // only if he can, and unless he wants no such questions
#pragma once
#include "component/widget/top_popup.h"
#include "game/game_ui.h"

class UIRecharge : public TopPopup {
 public:
  static bool canPay(int64_t gold);
  static void ask(int64_t gold, MessageBox question);
  static void confirm(int64_t gold, const std::string& question, const Handler<void()>& buy);

  explicit UIRecharge(Node& layout);

 private:
  void onRecharge();
};
