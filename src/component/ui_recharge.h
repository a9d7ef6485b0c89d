// Tells the player that he has too little gold, and leads to where there is more.
#pragma once
#include "component/basic_component.h"

class UIRecharge : public BasicComponent {
 public:
  // Whether the player has so much gold; offers him some when he hasn't. Every price in gold is asked for with it.
  static bool canPay(int64_t gold);

  explicit UIRecharge(Node& layout);

 private:
  void onRecharge();
  void close();
};
