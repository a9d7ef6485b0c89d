// The war over the four lord cities: how it stands everywhere, and the battle for one of them.
#pragma once
#include "component/screen/basic_module.h"

class LordCityModule : public BasicModule {
 public:
  LordCityModule();
  int cityId() const { return cityId_; }  // the city that was looked at last
  void openCityInfo(int cityId);

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onOpenedAgain(const ExtraMsg& extraMsg) override;
  void onStateChange(int cityId);

  int cityId_ = 0;
};

// What both screens of the war have in common: title, ground and help, the chat, and how a city looks.
class LordCityScreen : public BasicPanel {
 protected:
  explicit LordCityScreen(const PanelPlace& place);
  // Shows a city with its name and number. The place has a "town/cityImg", a "nameImg" and a "numImg".
  static void showCity(Node& place, int cityId);

 private:
  void onChat();
};
