// What the legion gives its members: each day's welfare, the spoils of its wars, and what its activity yields.
#pragma once
#include "component/screen/screen_of.h"
#include "modules/legion/welfare/legion_welfare_panels.h"

using LegionWelfareModule =
    ScreenOf<ModuleShowType::LEFT, LegionWelfarePanel, LegionWelfareActiveTipPanel, LegionWelfareWarAllotPanel>;
