// The login, the city and the map begin anew when the window has another shape. Whatever is open over them keeps its shape
// until the player closes it.
#pragma once

class OpenScreens {
 public:
  static void followWindow();  // several times a second
};
