#include "game/proxy/army/fight_loss.h"

#include <fmt/format.h>

#include "framework/config_data_manager.h"
#include "game/battle_type.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/world/seasons_proxy.h"
#include "game/text_words.h"

namespace {

// The world's level makes fights on the map milder, its season may make them harder. In percent.
double worldChange(int fightType) {
  bool isOnMap =
      fightType == BattleType::world || fightType == BattleType::world_def || fightType == BattleType::palyerRes;
  if (!isOnMap || !proxy<RoleProxy>().isOpen(FunctionId::SEASONS)) return 0;
  const auto& seasons = proxy<SeasonsProxy>();
  double changeOfLevel = 0;
  if (seasons.isWorldLevelOpen()) changeOfLevel -= seasons.getWorldLevelConfigData().num("worldLose") / 100.0;
  double changeOfSeason = seasons.getSeasonConfigData().num("worldLose") / 100.0;
  return changeOfLevel + changeOfSeason;
}

}  // namespace

FightLoss FightLoss::ofColumns(int lostShow, int repairShow, double change) {
  if (lostShow > 0) return {std::max(0.0, lostShow / 100.0 + change), false};
  return {repairShow / 100.0, repairShow > 0};
}

FightLoss FightLoss::of(int fightType, int subType) {
  Row row = ConfigDataManager::find(ConfigData::FightControlConfig, {{"fighttype", fightType}, {"subtype", subType}});
  return ofColumns(row.num("lostShow"), row.num("repairShow"), worldChange(fightType));
}

std::string FightLoss::label() const { return TextWords::get(areWounded ? 626 : 625); }  // 伤兵 / 损兵
std::string FightLoss::text() const { return fmt::format("{:.4g}%", percent); }
