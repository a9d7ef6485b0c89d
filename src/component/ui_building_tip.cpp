#include "component/ui_building_tip.h"

#include "component/rich_label.h"
#include "component/ui_icon.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/building_config.h"
#include "game/text_words.h"

UIBuildingTip::UIBuildingTip(const PanelPlace& place) : BasicPanel(place) { onTap(getPanelRoot(), &UIBuildingTip::close); }

void UIBuildingTip::onShow(const BuildingStep& step) {
  Row level = BuildingConfig::level(step.type, step.level);
  UIIcon::on(icon).updateData({GamePowerConfig::Building, step.type});
  RichLabel::on(infoTxt).setString(level.cells<RichLine>("info"));
  fill(BuildingConfig::name(step.type), step.level, level.num("time"), Requirement::of(level));
}

void UIBuildingTip::onShow(const ScienceStep& step) {
  Row science = ConfigDataManager::find(ConfigData::MuseumConfig, {{"scienceType", step.science}});
  Row level = ConfigDataManager::find(ConfigData::ScienceLvConfig, {{"scienceType", step.science}, {"level", step.level}});
  UIIcon::on(icon).updateData({GamePowerConfig::Other, science.num("icon")});
  RichLabel::on(infoTxt).setString({{std::string(science.text("desc"))}});
  fill(std::string(science.text("name")), step.level, level.num("time"), Requirement::ofScience(level));
}

void UIBuildingTip::fill(const std::string& name, int level, int time, const std::vector<Requirement>& requirements) {
  setTitle(name);
  nameTxt.setText(name);
  lvTxt.setText(TextWords::get(529, level));
  timeTxt.setText(TimeUtils::getStandardFormatTimeString6(time));
  rows(listView, requirements, &UIBuildingTip::drawRequirement);
}
