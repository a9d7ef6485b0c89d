#include "modules/war/world_boss/world_boss_team_set_panel.h"

#include "game/battle_type.h"
#include "game/proxy/army/team_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

WorldBossTeamSetPanel::WorldBossTeamSetPanel(const PanelPlace& place) : BasicPanel(place, "TeamFormPanel") {
  setTitleImg("setTeam");
  frame().setBgType(ModulePanelBgType::TEAM);
}
void WorldBossTeamSetPanel::onShow(const std::string& bossName) {
  form.show({.team = proxy<TeamProxy>().getTeam(SavedTeam::WORLD_BOSS),
             .target = bossName,
             .lossType = BattleType::world_boss,
             .offersLoad = false,
             .saveText = TextWords::get(Words::save),
             .onSave = handler(this, &WorldBossTeamSetPanel::onSave)});
}
