// What is open in the game world, so that it can begin anew when the window has another shape.
#pragma once

struct ModuleOpenMsg;

class OpenScreens {
 public:
  static void note(const ModuleOpenMsg& opened);
  // Several times a second. As long as the player would lose something, all keeps its shape: while he is led or asked,
  // writes, watches a show, or has opened what can't be found again by its name.
  static void followWindow();
};
