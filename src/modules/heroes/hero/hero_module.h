// The lineup: which hero stands on which of the six places, and what he is worth there.
#pragma once
#include "component/screen/basic_module.h"

class HeroModule : public BasicModule {
 public:
  HeroModule();
};
