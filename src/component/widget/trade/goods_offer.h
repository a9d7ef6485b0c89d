// Something of which the player can have several at once: UIGoodsPanel asks him how many.
#pragma once
#include <optional>

#include "component/widget/ui_move_btn.h"
#include "framework/table.h"
#include "game/game_power_config.h"

struct GoodsOffer {
  RewardItem goods;                  // of which he chooses how many
  int most = 100;                    // at once
  Handler<int()> mostNow = {};       // if that may change while he chooses; at 0 the popup closes
  int64_t price = 0;                 // in gold, for each; 0: the player has them, and uses them
  Handler<int64_t()> priceNow = {};  // if that may change while he chooses
  Handler<bool(int count)> onSure;   // sends it, if it can be sent now
  int question = 0;                  // a text with a place for the gold, to be answered before he pays
  UIMoveBtn::Start start = UIMoveBtn::Start::Least;
  bool endsWhenShort = false;  // the popup closes if he has too little gold

  // A seller with a small stock, as it is now. The screen hands his answer on to UIGoodsPanel::onSold.
  struct Seller {
    int stock = 0;                        // that he has left
    std::optional<int> allowed = {};      // how often this player may still buy: one at a time
    std::optional<int64_t> coupons = {};  // that pay like gold

    int most() const { return std::min(stock, allowed ? std::min(1, *allowed) : stock); }
    bool operator==(const Seller&) const = default;
  };
  Handler<Seller()> seller = {};

  static GoodsOffer ofShop(const Row& offer);  // of ShopConfig
  static GoodsOffer toUse(int itemId, UIMoveBtn::Start start = UIMoveBtn::Start::Least);
};
