// How modules are layered and shown, and what is known of a module before it is built.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "game/function_id.h"

// Opening a module closes the shown ones of its own level and of the levels below it, but never a free or a super one.
enum class ModuleLevel { SUPER_LEVEL, NORMAL_LEVEL, LOW_LEVEL, FREE_LEVEL };

// The layers of the screen, from back to front.
enum class ModuleLayer {
  UI_1_LAYER,
  UI_2_LAYER,
  UI_3_LAYER,    // most screens; the one opened last is in front
  UI_TOP_LAYER,  // a full-screen module hides only the layers behind this one
  UI_POP_LAYER,
  TOP_LAYER,  // message boxes
  WARN_LAYER,
};

// Places within a layer.
inline constexpr int UI_Z_ORDER_0 = 0, UI_Z_ORDER_1 = 1, UI_Z_ORDER_5 = 5, UI_Z_ORDER_12 = 12;
inline constexpr int UI_Z_ORDER_POPUP = 10;        // above all other panels of a module
inline constexpr int UI_Z_ORDER_SEC_TOP = 50'000;  // the guide; unlock and new-hero popups lie one above it
inline constexpr int UI_Z_ORDER_TOP = 100'000;     // battles, and what is proclaimed of them

enum class ModuleShowType {
  NONE,  // the module is there at once
  LEFT,  // the module slides in from this side
  RIGHT,
  Animation,  // clouds close over the screen and part again
};

struct ModuleConfig {
  std::string_view name = {};
  bool persist = false;  // it is never released while it is closed
  // Jumps lead there only while the player is in a legion, and once this function has been unlocked.
  bool needsLegion = false;
  FunctionId function = FunctionId::NONE;
  std::vector<std::string> textures = {}, plists = {};  // they are loaded before the module is built
};

// A module that the table does not list has nothing special about it.
const ModuleConfig& getModuleConfig(std::string_view moduleName);
