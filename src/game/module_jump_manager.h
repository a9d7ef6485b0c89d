// Sends the player to another screen: from tasks, an item's sources, activities. Beyond opening the module, a jump
// tells the player why he can't go there, clears the way to the world map, and brings the city to the building that
// the screen belongs to.
#pragma once
#include <any>
#include <string>

#include "game/module_name.h"
#include "game/world_tile.h"

class ModuleJumpManager {
 public:
  // The target is a module's name, which a building's type and index may follow: "BarrackModule9_3".
  // False when the player can't go there.
  static bool jump(const std::string& target, const std::string& panelName = "") {
    return openTarget(target, panelName);
  }
  // `data`: what the screen is opened for.
  template <class P>
  static bool jump(ModuleName<P> name, const std::type_identity_t<P>& data) {
    return openTarget(name, {}, data);
  }

  // Whether the target is a building outside the walls that the city lacks, and no lot is free for it.
  static bool lacksLot(const std::string& target);

  static void toRecharge();

  // Brings the player to a place of the world map, also when the map is open already.
  static void showTile(WorldTile tile);

 private:
  static bool openTarget(const std::string& target, const std::string& panelName, std::any data = {});
};
