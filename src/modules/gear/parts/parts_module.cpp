#include "modules/gear/parts/parts_module.h"

#include "modules/gear/parts/parts_main_panel.h"
