// What there is of ordnance besides the worn parts: parts, pieces and materials, and the exchange of spar for more.
#pragma once
#include "component/screen/basic_module.h"

class PartsWarehouseModule : public BasicModule {
 public:
  PartsWarehouseModule();
};
