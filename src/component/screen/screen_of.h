// A module that is no more than its panels, the first of which is the main one:
//
//   using RankModule = ScreenOf<ModuleShowType::LEFT, RankPanel>;
#pragma once
#include "component/screen/basic_module.h"

template <ModuleShowType entrance, class... P>
class ScreenOf final : public BasicModule {
 public:
  ScreenOf() {
    showActionType = entrance;
    panels<P...>();
  }
};
