#include "modules/player/task/task_points.h"

#include <fmt/core.h>

#include "component/screen/basic_module.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "game/screen_ways.h"
#include "game/text_words.h"
#include "game/words.h"

void TaskPoints::draw(int64_t value, int mostPoints) {
  points.setText(std::to_string(value));
  num.setText(fmt::format("{}/{}", value, mostPoints));
  bar.setProgress(value, mostPoints);
  spark.setX(bar.x() + bar.width() * (bar.percent() / 100 - 0.5f));  // where the bar's filled part ends
}

void TaskChest::draw(Claim claim, int needed, int previousNeeded, int64_t points) {
  need.setText(std::to_string(needed));
  bar.setProgress(points - previousNeeded, needed - previousNeeded);
  constexpr int pictures[] = {3, 2, 1};  // for AHEAD, READY and TAKEN
  TextureManager::updateImageView(chest, fmt::format("images/newGui1/Icon_chest{}.png", pictures[int(claim)]));
  ready.setPlaying(claim == Claim::READY);
}

void TaskPointsRow::draw(const Row& task, ExploitTask::State state, const std::string& reward,
                         const RichLine& progressLine) {
  bool isLocked = state == ExploitTask::LOCKED;
  UIIcon::on(icon).updateData({GamePowerConfig::Other, task.num("icon")}, {.isTouchable = false});
  NodeUtils::setGray(icon, isLocked);
  name.setText(task.text("name"));
  points.setText(isLocked ? openingLevelText(task) : reward);
  points.setColor(isLocked ? ColorUtils::wordBadColor : ColorUtils::wordOrangeColor231);
  RichLabel::on(progress).setString({progressLine});
  lock.setVisible(isLocked);
  done.setVisible(state == ExploitTask::DONE);
  go.setText(TextWords::get(Words::goThere));
}

void goToTask(BasicPanel& from, const Row& task) {
  ScreenWays::toTask(task);
  from.module().hideSelf();
}

std::string openingLevelText(const Row& task) { return TextWords::get(Words::opensAtLordLevel, task.num("opencond")); }
