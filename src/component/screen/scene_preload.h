// Has the pictures of the home city and of the first screens ready before the scene is entered, and makes room on a
// phone by deleting old voice messages.
#pragma once
#include <string_view>

class ScenePreload {
 public:
  static void preLoadImage();
  static bool preLoadComplete();
  // Whether a texture stays loaded when its screens close: the icons and the ground that nearly every screen shows.
  static bool isRersistRes(std::string_view textureKey);
};
