// The war over the four lord cities: how it stands everywhere, and the battle for one of them.
#pragma once
#include "component/screen/basic_module.h"

class LordCityModule : public BasicModule {
 public:
  LordCityModule();
  int cityId() const { return cityId_; }  // the city that was looked at last
  void openCityInfo(int cityId);

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onOpenedAgain(const ExtraMsg& extraMsg) override;
  void onStateChange(int cityId);

  int cityId_ = 0;
};
