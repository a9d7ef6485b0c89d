// Which ordnance the soldiers of each arm bear.
#pragma once
#include "component/screen/basic_module.h"

class PartsModule : public BasicModule {
 public:
  PartsModule();
};
