#include "game/module_config.h"

#include "game/modules/city.h"
#include "game/modules/events.h"
#include "game/modules/gear.h"
#include "game/modules/legion.h"
#include "game/modules/player.h"
#include "game/modules/social.h"
#include "game/modules/war.h"
#include "game/modules/world.h"

namespace {

const std::vector<ModuleConfig>& table() {
  static const std::vector<ModuleConfig> all = {
      // The home screen's parts, and what is built behind the loading screen so that it opens at once.
      {.name = Modules::MainSceneModule.name, .persist = true},
      {.name = Modules::ToolbarModule.name, .persist = true},
      {.name = Modules::RoleInfoModule.name, .persist = true},
      {.name = Modules::ChatModule.name, .persist = true},
      {.name = Modules::MapModule.name, .persist = true},
      {.name = Modules::GameActivityModule.name, .persist = true},

      // A lost link closes them, and what the player was writing there would be released with them.
      {.name = Modules::MailModule.name, .persist = true},
      {.name = Modules::CommentModule.name, .persist = true},
      {.name = Modules::EspecialGoodsUseModule.name, .persist = true},
      {.name = Modules::LegionModule.name, .persist = true, .needsLegion = true},

      // Screens with large grounds, which would otherwise appear after the rest of the screen.
      {.name = Modules::LordCityModule.name,
       .function = FunctionId::LORD_CITIES,
       .textures = {"bg/lordCity/bg.jpg", "bg/map/iconCity3.png", "bg/map/iconCity4.png"}},
      {.name = Modules::WarlordsModule.name, .needsLegion = true, .textures = {"bg/warlords/bg1.jpg"}},

      {.name = Modules::RankModule.name, .function = FunctionId::RANKS},
      {.name = Modules::PartsModule.name, .function = FunctionId::ORDNANCE},
      {.name = Modules::ConsigliereModule.name, .function = FunctionId::ADVISERS},
      {.name = Modules::MapMilitaryModule.name, .function = FunctionId::MAP_MILITARY},

      {.name = Modules::DungeonXModule.name, .needsLegion = true},
      {.name = Modules::LegionAdviceModule.name, .needsLegion = true},
      {.name = Modules::LegionCombatCenterModule.name, .needsLegion = true},
      {.name = Modules::LegionHallModule.name, .needsLegion = true},
      {.name = Modules::LegionHelpModule.name, .needsLegion = true},
      {.name = Modules::LegionRichModule.name, .needsLegion = true},
      {.name = Modules::LegionSceneModule.name, .needsLegion = true},
      {.name = Modules::LegionScienceTechModule.name, .needsLegion = true},
      {.name = Modules::LegionShopModule.name, .needsLegion = true},
      {.name = Modules::LegionTaskModule.name, .needsLegion = true},
      {.name = Modules::LegionWelfareModule.name, .needsLegion = true},
      {.name = Modules::TownTradeModule.name, .needsLegion = true},
      {.name = Modules::WarlordsFieldModule.name, .needsLegion = true},
  };
  return all;
}

}  // namespace

const ModuleConfig& getModuleConfig(std::string_view moduleName) {
  static const ModuleConfig plain;
  auto found = std::ranges::find(table(), moduleName, &ModuleConfig::name);
  return found == table().end() ? plain : *found;
}
