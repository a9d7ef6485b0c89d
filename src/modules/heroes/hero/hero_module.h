// The lineup: which hero stands on which of the six places, and what he is worth there.
#pragma once
#include "component/screen/screen_of.h"
#include "modules/heroes/hero/hero_info_panel.h"
#include "modules/heroes/hero/hero_panel.h"
#include "modules/heroes/hero/hero_team_panel.h"

using HeroModule = ScreenOf<ModuleShowType::LEFT, HeroPanel, HeroInfoPanel, HeroTeamPanel>;
