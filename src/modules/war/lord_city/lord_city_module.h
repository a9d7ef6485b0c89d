// The war over the four lord cities: how it stands everywhere, and the battle for the city that LordCityProxy has selected.
#pragma once
#include "component/screen/basic_module.h"

class LordCityModule : public BasicModule {
 public:
  LordCityModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onStateChange(int cityId);
};
