// How far a task is: "3/5", or whether it is done where there is nothing to count. `isShort` is for narrow places.
#pragma once
#include "game/proxy/player/task_proxy.h"
#include "platform/core/rich_text.h"

RichLine taskProgress(const TaskInfo& task, bool isShort = false);
