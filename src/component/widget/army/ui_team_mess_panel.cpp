#include "component/widget/army/ui_team_mess_panel.h"

#include "component/screen/texture_manager.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/proxy/army/team_proxy.h"
#include "game/text_words.h"

UITeamMessPanel::UITeamMessPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(335));  // 选择士兵
  slider_.onChange = handler(this, &UITeamMessPanel::onCount);
  onGuardedTap(find("sureBtn"), &UITeamMessPanel::onSure);
  listen(AppEvent::PROXY_DEFTEAM_UPDATE, &UITeamMessPanel::onShowHandler);
}

void UITeamMessPanel::setSubject(const SoldierChoice& subject) {
  subject_ = subject;
  chosen_ = {};
}

// Soldiers come and go while the player chooses: his choice stays, but if he has chosen all, he gets the new number.
void UITeamMessPanel::onShowHandler() {
  freeSoldiers_ = subject_.free();
  if (freeSoldiers_.empty()) return hide();

  const SoldierInfo* kind = lookUp(freeSoldiers_, chosen_.typeid_, &SoldierInfo::typeid_);
  if (!kind) {
    choose(freeSoldiers_.front().typeid_);
  } else {
    slider_.followMost(std::min(kind->num, subject_.cap));
  }
}

void UITeamMessPanel::choose(int typeId) {
  auto kind = std::ranges::find(freeSoldiers_, typeId, &SoldierInfo::typeid_);
  chosen_ = {typeId, 0};
  slider_.setEnterCount(std::min(kind->num, subject_.cap));  // begins with all, and calls onCount
  refresh();
}

void UITeamMessPanel::onCount(int count) {
  chosen_.num = count;
  useCount_.setText(std::to_string(count));
  refresh();
}

void UITeamMessPanel::refresh() { fillCells(list_, freeSoldiers_, &UITeamMessPanel::drawCell); }

void UITeamMessPanel::drawCell(Cell& cell, const SoldierInfo& soldiers) {
  auto [typeId, num] = soldiers;
  bool isChosen = typeId == chosen_.typeid_;
  Row kind = ConfigDataManager::find(ConfigData::ArmKindsConfig, typeId);
  TextureManager::onUpdateSoldierImg(cell.person, typeId);
  cell.name.setText(kind.text("name"));
  cell.name.setColor(ColorUtils::getColorByQuality(kind.num("color")));
  cell.rest.setText(std::to_string(isChosen ? num - chosen_.num : num));
  cell.chosen.setVisible(isChosen);
  onGuardedTap(cell.root, &UITeamMessPanel::choose, typeId);
}

void UITeamMessPanel::onSure() {
  hide();
  subject_.onChosen(chosen_);
}
