// The generals who command the army's posts, and their equipment. The overview leads to a general, and his page to his
// equipment. A panel that is closed leads back to the one before.
#pragma once
#include "component/screen/screen_of.h"
#include "modules/gear/equip/equip_add_panel.h"
#include "modules/gear/equip/equip_hero_change_panel.h"
#include "modules/gear/equip/equip_hero_genghuan_panel.h"
#include "modules/gear/equip/equip_hero_up_panel.h"
#include "modules/gear/equip/equip_info_panel.h"
#include "modules/gear/equip/equip_main_panel.h"
#include "modules/gear/equip/equip_select_panel.h"
#include "modules/gear/equip/equip_up_panel.h"

using EquipModule =
    ScreenOf<ModuleShowType::LEFT, EquipHeroChangePanel, EquipMainPanelNewPanel, EquipSelectPanel, EquipUpNewPanel,
             EquipAddPanel, EquipHeroGenghuanPanel, EquipHeroUpPanel, EquipInfoPanel, EquipQualityPanel>;
