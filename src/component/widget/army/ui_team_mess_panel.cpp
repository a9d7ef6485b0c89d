#include "component/widget/army/ui_team_mess_panel.h"

#include "component/screen/texture_manager.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/proxy/army/team_proxy.h"
#include "game/text_words.h"

UITeamMessPanel::UITeamMessPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(335));  // 选择士兵
  slider_.onChange = handler(this, &UITeamMessPanel::onCount);
  onTap(find("sureBtn"), &UITeamMessPanel::onSure);
  listen(AppEvent::PROXY_DEFTEAM_UPDATE, &UITeamMessPanel::onShowHandler);
}

void UITeamMessPanel::setSubject(const SoldierAsk& ask) {
  ask_ = ask;
  choice_ = {};
}

// Soldiers come and go while the player chooses: his choice stays, but if he has chosen all, he gets the new number.
void UITeamMessPanel::onShowHandler() {
  free_ = ask_.free();
  if (free_.empty()) return hide();

  auto kind = std::ranges::find(free_, choice_.typeid_, &SoldierInfo::typeid_);
  if (kind == free_.end()) {
    choose(free_.front().typeid_);
  } else {
    slider_.followMost(std::min(kind->num, ask_.cap));
  }
}

void UITeamMessPanel::choose(int typeId) {
  auto kind = std::ranges::find(free_, typeId, &SoldierInfo::typeid_);
  choice_ = {typeId, 0};
  slider_.setEnterCount(std::min(kind->num, ask_.cap));  // begins with all, and tells onCount
  refresh();
}

void UITeamMessPanel::onCount(int count) {
  choice_.num = count;
  useCount_.setText(std::to_string(count));
  refresh();
}

void UITeamMessPanel::refresh() { fillCells(list_, free_, &UITeamMessPanel::drawCell); }

void UITeamMessPanel::drawCell(Cell& cell, const SoldierInfo& soldiers) {
  auto [typeId, num] = soldiers;
  bool isChosen = typeId == choice_.typeid_;
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId);
  TextureManager::onUpdateSoldierImg(cell.person, typeId);
  cell.name.setText(kind.text("name"));
  cell.name.setColor(ColorUtils::getColorByQuality(kind.num("color")));
  cell.rest.setText(std::to_string(isChosen ? num - choice_.num : num));
  cell.chosen.setVisible(isChosen);
  onTap(cell.root, &UITeamMessPanel::choose, typeId);
}

void UITeamMessPanel::onSure() {
  hide();
  ask_.onChosen(choice_);
}
