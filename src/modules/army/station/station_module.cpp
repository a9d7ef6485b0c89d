#include "modules/army/station/station_module.h"

#include "game/modules/army.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

StationModule::StationModule() {
  moduleLevel = ModuleLevel::NORMAL_LEVEL;
  addPanels<StationPanel>();
  needsPayload(Modules::StationModule);
  listen(AppEvent::MARCH_STATIONED, &StationModule::onStationed);
}

void StationModule::onOpenModule(const ExtraMsg& extraMsg) {
  getPanel<StationPanel>().prepare(*extraMsg.get(Modules::StationModule));
}

// The screen stays open if the player is already preparing another team.
void StationModule::onStationed() {
  say(4023);  // 奉命驻防
  if (getMainPanel()->isOwnAnswer()) hideSelf();
}

StationPanel::StationPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("zhujun");
  frame().setBgType(ModulePanelBgType::TEAM);
  listen(AppEvent::MARCH_TIME_UPDATE, &StationPanel::onMarchTime);
  listen(AppEvent::PROXY_WORLD_TILES, &StationPanel::closeIfCityMoved);
}

void StationPanel::prepare(WorldTile tile) {
  tile_ = tile;
  owner_ = proxy<WorldProxy>().ownerOf(tile);
  form_.show({.team = proxy<TeamProxy>().getPveTeamInfo(),  // of the last march or campaign
              .saveText = TextWords::get(Words::garrison),
              .onSave = handler(this, &StationPanel::onSend)});
  proxy<MarchProxy>().askMarchTime(tile);
}

void StationPanel::closeIfCityMoved() {
  if (owner_.isZero() || proxy<WorldProxy>().ownerOf(tile_) == owner_) return;
  say(Words::cityMoved);
  module().hideSelf();
}

// The answer may be for another screen, which has asked about another tile.
void StationPanel::onMarchTime(const MarchTime& answer) {
  if (answer.target == tile_) form_.setSolidertime(answer.time);
}

void StationPanel::onSend(const TeamSlots& team) {
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_crusadeEnergy) <= 0) return say(4022);  // 讨伐令不足
  Question::ask(this, &StationPanel::garrisonOffer, team);
}

std::optional<Offer> StationPanel::garrisonOffer(const TeamSlots& team) const {
  if (!form_.hasTeam(team)) return {};
  return Offer{.key = {tile_.x, tile_.y},
               .areCostsOnPage = true,           // what it costs is the team that the page shows
               .content = TextWords::get(4021),  // 是否派遣部队驻守该城？
               .onYes = handler([team, tile = tile_] { proxy<MarchProxy>().station(team, tile); })};
}
