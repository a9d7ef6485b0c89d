#include "platform/scene/pictures.h"

#include <set>

#include <fmt/format.h>

#include "platform/core/files.h"
#include "platform/core/until_restart.h"
#include "platform/scene/image_file.h"
#include "platform/scene/painted_pictures.h"

namespace {

// Groups whose atlases have been looked for.
UntilRestart<std::set<std::string, std::less<>>> searchedGroups;

void addAtlasesOnce(std::string_view group) {
  if (group.empty() || searchedGroups->contains(group)) return;
  searchedGroups->emplace(group);
  for (int index = 0;; ++index) {
    std::string file = atlasName(group, index, ".plist");
    if (Files::find(file).empty()) return;
    SpriteFrames::addFile(file, group);
  }
}

}  // namespace

std::string atlasName(std::string_view group, int index, std::string_view ending) {
  return fmt::format("ui/{}_ui_resouce_big_{}{}", group, index, ending);
}

std::string_view pictureGroup(std::string_view name) {
  constexpr std::string_view folder = "images/";
  if (!name.starts_with(folder)) return {};
  name.remove_prefix(folder.size());
  size_t slash = name.find('/');
  return slash == std::string_view::npos ? std::string_view() : name.substr(0, slash);
}

Frame Pictures::find(std::string_view name) {
  addAtlasesOnce(pictureGroup(name));
  if (Frame frame = SpriteFrames::find(name)) return PaintedPictures::sizedLikePainted(frame, name);
  // A picture is ordered to be painted only if it has no usable file. So there is no need to look for a file again.
  if (Frame frame = PaintedPictures::findOrdered(name)) return frame;
  if (!findImage(name).empty()) {
    if (auto texture = TextureCache::load(std::string(name))) {
      const Size size{float(texture->width()), float(texture->height())};
      return PaintedPictures::sizedLikePainted(Frame::whole(texture, size), name);
    }
  }
  return PaintedPictures::find(name);
}

bool Pictures::exists(std::string_view name) {
  addAtlasesOnce(pictureGroup(name));
  return SpriteFrames::find(name) || PaintedPictures::knows(name) || !findImage(name).empty();
}

std::string Pictures::textureKey(std::string_view name) {
  Frame frame = find(name);
  return frame ? frame.texture->key() : std::string();
}
