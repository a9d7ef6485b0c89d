#include "modules/war/battle/fight_show.h"

#include "framework/config_data_manager.h"
#include "platform/core/log.h"
#include "platform/scene/pictures.h"
#include "platform/scene/skeleton_data.h"

FightShow::FightShow(int skillId) : row(ConfigDataManager::find(ConfigData::FightShowConfig, skillId)) {
  constexpr int mostSteps = 30;
  const auto& cells = row.cells<Value>("bullet");
  if (!row) logger::error("没有这个技能的表现：{}", skillId);
  // ["bullet", "images" or "spine", picture, speed, steps, frames, death delay, hurt delay]; the delays may be missing.
  if (cells.size() < 6) return;

  auto seconds = [&cells](size_t i, float usual) { return i < cells.size() ? float(cells[i].num()) : usual; };
  bullet.isSkeleton = cells[1].text() == "spine";
  bullet.picture = cells[2].text();
  if (double speed = cells[3].num(); speed > 0) bullet.speed = float(speed);
  bullet.timing = {.steps = std::clamp(cells[4].as<int>(), 1, mostSteps),
                   .frames = cells[5].as<std::vector<int>>(),
                   .deathDelay = seconds(6, 0.2f),
                   .hurtDelay = seconds(7, 0.3f)};
}

void FightShow::prepare(int skillId) {
  FightShow show(skillId);
  // No skill of the tables shoots a skeleton yet. One would be loaded by the first shot.
  if (!show.bullet.isSkeleton) Pictures::find("bg/bullet/" + show.bullet.picture);
  for (const char* column : {"preattackaction", "attackaction", "hurtaction", "atkaction"}) {
    for (const ShowStep& step : show.steps(column))
      if (step.kind == "effect") SkeletonData::load("effect/skeleton/" + step.name());
  }
}
