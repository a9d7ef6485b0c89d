#include "platform/scene/painted_pictures.h"

#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"
#include "platform/scene/image_file.h"
#include "platform/scene/paint/style_sheet.h"
#include "platform/scene/pictures.h"
#include "platform/scene/screen.h"
#include "platform/scene/shelves.h"

namespace {

constexpr int kPageHeight = 2048;  // pixels
constexpr float kViewSize = 600;   // units; what is longer is a view, soft enough for fewer pixels

constinit PaintedPictures::Painter painter = paint::paintPicture;

struct Page {
  std::weak_ptr<Texture> texture;  // the cache may let go of it
  Shelves shelves{0, 0};           // gets its size with the first picture
};

struct Painted {
  std::weak_ptr<Texture> texture;
  Frame frame;  // without its texture
};

struct State {
  paint::StyleSheet styles;
  std::set<std::string, std::less<>> prepainted = paint::prepaintedNames();  // those that the build has painted
  std::map<std::string, Painted, std::less<>> pictures;                      // by their names without endings
  std::map<std::string, Page, std::less<>> pages;

  State() : styles("") {
    std::vector<std::string> faults;
    styles = paint::StyleSheet(Files::read("ui/styles.txt"), &faults);
    for (auto& fault : faults) reportFault("ui/styles.txt:" + fault);
  }
};
UntilRestart<State> state;

// The picture with its outermost pixels repeated around it, so that no neighbour shines in when it is scaled.
Image withEdge(const Image& image) {
  Image wide(image.width + 2, image.height + 2);
  for (int y = 0; y < wide.height; ++y) {
    const uint32_t* from = image.row(std::clamp(y - 1, 0, image.height - 1));
    uint32_t* to = wide.row(y);
    to[0] = from[0];
    to[wide.width - 1] = from[image.width - 1];
    std::copy_n(from, image.width, to + 1);
  }
  return wide;
}

struct Pages {
  std::string_view group;  // they bear its name
  int width;               // pixels
};

// Pages are narrow, since they grow by whole rows. Only what the city shows lies on a few wide ones, as each change of
// page costs a draw call.
Pages pagesOf(std::string_view group) {
  constexpr int narrow = 512, wide = 1024;
  for (std::string_view hud : {"ui", "toolbar", "roleInfo", "component"})
    if (group == hud) return {"ui", wide};
  bool isInCity = group == "mainScene" || group == "clip" || group == "effect";
  return {group, isInCity ? wide : narrow};
}

bool isRealAtlas(std::string_view group, int index) { return !Files::find(atlasName(group, index, ".plist")).empty(); }

struct OpenPage {
  std::shared_ptr<Texture> texture;
  Shelves& shelves;
};

OpenPage openPage(std::string_view group, int index) {
  std::string key = atlasName(group, index, ".pvr.ccz");
  Page& page = state->pages[key];
  auto texture = page.texture.lock();
  const bool isCached = texture && texture->key() == key;  // what the cache lets go of loses its key
  if (!isCached) {
    texture = Texture::page(kPageHeight);
    page = {texture};
    TextureCache::add(key, texture);
  }
  return {std::move(texture), page.shelves};
}

struct Room {
  std::shared_ptr<Texture> texture;
  Shelves::Place place;
};

// Room for a picture on the first of the pages that has it. The first picture on a page decides its width: as many of
// that size as fit lie side by side.
Room takeRoom(const Pages& pages, int width, int height) {
  for (int index = 0;; ++index) {
    if (isRealAtlas(pages.group, index)) continue;
    auto [texture, shelves] = openPage(pages.group, index);
    if (shelves.usedHeight() == 0) shelves = {std::max(width, pages.width / width * width), kPageHeight};
    if (auto place = shelves.take(width, height)) {
      texture->reserveRows(shelves.width(), shelves.usedHeight());
      return {texture, *place};
    }
  }
}

// As many as the screen shows, but no more than a picture of its size needs, or than fit on a page.
float pixelsPerUnit(const paint::Style& style) {
  constexpr float most = 2;
  constexpr float highest = kPageHeight - 4;
  const Size& size = style.options.size;
  float longest = std::max(size.width, size.height);
  float wanted = std::clamp(Screen::pixelsPerLayoutUnit(), 1.f, longest < kViewSize ? most : paint::viewDetail);
  return std::min(wanted, highest / (longest + 2 * style.look->margin));
}

bool fillsMostOfScreen(const Size& size) {
  constexpr float most = 0.6f;
  return size.width * size.height > most * Screen::canvas.width * Screen::canvas.height;
}

}  // namespace

void PaintedPictures::setPainter(Painter to) { painter = to; }

Frame PaintedPictures::findOrdered(std::string_view name) {
  auto known = state->pictures.find(pictureStem(name));
  if (known == state->pictures.end()) return {};
  Frame frame = known->second.frame;
  frame.texture = known->second.texture.lock();
  return frame;
}

Frame PaintedPictures::find(std::string_view name) {
  if (Frame frame = findOrdered(name)) return frame;
  auto style = state->styles.find(name);
  if (!style) return {};

  float detail = pixelsPerUnit(*style);
  const float caps = style->look->caps;
  const bool isPrepainted = state->prepainted.contains(pictureStem(name));
  if (!isPrepainted && fillsMostOfScreen(style->options.size)) onSlow(name);

  std::string file;                      // of the picture, if the build has painted it
  const bool isFineScreen = detail > 1;  // another one has no use for that many pixels
  if (isFineScreen && isPrepainted) file = findImage(paint::prepaintedFile(*style));
  if (!file.empty()) detail = paint::viewDetail;  // the build paints with this one

  auto [width, height] = paint::pixelsOf(*style, detail);
  Rect whole{0, 0, float(width), float(height)};
  Frame frame{nullptr, whole, style->options.size, style->look->margin, {caps, caps, caps, caps}};
  auto make = [style = *style, detail, file] {
    std::string fault;
    Image read = file.empty() ? Image() : readImage(file, fault);
    return read ? std::move(read) : painter(style, detail);
  };

  std::shared_ptr<Texture> texture;
  if (std::string_view group = pictureGroup(name); group.empty()) {
    texture = Texture::empty(width, height);
    texture->fill(0, 0, make);
    TextureCache::add(std::string(name), texture);
  } else {
    const Room room = takeRoom(pagesOf(group), width + 2, height + 2);
    texture = room.texture;
    const auto [x, y] = room.place;
    texture->fill(x, y, [make] { return withEdge(make()); });
    frame.pixels.x = float(x + 1);
    frame.pixels.y = float(y + 1);
  }

  state->pictures[std::string(pictureStem(name))] = {texture, frame};
  frame.texture = std::move(texture);
  return frame;
}

Frame PaintedPictures::sizedLikePainted(Frame real, std::string_view name) {
  auto style = state->styles.find(name);
  if (!style) return real;
  float caps = style->look->caps;
  real.caps = {caps, caps, caps, caps};
  // A file with more pixels and nearly the same shape is only drawn finer: it is shown smaller, and keeps its shape.
  const Size& place = style->options.size;
  auto [less, finer] = std::minmax({real.size.width / place.width, real.size.height / place.height});
  if (finer > 1 && less > 0.9f * finer)
    real.size = {std::round(real.size.width / finer), std::round(real.size.height / finer)};
  return real;
}

bool PaintedPictures::knows(std::string_view name) { return state->styles.find(name).has_value(); }

std::shared_ptr<Texture> PaintedPictures::texture(std::string_view key) {
  constexpr std::string_view before = "ui/", after = "_ui_resouce_big_";  // as in atlasName()
  size_t end = key.find(after);
  if (!key.starts_with(before) || end == std::string_view::npos)
    return pictureGroup(key).empty() ? find(key).texture : nullptr;
  std::string_view group = key.substr(before.size(), end - before.size());
  if (!state->styles.knowsFolder("images/" + std::string(group) + "/")) return nullptr;
  const std::string_view shared = pagesOf(group).group;
  int index = 0;
  while (isRealAtlas(shared, index)) ++index;
  return openPage(shared, index).texture;
}
