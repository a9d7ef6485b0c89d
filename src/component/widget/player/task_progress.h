// How far a task is: "3/5", or whether it is done where there is nothing to count.
#pragma once
#include "game/proxy/player/task_proxy.h"
#include "platform/core/rich_text.h"

enum class TaskFigures { FULL, SHORT };  // 12500 or 12.5K
RichLine taskProgress(const TaskInfo& task, TaskFigures figures = TaskFigures::FULL);
