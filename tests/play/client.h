// The running client, as scenarios see it.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "game/game_ui.h"
#include "platform/scene/geometry.h"

class BasicPanel;
class StandInServer;
class Node;

// Thrown by a step that doesn't hold.
struct Failed {
  std::string expected, found;
};

class Client {
 public:
  static void start(Size frame, StandInServer& server);
  static void stop();
  static bool isAt(GameStates stage);  // the game world counts only when its loading screen is gone

  // These two are to be called with each frame.
  static void startAgainIfAsked();  // an update asks for it
  static void awaitLookUp();        // an iPhone looks up the server on a thread, in real time

  static std::vector<BasicPanel*> panels();           // those that are seen, the foremost one first
  static BasicPanel* panel(const std::string& name);  // null while it is hidden
  static std::vector<std::string> shownPanels();      // the names of panels()

  static std::vector<std::string> popups();     // the names of all boxes and tips, and of the screens among them
  static Node* popup(const std::string& name);  // a box or a tip, which belongs to no module; null: it isn't shown
  static int messageBoxes();                    // how many are open now

  static std::vector<Node*> windows();  // all that is open: screens, their panels, popups; also what lies behind others
  // Texts that a player can't read: what is wrong with each, and what it says.
  static std::vector<std::pair<std::string, std::string>> unreadable();
};
