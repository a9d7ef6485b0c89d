#include "component/widget/city/ui_building_tip.h"

#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "framework/time_utils.h"
#include "game/proxy/city/technology_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

UIBuildingTip::UIBuildingTip(Node& layout) : TipPopup(layout) {
  listView_.setTouchEnabled(false);  // the list is as long as its rows: a tap there closes the tip, too
}

void UIBuildingTip::showBuilding(BuildingPos at) {
  auto& tip = open<UIBuildingTip>("UIBuildingTip");
  tip.building_ = at;
  tip.science_ = 0;
  tip.update();
}

void UIBuildingTip::showScience(int type) {
  auto& tip = open<UIBuildingTip>("UIBuildingTip");
  tip.science_ = type;
  tip.update();
}

void UIBuildingTip::drawBuilding() {
  const int type = building_.buildingType;
  const Building built = proxy<BuildingProxy>().getBuildingInfo(building_);
  const int level = built ? built->level : 0;
  const int shownLevel = std::max(level, 1);
  Row next = BuildingConfig::level(type, level);  // says what it takes to leave this level

  UIIcon::on(find("icon")).updateData({GamePowerConfig::Building, type});
  const RichLabelLines info = BuildingConfig::level(type, shownLevel).cells<RichLine>("info");
  fill(BuildingConfig::name(type), shownLevel, next.num("time"), info, Requirement::of(next));
}

void UIBuildingTip::drawScience() {
  Row science = TechnologyProxy::rowOf(science_);
  const int level = proxy<TechnologyProxy>().getTechnologyLevel(science_);
  Row next = TechnologyProxy::stepFrom(science_, level);

  UIIcon::on(find("icon")).updateData({GamePowerConfig::Other, science.num("icon")});
  const auto& city = proxy<BuildingProxy>();
  int academy = city.getBuildingMaxLvByType(BuildingTypeConfig::SCIENCE).index;
  int time = city.getBuildingProductionTime({BuildingTypeConfig::SCIENCE, academy}, science_, 1);  // for one level

  fill(std::string(science.text("name")), level, time, {{std::string(science.text("desc"))}},
       Requirement::ofScience(next));
}

void UIBuildingTip::fill(const std::string& name, int level, int time, const RichLabelLines& info,
                         const std::vector<Requirement>& requirements) {
  Text& title = find("top/plate/name");
  Text& lvTxt = find("lvTxt");
  Text& timeTxt = find("timeTxt");
  Text& infoTxt = find("infoTxt");

  title.setText(name);
  bool isHighest = time == 0;
  lvTxt.setText(TextWords::get(Words::level, level) + (isHighest ? "  " + TextWords::get(Words::topLevel) : ""));
  timeTxt.setText(TimeUtils::getStandardFormatTimeString6(time));
  timeTxt.setVisible(!isHighest);
  find("clockImg")->setVisible(!isHighest);

  RichLabel::on(infoTxt).setString(info);
  fillRows(listView_, requirements, &RequirementRow::show);

  float rowHeight = listView_.model()->height() + listView_.margin();
  float otherParts = 226;  // the height of all but the text and the list
  listView_.setSize(listView_.width(), float(requirements.size()) * rowHeight);
  getPanelRoot().setSize(getPanelRoot().width(), otherParts + infoTxt.height() + listView_.height());
}
