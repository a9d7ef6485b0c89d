#include "game/module_jump_manager.h"

#include <algorithm>
#include <cstdio>
#include <optional>

#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/module_config.h"
#include "game/modules/city.h"
#include "game/modules/events.h"
#include "game/modules/trade.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/events/open_server_gift_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/arena_proxy.h"
#include "game/proxy/war/legion_war_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "game/say.h"
#include "game/way_home.h"
#include "platform/core/log.h"

namespace {

// The target that is a lot outside the walls, for whatever the player likes to build.
constexpr std::string_view kAnyField = "MainSceneModule0";

// The lot on which the player can build what a target like "MainSceneModule3" names and his city lacks so far.
std::optional<int> freeLot(const std::string& target) {
  int type = 0;
  if (std::sscanf(target.c_str(), "MainSceneModule%d", &type) != 1) return {};

  for (const Building& blank : proxy<BuildingProxy>().getBlankInfo()) {
    const auto& types = BuildingConfig::typesFor(blank->index);
    const bool isLotForIt = target == kAnyField ? types.size() > 1 : std::ranges::count(types, type) > 0;
    if (isLotForIt) return blank->index;
  }
  return {};
}

void openInCity(const ExtraMsg& panel) {
  goHome();
  GameUi::current().openModulePanel(Modules::MainSceneModule.name, panel);
}

// The city lacks what the target names. A player who wants to upgrade it comes to a lot, where he can build it first.
// True only if a lot is all that he wanted.
bool leadToLot(const std::string& target, const std::string& panelName) {
  const bool wantsLot = target == kAnyField;
  const bool wantsUpgrade = panelName == "BuildingUpPanel";
  const auto lot = wantsLot || wantsUpgrade ? freeLot(target) : std::nullopt;
  if (!lot) {
    say(356);  // 尚未建造该建筑
    return false;
  }

  openInCity({"BuildingCreatePanel", BuildingPos{BuildingTypeConfig::EMPTY, *lot}});
  return wantsLot;
}

// Opens a screen that has a way of its own, and tells whether the player is there. None: the target is no such screen.
std::optional<bool> leadItsOwnWay(const std::string& target) {
  // Tables still name the screen that the expeditions had to themselves.
  if (target == "InstanceModule") return ModuleJumpManager::jump(Modules::RegionModule, "TravelPanel");

  // When the last gift for logging in is taken, a reel takes the place of the gifts.
  const auto& gift = proxy<OpenServerGiftProxy>().getOpenServerData();
  if (target == Modules::OpenServerGiftModule.name && gift && gift->isReelNext()) {
    GameUi::current().openModule(Modules::TigerMachineModule);
    return true;
  }
  if (target == Modules::WarlordsModule.name) {
    proxy<LegionWarProxy>().openScreen();  // with the server's answer
    return true;
  }
  return {};
}

}  // namespace

bool ModuleJumpManager::lacksLot(const std::string& target) {
  const bool isThere = target != kAnyField && proxy<BuildingProxy>().getBuildConfigByModuleName(target);
  return target.starts_with(Modules::MainSceneModule.name) && !isThere && !freeLot(target);
}

bool ModuleJumpManager::openTarget(const std::string& target, const std::string& panelName, std::any data) {
  if (getModuleConfig(target).needsLegion && !proxy<RoleProxy>().hasLegionOrSay()) return false;
  if (auto hasLed = leadItsOwnWay(target)) return *hasLed;

  GameUi& ui = GameUi::current();
  auto& city = proxy<BuildingProxy>();
  // Where the target leads: to a module and, if it has one, its building. Nothing while that building is missing.
  const auto destination = target == kAnyField ? std::nullopt : city.getBuildConfigByModuleName(target);
  if (!destination) return leadToLot(target, panelName);
  if (!ui.hasModule(destination->moduleName)) {
    logger::error("没有可前往的界面：{}", target);
    say(471002);  // 尚未开放
    return false;
  }

  std::string panel = panelName;
  if (destination->building) {
    const BuildingPos building = *destination->building;
    const bool isWithinWalls = !BuildingConfig::isField(building.buildingType);  // fields are never locked
    if (isWithinWalls && !city.isBuildingOpenOrSay(building)) return false;
    data = building;
    // Nothing is trained or studied there before it is built, so the player comes to the page where he can build it:
    // `reaches` in the module `jumpmodule`. The city has the building, perhaps at level 0: otherwise there would be no
    // `destination`.
    const Row place = BuildingConfig::place(building);
    bool hasBuildPage = place.text("jumpmodule").starts_with(destination->moduleName);
    if (hasBuildPage && city.getBuildingInfo(building)->level == 0) panel = place.text("reaches");
  }

  const ModuleConfig& config = getModuleConfig(destination->moduleName);
  if (!proxy<RoleProxy>().isOpenOrSay(config.function)) return false;

  // Tasks lead to the map for what lies around the city, but the map may show another place now.
  if (destination->moduleName == Modules::MapModule.name && panelName == "MapPanel") {
    showTile(proxy<RoleProxy>().getWorldTilePos());
    return true;
  }

  // Nobody fights in the arena before he has set up his team for it.
  if (panel == "ArenaMainPanel" && !proxy<ArenaProxy>().onGetIsSquire()) panel = "ArenaSqurePanel";

  if (destination->moduleName == Modules::MainSceneModule.name) {
    openInCity({panel, data});
    return true;
  }
  ui.openModule({.moduleName = destination->moduleName, .extraMsg = {panel, data}});
  if (destination->moduleName == Modules::MapModule.name) clearTheWay();
  // A screen that has to be loaded first comes later. Any other is open now, unless it has refused and said why.
  const bool mayComeLater = !config.textures.empty() || !config.plists.empty() || !GameConfig::run().isFullPackage;
  return mayComeLater || ui.isModuleShow(destination->moduleName);
}

void ModuleJumpManager::toRecharge() { jump(Modules::RechargeModule, "RechargePanel"); }

// Answers call this, too: a player who has tapped something else meanwhile keeps his screens.
void ModuleJumpManager::showTile(WorldTile tile) {
  if (GameUi::current().hasPlayerMovedOn()) return;
  proxy<WorldProxy>().showTile(tile);
  GameUi::current().openModule(Modules::MapModule, tile);
  clearTheWay();  // last, so that the clouds close over the screen that led here, not over the city behind it
}
