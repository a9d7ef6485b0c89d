// Every picture that the client shows, by name: "images/itemIcon/101.png", "ui/login_bg.jpg".
// A real picture file (or an entry in a group's atlas) wins; otherwise the style sheet paints a stand-in of the right
// size, look and character for every name that it knows by pattern.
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
};

// The textures in memory by key, in the order of loading. Loaders compare the keys before and after.
class TextureCache {
 public:
  static std::shared_ptr<Texture> load(
      const std::string& key);  // at once when it is there; none when it can't be had
  static void loadLater(const std::string& key,
                        const Handler<void(bool)>& done);  // always answers, with success
  static void remove(const std::string& key);              // nodes that still show it keep it
  static void removeAll();
  static std::vector<std::string> keys();
  static std::string report();
};

// Frames by name, from the frame files (.plist) that go with atlases.
class SpriteFrames {
 public:
  static bool addFile(const std::string& file);
  static void removeFile(const std::string& file);
  static Frame find(std::string_view name);
  static void clear();
};
