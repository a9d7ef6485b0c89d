// Every picture that the client shows, by name: "images/itemIcon/101.png", "bg/createRole/bg.jpg". What counts, in this
// order: an entry in the frame file of its group's atlas, a file of that name, and what the style sheet paints
// (res/ui/styles.txt): a stand-in of the right size, look and character for every name that it knows.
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
  // The key under which the texture cache holds a picture: "ui/itemIcon_ui_resouce_big_0.pvr.ccz" for those of a group,
  // the name itself for others. Empty when there is no such picture.
  static std::string textureKey(std::string_view name);
};

// The textures in memory by key, in the order of loading. Loaders compare keys() before and after to see what is new.
class TextureCache {
 public:
  // None when the texture can't be had. A texture has its size at once and its picture some frames later.
  static std::shared_ptr<Texture> load(const std::string& key);
  // Every request is answered, once the texture has its picture, with whether there is one.
  static void loadLater(const std::string& key, const Handler<void(bool)>& done);
  static bool isThere(const std::string& key);  // with its picture
  static void add(const std::string& key, std::shared_ptr<Texture> texture);
  static void remove(const std::string& key);  // nodes that still show it keep it
  static void removeAll();
  static std::vector<std::string> keys();
  static std::string report();
};

// Frames by name, from the frame files (.plist) that go with atlases. A line of one: name, x, y, width and height in
// pixels of the texture of the same name; "#" starts a comment.
class SpriteFrames {
 public:
  // All names in the atlas of a group begin with images/ and the group's own.
  static bool addFile(const std::string& file, std::string_view group = {});
  static Frame find(std::string_view name);
};
