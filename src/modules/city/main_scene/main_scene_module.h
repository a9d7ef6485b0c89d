// The home city, which stays open behind all other screens.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/task_proxy.h"

namespace AppEvent {
inline constexpr Event<bool> HIDE_MAIN_BTN{"scene_event", "hide_main_btn"};  // a finger moves the city
}

class MainSceneModule : public BasicModule {
 public:
  MainSceneModule();
  void setHidden(Hidden why, bool on) override;
  static void showAlone();                  // whatever the player was doing
  static void setDisplayAside(bool aside);  // what lies over the city makes room for a building's panel

 private:
  // A building that is asked for comes with its panel, see ModuleJumpManager.
  void onAskedAgain(const ExtraMsg& extraMsg) override { showAskedPanel(extraMsg); }
  void onEnterScene();
  void onTaskGuide(const TaskGuide& guide);
};
