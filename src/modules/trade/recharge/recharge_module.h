// Gold for money: the amounts that can be paid, and how far the next VIP level is.
#pragma once
#include "component/screen/basic_module.h"

class RechargeModule final : public BasicModule {
 public:
  RechargeModule();

 private:
  void onOpenModule(const ExtraMsg&) override;
};
