// What holding one of the imperial cities brings: a camp strengthens its legion, others yield resources by the hour.
//
//   UIShowEarnPanel::show(city.cells<int>("occupyBuff"), city.num("type"), TextWords::get(Words::whenWhollyHeld));
#pragma once
#include "component/widget/tip_popup.h"

class UIShowEarnPanel : public TipPopup {
 public:
  static constexpr int CAMP = 1;  // type of city
  static void show(const std::vector<int>& buffs, int cityType, const std::string& tip) {
    open<UIShowEarnPanel>("UIShowEarnPanel").setView(buffs, cityType, tip);
  }
  static std::string titleOf(int cityType);

  explicit UIShowEarnPanel(Node& layout) : TipPopup(layout) {}

 private:
  static std::string linesOf(const std::vector<int>& buffs, int cityType);  // EmperorWarBuffConfig
  void setView(const std::vector<int>& buffs, int cityType, const std::string& tip);
};
