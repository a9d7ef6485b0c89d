#include "modules/war/arena/arena_squre_panel.h"

#include "game/modules/war.h"
#include "game/text_words.h"
#include "game/words.h"

ArenaSqurePanel::ArenaSqurePanel(const PanelPlace& place) : BasicPanel(place) {
  setText("hisBtn", TextWords::get(758));  // 战斗记录
  onTap(find("hisBtn"), &ArenaSqurePanel::onHistory);
  listen(AppEvent::PROXY_ARENA_ALLINFOS, &ArenaSqurePanel::refresh);
  // If the page was closed and opened again before the new team was stored, it still shows the old one.
  listen(AppEvent::PROXY_TEAM_SAVED, &ArenaSqurePanel::onShowHandler);
}

void ArenaSqurePanel::onShowHandler() {
  if (!form_.isArranged()) {
    form_.show({.team = proxy<TeamProxy>().getTeam(SavedTeam::ARENA),
                .offersMaxLoad = false,
                .saveText = TextWords::get(Words::save),
                .onSave = handler(this, &ArenaSqurePanel::onSave)});
  }
  refresh();
}

void ArenaSqurePanel::refresh() {
  const auto& arena = proxy<ArenaProxy>();
  const bool hasTeam = arena.onGetIsSquire();
  find("arenaTxt")->setVisible(!hasTeam);
  find("winPanel")->setVisible(hasTeam);
  const ArenaInfo* info = arena.getAllInfos();
  setText("winPanel/winTxt", std::to_string(info ? info->wintimes : 0));
}

void ArenaSqurePanel::onSave(const TeamSlots& team) {
  proxy<TeamProxy>().saveTeam(SavedTeam::ARENA, team, form_.fight());
}

void ArenaSqurePanel::onHistory() { GameUi::current().openModule(Modules::ArenaMailModule); }
