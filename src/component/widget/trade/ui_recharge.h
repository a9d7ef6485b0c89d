// Tells the player that he has too little gold, and leads to where there is more. Whatever costs gold asks first:
//
//   if (UIRecharge::canPay(price)) proxy<ItemProxy>().buyGoods(id, num);
//   UIRecharge::ask(price, {.content = "...", .onOk = handler(this, &X::buy)});    // first asks whether he wants to
//   UIRecharge::confirm(price, "...", handler(this, &X::buy));   // only if he can, and unless he wants no such questions
//
// Where the price may change while the question stands there (a new day, a purchase under way), the function that asked
// is named, too, and called once more when the player agrees. What he agreed to pay is then paid without another
// question, likewise if it costs less by now; what has become dearer is asked anew:
//
//   void X::onBuy(int id) { ... UIRecharge::ask(price, {... handler(this, &X::buy, id)}, handler(this, &X::onBuy, id)); }
#pragma once
#include "component/widget/top_popup.h"
#include "game/game_ui.h"

class UIRecharge : public TopPopup {
 public:
  static bool canPay(int64_t gold);
  static void ask(int64_t gold, MessageBox question, const Handler<void()>& again = {});
  static void confirm(int64_t gold, const std::string& question, const Handler<void()>& buy,
                      const Handler<void()>& again = {});

  explicit UIRecharge(Node& layout);

 private:
  void showGifts();
  void showVip();
  void onRecharge();
};
