// The running client, as scenarios see it.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "game/game_ui.h"
#include "platform/scene/geometry.h"

class BasicPanel;

// Thrown by a step that does not hold.
struct Failed {
  std::string expected, found;
};

class Client {
 public:
  // With the game server on this machine. `stage` says when it has got there.
  static void start(Size frame, uint16_t serverPort);
  static bool isAt(GameStates stage);
  static void stop();

  static BasicPanel* panel(const std::string& name);  // none while it is hidden
  static std::vector<std::string> shownPanels();
};
