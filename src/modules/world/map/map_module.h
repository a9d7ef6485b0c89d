// The world map, which takes the home city's place on the screen. To show a place of it: ModuleJumpManager::showTile.
#pragma once
#include "component/screen/basic_module.h"

class MapModule : public BasicModule {
 public:
  MapModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
};
