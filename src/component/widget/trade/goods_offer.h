// Something of which the player can have several at once: UIGoodsPanel asks him how many. It gets a function that says
// what is offered now, so that he never chooses at an old price.
#pragma once
#include <optional>

#include "component/widget/ui_move_btn.h"
#include "framework/table.h"
#include "game/game_power_config.h"

struct GoodsOffer {
  RewardItem goods;                 // of which he chooses how many
  int64_t price = 0;                // in gold, for each; 0: the player has them, and uses them
  int most = 100;                   // at once; when there are none left, the popup closes
  Handler<bool(int count)> onSure;  // sends it; false if it can't be sent now
  int question = 0;                 // a text with a place for the gold, to be answered before he pays
  UIMoveBtn::Start start = UIMoveBtn::Start::Least;
  bool closesWhenShortOfGold = false;  // the popup, if he has too little

  // A seller with a small stock. The screen hands his answer on to UIGoodsPanel::onSold.
  struct Seller {
    int stock = 0;                        // that he has left
    std::optional<int> allowed = {};      // how often this player may still buy: one at a time
    std::optional<int64_t> coupons = {};  // that pay like gold

    int most() const { return std::min(stock, allowed ? std::min(1, *allowed) : stock); }
  };
  std::optional<Seller> seller = {};

  int mostNow() const { return seller ? seller->most() : most; }

  using Offering = Handler<std::optional<GoodsOffer>()>;       // nothing: it is no longer to be had
  static Offering ofShop(const Row& offer, int question = 0);  // of ShopConfig
  static Offering toUse(int itemId, UIMoveBtn::Start start = UIMoveBtn::Start::Least);
};
