#include "component/widget/player/task_progress.h"

#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "game/text_words.h"

RichLine taskProgress(const TaskInfo& task, TaskFigures figures) {
  Color color = task.isReached() ? ColorUtils::wordColorDark03 : ColorUtils::wordColorDark04;
  if (task.isWhole()) return {{TextWords::get(task.isReached() ? 1330 : 1329), color}};  // 已完成 / 未完成

  int target = task.target();
  int num = std::min(task.num, target);
  if (figures == TaskFigures::FULL) return {{std::to_string(num), color}, {"/" + std::to_string(target)}};
  return {{StringUtils::formatHeldAgainst(num, target, StringUtils::formatNumberByK3), color},
          {"/" + StringUtils::formatNumberByK3(target)}};
}
