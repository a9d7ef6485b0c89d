#include <cstdio>
#include <map>

#include "platform/core/characters.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"
#include "platform/scene/painted_pictures.h"
#include "platform/scene/pictures.h"

namespace {

struct Entry {
  std::string file;
  Rect pixels;
  std::weak_ptr<Texture> texture;  // the cache may let go of it
};
UntilRestart<std::map<std::string, Entry, std::less<>>> entries;  // by the pictures' names

std::shared_ptr<Texture> textureOf(const std::string& file) {
  return TextureCache::load(file.substr(0, file.rfind('.')) + ".pvr.ccz");
}

// A line of a frame file.
struct Line {
  char name[256] = "";
  int x = 0, y = 0, width = 0, height = 0;
};

// What is wrong with a line of which this many values could be read; null when it is sound.
const char* faultIn(const Line& line, int valuesRead, const Texture& texture, std::string_view group) {
  auto [name, x, y, w, h] = line;
  if (valuesRead < 5) return "每行应为：名称 x y 宽 高";
  if (x < 0 || y < 0 || w < 1 || h < 1 || x > texture.width() - w || y > texture.height() - h) return "超出图片";
  return group.empty() || pictureGroup(name) == group ? nullptr : "名称应以images/和图集的组名开头";
}

}  // namespace

bool SpriteFrames::addFile(const std::string& file, std::string_view group) {
  if (Files::find(file).empty()) return PaintedPictures::texture(file) != nullptr;
  auto texture = textureOf(file);
  if (!texture) {
    logger::error("图集没有图片：{}", file);
    return false;
  }

  const std::string text = Files::read(file);
  std::string_view left = text;
  for (int lineNumber = 1; !left.empty(); ++lineNumber) {
    const std::string words(takeUntil(left, '\n'));
    Line line;
    auto& [name, x, y, w, h] = line;
    const int valuesRead = std::sscanf(words.c_str(), " %255s %d %d %d %d", name, &x, &y, &w, &h);
    if (valuesRead < 1 || name[0] == '#') continue;

    if (const char* fault = faultIn(line, valuesRead, *texture, group)) {
      logger::error("图集帧有误：{}:{}（{}）", file, lineNumber, fault);
    } else {
      (*entries)[name] = {file, {float(x), float(y), float(w), float(h)}, texture};
    }
    if (name[0] == '<') break;  // the file is XML, as other programs write it: one log line is enough
  }
  return true;
}

Frame SpriteFrames::find(std::string_view name) {
  auto found = entries->find(name);
  if (found == entries->end()) return {};
  Entry& entry = found->second;
  auto texture = entry.texture.lock();
  if (!texture) {
    texture = textureOf(entry.file);
    entry.texture = texture;
  }
  return {texture, entry.pixels, {entry.pixels.width, entry.pixels.height}};
}
