// The home city, which stays open behind all other screens.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/player/role_proxy.h"

namespace AppEvent {
inline constexpr Event<bool> HIDE_MAIN_BTN;  // whether a finger holds the city; the buttons over it hide then
}

class MainSceneModule : public BasicModule {
 public:
  MainSceneModule();
  static void setHudAside(bool aside);  // the bars over the city make room for a building's panel

 private:
  void onOpenedAgain(const ExtraMsg& extraMsg) override;
  void onSightChange(bool isInSight) override;
  void onEnterScene();
};
