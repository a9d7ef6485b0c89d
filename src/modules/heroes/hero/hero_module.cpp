#include "modules/heroes/hero/hero_module.h"

#include "modules/heroes/hero/hero_info_panel.h"
#include "modules/heroes/hero/hero_panel.h"
#include "modules/heroes/hero/hero_team_panel.h"
