// The four lord cities: who holds them, how far each war is, and what they have earned the player.
#pragma once
#include "game/proxy/war/lord_city_proxy.h"
#include "modules/war/lord_city/lord_city_module.h"
#include "platform/scene/button.h"
#include "platform/scene/effect.h"

class LordCityMainPanel : public LordCityScreen {
 public:
  static constexpr auto NAME = "LordCityMainPanel";
  explicit LordCityMainPanel(const PanelPlace& place);
  void update() override;

 private:
  struct CityView {
    Node& root;
    Sprite& mark = root.find("mark");
    Button& box = root.find("boxBtn");
    Effect& knife = root.find("knife");
    Effect& frame = root.find("frame");
    Text& legion = root.find("legionTxt");
    Text& opens = root.find("openTxt");
    Text& state = root.find("strip/stateTxt");
    Text& time = root.find("strip/timeTxt");
    std::string shownMark = {};
  };
  void drawCities();
  void drawCity(const LordCityInfo& city);
  void showQualify();
  void onShowHandler() override;
  void showState(CityView& view, int cityId);
  void onCity(int cityId);
  void onBox(int cityId);
  void onPower();

  std::vector<CityView> cityViews_ = findNumbered<CityView>("cities/city", 4);
};
