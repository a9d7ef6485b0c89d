#include "modules/war/world_boss/world_boss_team_set_panel.h"

#include "game/battle_type.h"
#include "game/proxy/army/team_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

WorldBossTeamSetPanel::WorldBossTeamSetPanel(const PanelPlace& place) : BasicPanel(place, "TeamFormPanel") {
  setTitleImg("setTeam");
  frame().setBgType(ModulePanelBgType::TEAM);
  listen(AppEvent::PROXY_TEAM_SAVED, &WorldBossTeamSetPanel::onSaved);
}

void WorldBossTeamSetPanel::setSubject(const std::string& bossName) {
  bossName_ = bossName;
  form_.show({.team = proxy<TeamProxy>().getTeam(SavedTeam::WORLD_BOSS),
              .target = bossName_,
              .showsLossOf = BattleType::world_boss,
              .offersMaxLoad = false,
              .saveText = TextWords::get(Words::save),
              .onSave = handler(this, &WorldBossTeamSetPanel::onSave)});
}

// The player may have left and come back before the server has stored his team. He sees it now, unless he has begun to
// arrange another.
void WorldBossTeamSetPanel::onSaved() {
  if (!form_.isArranged()) setSubject(bossName_);
}
