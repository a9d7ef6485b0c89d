#include "modules/army/team/team_squire_panel.h"

#include "component/widget/army/ui_set_team_panel.h"
#include "game/text_words.h"
#include "game/words.h"

// Saving leads to the list of saved teams, so the form's own button for it is hidden.
TeamSquirePanel::TeamSquirePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("budui");
  frame().setBgType(ModulePanelBgType::TEAM);
  find("form/squreBtn")->setVisible(false);
}

void TeamSquirePanel::onShowHandler() {
  if (form_.isArranged()) return;
  const auto& teams = proxy<TeamProxy>();
  const auto& saved = teams.getTeamDataMap();
  // Of the saved team, getPreset gives only those who are there now.
  prepare(saved.empty() ? TeamSlots{} : teams.getPreset(saved.begin()->first));
}

void TeamSquirePanel::prepare(const TeamSlots& team) {
  form_.show({.team = team,
              .target = TextWords::get(Words::guardCity),
              .saveText = TextWords::get(Words::save),
              .onSave = handler(this, &TeamSquirePanel::onSave)});
}

void TeamSquirePanel::onSave(const TeamSlots& team) {
  module().show<UISetTeamPanel>(PresetChoice{team, handler(this, &TeamSquirePanel::prepare)});
}
