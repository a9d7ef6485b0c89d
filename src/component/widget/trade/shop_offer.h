// A row of any shop, on a "shopOffer" of a layout:
//
//   void X::draw(ShopRow& row, const Row& goods) {
//     offerOn(row.buyBtn, this, &X::purchaseOffer, goods.num("ID"));
//     row.show({.goods = reward, .price = {kind, id, 30}, .bought = 2, .most = 5});    // greyed if he can't buy it
//   }
#pragma once
#include <string>

#include "framework/table.h"
#include "game/game_power_config.h"
#include "platform/scene/button.h"

struct ShopOffer {
  RewardItem goods;
  RewardItem price;
  int bought = 0, most = 0;  // most 0: no limit
  // Whether it can be tapped when all are bought: the server may have begun a new day already.
  bool isOpenAtLimit = false;
  std::string lack = {};  // says what the player needs to buy it; replaces the info
  std::string info = {};  // if empty, the goods' own description is shown

  // Always true for a price in gold: a player who has too little can get more.
  bool isAffordable() const;
  bool isOpen() const { return lack.empty() && (most == 0 || bought < most || isOpenAtLimit) && isAffordable(); }
  // An offer from the tables with the columns target, consume, daymax, condition and describe.
  static ShopOffer of(Row goods, int bought = 0);
  // What is sold by the tables with the columns type, typeID and num.
  static RewardItem goodsOf(const Row& row) { return {row.num("type"), row.num("typeID"), row.num("num")}; }
};

struct ShopRow {
  Node& root;
  Node& icon = root.find("icon");
  Text& name = root.find("nameTxt");
  Text& times = root.find("timesTxt");
  Text& info = root.find("infoTxt");
  Sprite& coin = root.find("priceImg");
  Text& price = root.find("priceTxt");
  Button& buyBtn = root.find("buyBtn");

  void show(const ShopOffer& offer);
};
