// All treasures, what they are made of, and the materials that improve them.
#pragma once
#include "component/screen/basic_module.h"

class HeroTreaWarehouseModule : public BasicModule {
 public:
  HeroTreaWarehouseModule();
};
