#include "component/widget/player/task_progress.h"

#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "game/text_words.h"

RichLine taskProgress(const TaskInfo& task, bool isShort) {
  Color color = task.isReached() ? ColorUtils::wordColorDark03 : ColorUtils::wordColorDark04;
  if (task.isWhole()) return {{TextWords::get(task.isReached() ? 1330 : 1329), color}};
  auto text = [isShort](int num) { return isShort ? StringUtils::formatNumberByK3(num) : std::to_string(num); };
  return {{text(std::min(task.num, task.target())), color}, {"/" + text(task.target())}};
}
