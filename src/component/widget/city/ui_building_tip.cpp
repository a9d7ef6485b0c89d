#include "component/widget/city/ui_building_tip.h"

#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/proxy/city/building_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

UIBuildingTip::UIBuildingTip(Node& layout) : TipPopup(layout) {
  listView.setTouchEnabled(false);  // the list is as long as its rows: a tap there closes the tip, too
}

// For a building that isn't built yet, the tip tells what its first level brings.
void UIBuildingTip::show(const BuildingStep& step) {
  auto& tip = open<UIBuildingTip>("UIBuildingTip");
  Row next = BuildingConfig::level(step.type, step.level);  // tells what it takes to leave this level
  const int told = std::max(step.level, 1);
  UIIcon::on(tip.find("icon")).updateData({GamePowerConfig::Building, step.type});
  tip.fill(BuildingConfig::name(step.type), told, next.num("time"),
           BuildingConfig::level(step.type, told).cells<RichLine>("info"), Requirement::of(next));
}

void UIBuildingTip::show(const ScienceStep& step) {
  auto& tip = open<UIBuildingTip>("UIBuildingTip");
  Row science = ConfigDataManager::find(ConfigData::MuseumConfig, {{"scienceType", step.science}});
  Row level =
      ConfigDataManager::find(ConfigData::ScienceLvConfig, {{"scienceType", step.science}, {"level", step.level}});
  UIIcon::on(tip.find("icon")).updateData({GamePowerConfig::Other, science.num("icon")});
  const auto& city = proxy<BuildingProxy>();
  int academy = city.getBuildingMaxLvByType(BuildingTypeConfig::SCIENCE).index;
  int time = city.getBuildingProductionTime(BuildingTypeConfig::SCIENCE, academy, step.science, 1);
  tip.fill(std::string(science.text("name")), step.level, time, {{std::string(science.text("desc"))}},
           Requirement::ofScience(level));
}

void UIBuildingTip::fill(const std::string& name, int level, int time, const RichLabelLines& info,
                         const std::vector<Requirement>& requirements) {
  Text &title = find("top/plate/name"), &lvTxt = find("lvTxt"), &timeTxt = find("timeTxt"), &infoTxt = find("infoTxt");
  title.setText(name);
  bool isHighest = time == 0;
  lvTxt.setText(TextWords::get(Words::level, level) + (isHighest ? "  " + TextWords::get(Words::topLevel) : ""));
  timeTxt.setText(TimeUtils::getStandardFormatTimeString6(time));
  timeTxt.setVisible(!isHighest);
  find("clockImg")->setVisible(!isHighest);
  RichLabel::on(infoTxt).setString(info);
  rows(listView, requirements, &RequirementRow::show);

  float row = listView.model()->height() + listView.margin(), around = 226;
  listView.setSize(listView.width(), float(requirements.size()) * row);
  getPanelRoot().setSize(getPanelRoot().width(), around + infoTxt.height() + listView.height());
}
