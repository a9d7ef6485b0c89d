// Why the server within the client (game/local_server.h) refuses a request of the home city: M100001_4 is its answer -4
// to command 100001, and ErrorCodeConfig has the text. The client's own checks have the same results, since the game
// server refuses an upgrade (280001) with the codes of 100001.
#pragma once

struct ErrorCodeDefine {
  // To build or upgrade.
  static constexpr int M100001_1 = -1;    // no building and no slot there
  static constexpr int M100001_2 = -2;    // an upgrade is running
  static constexpr int M100001_3 = -3;    // highest level
  static constexpr int M100001_4 = -4;    // a resource is short
  static constexpr int M100001_5 = -5;    // another building's level is too low
  static constexpr int M100001_6 = -6;    // no free queue
  static constexpr int M100001_8 = -8;    // gold is short
  static constexpr int M100001_9 = -9;    // the building isn't open yet
  static constexpr int M100001_10 = -10;  // the type may not stand there
  static constexpr int M100001_11 = -11;  // another type stands there

  // To cancel an upgrade or an order.
  static constexpr int M100003_1 = -1;  // no such building
  static constexpr int M100003_2 = -2;  // the upgrade or order is over

  // To speed up an upgrade or an order.
  static constexpr int M100004_1 = -1;  // no such building
  static constexpr int M100004_2 = -2;  // the upgrade is over
  static constexpr int M100004_3 = -3;  // gold is short
  static constexpr int M100004_5 = -5;  // the item is neither there nor sold
  static constexpr int M100004_7 = -7;  // the item is missing, and so is the gold to buy it
  static constexpr int M100004_8 = -8;  // the order is over

  // To pull a building down.
  static constexpr int M100005_1 = -1;  // no such building
  static constexpr int M100005_2 = -2;  // the building can't be pulled down

  // To produce. Soldiers:
  static constexpr int M100006_1 = -1;  // too many at once
  static constexpr int M100006_2 = -2;  // a resource is short
  static constexpr int M100006_3 = -3;  // an item is short
  static constexpr int M100006_4 = -4;  // the queue is full
  static constexpr int M100006_5 = -5;  // the role's level is too low
  static constexpr int M100006_6 = -6;  // the building's level is too low
  // Items, and with them sciences:
  static constexpr int M100006_7 = -7;    // too many at once
  static constexpr int M100006_8 = -8;    // no such product
  static constexpr int M100006_9 = -9;    // the queue is full
  static constexpr int M100006_11 = -11;  // a resource is short
  static constexpr int M100006_12 = -12;  // an item is short
  // Reformed soldiers:
  static constexpr int M100006_13 = -13;  // too many at once
  static constexpr int M100006_14 = -14;  // no such product
  static constexpr int M100006_15 = -15;  // soldiers to reform are short
  static constexpr int M100006_16 = -16;  // a resource is short
  static constexpr int M100006_27 = -27;  // the barracks' level is too low
  static constexpr int M100006_28 = -28;  // the role's level is too low
  // Sciences:
  static constexpr int M100006_18 = -18;  // the academy's level is too low
  static constexpr int M100006_19 = -19;  // the prestige is too low
  static constexpr int M100006_20 = -20;  // the academy's level and the prestige are too low
  static constexpr int M100006_26 = -26;  // the science is in research

  // Automatic building.
  static constexpr int M100011_1 = -1;  // to buy time: gold is short
  static constexpr int M100012_1 = -1;  // to switch it on: no time is left
};
