#include "modules/world/map/map_rebels_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "framework/config_data_manager.h"
#include "framework/in_range.h"
#include "framework/time_utils.h"
#include "game/battle_type.h"
#include "game/modules/army.h"
#include "game/proxy/world/rebels_proxy.h"
#include "game/say.h"

namespace {

// The rebels on a tile. If they are gone, the player is told so.
std::optional<WorldTileInfo> rebelsAtOrSay(WorldTile tile) {
  WorldTileInfo current = proxy<WorldProxy>().tile(tile);
  if (current.tileType == WorldTileType::Rebels && current.rebelInfo) return current;
  say(401004);  // 叛军已退去
  return {};
}

SortieTarget targetOf(const WorldTileInfo& tile) {
  const WorldTileInfo::Rebels& rebels = *tile.rebelInfo;
  return {.battleType = BattleType::rebels,
          .monsterGroup = tile.monsterGroupId,
          .posInfos = rebels.monsterInfo.info,
          .force = rebels.masterCapacity};  // only shown: the rewards go by `capacity`
}

}  // namespace

std::vector<RewardItem> MapRebelsPanel::rewardsFor(const WorldTileInfo::Rebels& rebels) {
  int group = RebelsProxy::kindOf(rebels.rebelArmyType).num("monsterGround");
  for (Row row : ConfigDataManager::filter(ConfigData::ArmyGoMonsterConfig, {{"monsterGround", group}}))
    if (isInRange(row, "monsterFightInterval", rebels.capacity)) return row.cells<RewardItem>("goRewardShow");
  return {};
}

MapRebelsPanel::MapRebelsPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(401200));  // 叛军
  onTap(find("btnFight"), &MapRebelsPanel::onFight);
  listen(AppEvent::PROXY_WORLD_TILES, &MapRebelsPanel::updateOrClose);
  listen(AppEvent::MARCH_TIME_UPDATE, &MapRebelsPanel::setMarchTime);
  listen(AppEvent::PROXY_BUILDING_MOVE, &MapRebelsPanel::askMarchTime);
}

void MapRebelsPanel::setSubject(const WorldTileInfo& tile) {
  setText("labTime", "");
  drawRebels(tile);
  askMarchTime();
}

void MapRebelsPanel::askMarchTime() { proxy<MarchProxy>().askMarchTime(tile_.place()); }

void MapRebelsPanel::drawRebels(const WorldTileInfo& tile) {
  tile_ = tile;
  const WorldTileInfo::Rebels& rebels = *tile.rebelInfo;
  TextureManager::updateImageView(find("imgHead"), "images/map/rebels" + std::to_string(rebels.rebelArmyType) + ".png");
  setText("labLvAndName",
          fmt::format("Lv.{}  {}", rebels.level, RebelsProxy::kindOf(rebels.rebelArmyType).text("monsterName")));
  ProgressBar& health = find("panelHp/bar");
  health.setPercent(float(rebels.nowHp));
  setText("panelHp/num", std::to_string(rebels.nowHp) + "%");
  ComponentUtils::renderRewards(find("rewards"), rewardsFor(rebels));
}

void MapRebelsPanel::setMarchTime(const MarchTime& answer) {
  if (answer.target == tile_.place()) setText("labTime", TimeUtils::getStandardFormatTimeString6(answer.time));
}

void MapRebelsPanel::updateOrClose() {
  auto current = rebelsAtOrSay(tile_.place());
  if (!current) return hide();
  if (*current != tile_) drawRebels(*current);  // others fight the rebels, too
}

void MapRebelsPanel::onFight() {
  hideAtOnce();
  module().show<MapRebelsFightPanel>(tile_);
}

MapRebelsFightPanel::MapRebelsFightPanel(const PanelPlace& place) : MapSortiePanel(place) {
  sortie_.onFight = handler(this, &MapRebelsFightPanel::onFight);
  listen(AppEvent::PROXY_WORLD_TILES, &MapRebelsFightPanel::updateOrClose);
  listen(AppEvent::MARCH_ATTACKS, &MapRebelsFightPanel::onAttacking);
}

void MapRebelsFightPanel::setSubject(const WorldTileInfo& tile) {
  tile_ = tile.place();
  prepare(targetOf(tile));
}

void MapRebelsFightPanel::updateOrClose() {
  auto current = rebelsAtOrSay(tile_);
  if (current) {
    sortie_.showEnemy(targetOf(*current));
  } else {
    hide();
  }
}

void MapRebelsFightPanel::onFight(const TeamSlots& team) { proxy<MarchProxy>().attack(team, tile_); }

void MapRebelsFightPanel::onAttacking() {
  if (!isOwnAnswer()) return;  // that team was sent before this panel was opened
  hide();
  GameUi::current().openModule(Modules::TeamModule, {}, "TeamWorkPanel");
}
