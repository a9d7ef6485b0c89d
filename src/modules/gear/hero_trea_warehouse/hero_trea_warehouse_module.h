// Treasures that nobody wears, their fragments, and the materials that improve them.
#pragma once
#include "component/screen/basic_module.h"

class HeroTreaWarehouseModule : public BasicModule {
 public:
  HeroTreaWarehouseModule();
};
