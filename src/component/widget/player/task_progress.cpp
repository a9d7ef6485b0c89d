#include "component/widget/player/task_progress.h"

#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "game/text_words.h"

RichLine taskProgress(const TaskInfo& task) {
  Color color = task.isReached() ? ColorUtils::wordColorDark03 : ColorUtils::wordColorDark04;
  if (task.isWhole()) return {{TextWords::get(task.isReached() ? 1330 : 1329), color}};
  int num = std::min(task.num, task.target());
  return {{StringUtils::formatNumberByK3(num), color}, {"/" + StringUtils::formatNumberByK3(task.target())}};
}
