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
    addPanels<P...>();
  }
};

// The same for a popup that is no screen's own, and opens over whatever is there:
//
//   using GiftBagModule = PopupOf<GiftBagPanel>;
template <class... P>
class PopupOf final : public BasicModule {
 public:
  PopupOf() {
    uiLayerName = ModuleLayer::UI_TOP_LAYER;
    isFullScreen = false;
    addPanels<P...>();
  }
};
