// The upper bar over the city and the world map. Most of its figures lead to a screen or a tip about them.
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
  void onModuleButton(std::string_view module);
  void onVip();
  void onWarehouse();
  void onBoom();
  void updateHead();
  void updateSkillHint();

  UIHeadImg& head_ = UIHeadImg::on(find("top/headBtn/head"));
  Text& levelTxt_ = find("top/headBtn/levelTxt");
  Effect& skillArrow_ = find("top/headBtn/skillArrow");
  Text& nameTxt_ = find("top/nameTxt");
  ProgressBar& expBar_ = find("top/exp/bar");
  Text& expTxt_ = find("top/exp/curTxt");
  Text& expNeedTxt_ = find("top/exp/needTxt");
  Effect& levelUpArrow_ = find("top/exp/arrow");
  Effect& levelUpShine_ = find("top/exp/shine");
  ProgressBar& energyBar_ = find("top/energy/barBg/bar");
  Text& energyTxt_ = find("top/energy/numTxt");
  Text& boomTxt_ = find("top/boom/numTxt");
  Text& boomLimitTxt_ = find("top/boom/limitTxt");
  Text& powerTxt_ = find("top/power/numTxt");
  Text& vipTxt_ = find("top/vip/numTxt");
  Text& goldTxt_ = find("top/gold/numTxt");
  ResourceFigures& resources_ = find("top/warehouseBtn")->getOrAttach<ResourceFigures>();
};
