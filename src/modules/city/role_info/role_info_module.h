// The top of the heads-up display: who the player is and what the city holds.
#pragma once
#include "component/screen/basic_module.h"

class RoleInfoModule : public BasicModule {
 public:
  RoleInfoModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
};
