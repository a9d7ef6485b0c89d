// Which ordnance the soldiers of each arm bear.
#pragma once
#include "component/screen/screen_of.h"
#include "modules/gear/parts/parts_main_panel.h"

using PartsModule = ScreenOf<ModuleShowType::LEFT, PartsMainPanel>;
