// Something of which the player can have several at once: UIGoodsPanel asks him how many. It gets a function that says
// what is offered now, so that he never chooses at an old price.
#pragma once
#include <optional>

#include "component/widget/ui_move_btn.h"
#include "framework/table.h"
#include "game/game_power_config.h"

struct GoodsOffer {
  RewardItem goods;
  // Gold for each. 0: the player has the goods already, and uses them.
  int64_t price = 0;
  // How many the player can take at once. When none are left, the popup closes.
  int most = 100;
  // Sends the request. False: it can't be sent now.
  Handler<bool(int count)> onSure;
  // The text that asks the player before he pays, with a place for the gold. 0: he isn't asked.
  int question = 0;
  UIMoveBtn::Start start = UIMoveBtn::Start::Least;
  bool closesWhenShortOfGold = false;

  // A seller with a small stock. The screen hands his answer on to UIGoodsPanel::onSold.
  struct Seller {
    int stock = 0;  // what he has left
    // How often this player may still buy, one at a time. None: as much as there is.
    std::optional<int> allowed = {};
    std::optional<int64_t> coupons = {};  // the player's coupons, which pay like gold

    int most() const { return std::min(stock, allowed ? std::min(1, *allowed) : stock); }
  };
  std::optional<Seller> seller = {};

  int mostNow() const { return seller ? seller->most() : most; }

  // Yields none once the goods can't be had any more.
  using Offering = Handler<std::optional<GoodsOffer>()>;
  static Offering ofShop(const Row& offer, int question = 0);  // a row of ShopConfig
  static Offering toUse(int itemId, UIMoveBtn::Start start = UIMoveBtn::Start::Least);
};
