#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/city/resource_figures.h"
#include "component/widget/ui_head_img.h"
#include "platform/scene/effect.h"

class RoleInfoPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "RoleInfoPanel";
  explicit RoleInfoPanel(const PanelPlace& place);

 private:
  void onShowHandler() override { updateView(); }  // also after a new login
  void updateView();
  void updateExp(int level);
  void updateBoom();
  void onOpen(std::string_view module);
  void onVip();
  void onWarehouse();
  void onBoom();
  void updateHead();
  void updateSkillHint();

  UIHeadImg& head = UIHeadImg::on(find("top/headBtn/head"));
  Text& levelTxt = find("top/headBtn/levelTxt");
  Effect& skillArrow = find("top/headBtn/skillArrow");
  Text& nameTxt = find("top/nameTxt");
  ProgressBar& expBar = find("top/exp/bar");
  Text& expTxt = find("top/exp/curTxt");
  Text& expNeedTxt = find("top/exp/needTxt");
  Effect& levelUpArrow = find("top/exp/arrow");
  Effect& levelUpShine = find("top/exp/shine");
  ProgressBar& energyBar = find("top/energy/barBg/bar");
  Text& energyTxt = find("top/energy/numTxt");
  Text& boomTxt = find("top/boom/numTxt");
  Text& boomLimitTxt = find("top/boom/limitTxt");
  Text& powerTxt = find("top/power/numTxt");
  Text& vipTxt = find("top/vip/numTxt");
  Text& goldTxt = find("top/gold/numTxt");
  ResourceFigures& resources = find("top/warehouseBtn")->as<ResourceFigures>();
};
