// What the rankings and the reports of a lord city's war have in common: both are opened for one city.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/war/lord_city_proxy.h"

class LordCityLists : public BasicModule {
 public:
  int cityId() const { return cityId_; }

 protected:
  LordCityLists() { showActionType = ModuleShowType::LEFT; }

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override {
    if (const auto* asked = std::any_cast<WhichCity>(&extraMsg.data)) cityId_ = asked->cityId;
  }
  int cityId_ = 0;
};
