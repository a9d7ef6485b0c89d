// Every picture that the client shows, by name: "images/itemIcon/101.png", "bg/createRole/bg.jpg". The second part of a
// name in images/ is the picture's group. A picture is taken from the first of these that has it:
//
//   1. an atlas, a texture that holds all pictures of a group; a frame file beside it tells where each lies
//   2. a file of that name
//   3. the style sheet (res/ui/styles.txt), which paints a stand-in of the right size and look
//
// File endings don't matter: for "x.pvr.ccz" an "x.png", "x.webp" or "x.jpg" serves as well.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/handler.h"
#include "platform/scene/texture.h"

class Pictures {
 public:
  // Nothing when neither a file nor the style sheet knows the name.
  static Frame find(std::string_view name);
  static bool exists(std::string_view name);
  // The key under which TextureCache holds the texture that the picture lies on: "ui/itemIcon_ui_resouce_big_0.pvr.ccz"
  // for those of a group, the picture's own name for others. Empty when there is no such picture.
  static std::string textureKey(std::string_view name);
};

// The name of a group's atlas: "ui/itemIcon_ui_resouce_big_0" with the ending.
std::string atlasName(std::string_view group, int index, std::string_view ending);
std::string_view pictureGroup(std::string_view name);  // "itemIcon" of "images/itemIcon/101.png", or empty

// The textures that stay in memory even while nothing shows them, by key, in the order of loading.
class TextureCache {
 public:
  // Null when there is no such texture. One that is new has its size at once, but nothing to show until some frames
  // later, when a worker has read or painted it.
  static std::shared_ptr<Texture> load(const std::string& key);
  // Makes the call with true once the texture has something to show, or with false when it can't be had.
  static void preload(const std::string& key, const Handler<void(bool)>& done);
  static bool isReady(const std::string& key);  // it is in memory and has something to show
  static void add(const std::string& key, std::shared_ptr<Texture> texture);
  static void remove(const std::string& key);  // nodes that still show it keep it
  static void removeAll();
  static std::vector<std::string> keys();
  static std::string report();
};

// Pictures that lie on atlases, by name. The frame file (.plist) beside an atlas has a line for each: name, x, y, width
// and height in pixels. "#" starts a comment.
class SpriteFrames {
 public:
  // Reads a frame file. If it belongs to a group, lines with names from elsewhere are refused. False when there is
  // neither a file nor anything in the style sheet that stands for it.
  static bool addFile(const std::string& file, std::string_view group = {});
  static Frame find(std::string_view name);
};
