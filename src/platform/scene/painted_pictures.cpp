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
constexpr int kEdge = 1;           // pixels around each picture on a page
constexpr float kViewSize = 600;   // units; a longer picture is a landscape, soft enough for fewer pixels

constinit PaintedPictures::Painter painter = paint::paintPicture;

struct Page {
  std::weak_ptr<Texture> texture;  // the cache may let go of it
  Shelves shelves{0, 0};           // gets its size with the first picture
};

struct Ordered {
  std::weak_ptr<Texture> texture;
  Frame frame;  // without its texture
};

struct State {
  paint::StyleSheet styles;
  std::set<std::string, std::less<>> prepainted = paint::prepaintedNames();  // those that the build has painted
  std::map<std::string, Ordered, std::less<>> pictures;                      // by their names without endings
  std::map<std::string, Page, std::less<>> pages;                            // by their keys in the cache

  State() : styles("") {
    std::vector<std::string> faults;
    styles = paint::StyleSheet(Files::read("ui/styles.txt"), &faults);
    for (auto& fault : faults) reportFault("ui/styles.txt:" + fault);
  }
};
UntilRestart<State> state;

// The picture with its outermost pixels repeated around it, so that no neighbour shines in when it is scaled.
Image withEdge(const Image& image) {
  Image wider(image.width + 2 * kEdge, image.height + 2 * kEdge);
  for (int y = 0; y < wider.height; ++y) {
    const uint32_t* row = image.row(std::clamp(y - kEdge, 0, image.height - 1));
    uint32_t* widerRow = wider.row(y);
    widerRow[0] = row[0];
    widerRow[wider.width - 1] = row[image.width - 1];
    std::copy_n(row, image.width, widerRow + kEdge);
  }
  return wider;
}

struct PageKind {
  std::string_view group;  // whose name the pages have; several groups may share them
  int width;               // pixels
};

// Pages are narrow, since they grow by whole rows. Only what the city shows lies on a few wide ones, as each change of
// page costs a draw call.
PageKind pagesOf(std::string_view group) {
  constexpr int narrow = 512, wide = 1024;
  for (std::string_view hudGroup : {"ui", "toolbar", "roleInfo", "component"})
    if (group == hudGroup) return {"ui", wide};
  const bool isInCity = group == "mainScene" || group == "clip" || group == "effect";
  return {group, isInCity ? wide : narrow};
}

// An atlas from a file has the name that a page would get.
bool hasAtlasFile(std::string_view group, int index) { return !Files::find(atlasName(group, index, ".plist")).empty(); }

struct OpenPage {
  std::shared_ptr<Texture> texture;
  Shelves& shelves;
};

// Finds or makes a page.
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

// Room for a picture on the first of the pages that has it. The first picture on a page decides the page's width: it is
// as wide as several pictures of this size side by side.
Room takeRoom(const PageKind& pages, int width, int height) {
  for (int index = 0;; ++index) {
    if (hasAtlasFile(pages.group, index)) continue;
    auto [texture, shelves] = openPage(pages.group, index);
    const int sideBySide = pages.width / width;
    if (shelves.usedHeight() == 0) shelves = {std::max(width, sideBySide * width), kPageHeight};
    if (auto place = shelves.take(width, height)) {
      texture->reserveRows(shelves.width(), shelves.usedHeight());
      return {texture, *place};
    }
  }
}

// How finely a picture is painted: with as many pixels as the screen shows, but no more than a picture of its size
// needs, or than fit on a page.
float pixelsPerUnit(const paint::Style& style) {
  constexpr float mostOfSmallOne = 2;
  constexpr float longestSide = kPageHeight - 4;  // pixels; the rest leaves room for the edge
  const Size& size = style.options.size;
  const float longerSide = std::max(size.width, size.height);
  const float most = longerSide < kViewSize ? mostOfSmallOne : paint::viewDetail;
  const float wanted = std::clamp(Screen::pixelsPerLayoutUnit(), 1.f, most);
  return std::min(wanted, longestSide / (longerSide + 2 * style.look->margin));
}

bool fillsMostOfScreen(const Size& size) {
  constexpr float least = 0.6f;  // of the canvas
  return size.width * size.height > least * Screen::canvas.width * Screen::canvas.height;
}

}  // namespace

void PaintedPictures::setPainter(Painter newPainter) { painter = newPainter; }

Frame PaintedPictures::findOrdered(std::string_view name) {
  auto ordered = state->pictures.find(pictureStem(name));
  if (ordered == state->pictures.end()) return {};
  Frame frame = ordered->second.frame;
  frame.texture = ordered->second.texture.lock();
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

  std::string file;                      // the picture as the build has painted it, if there is one
  const bool isFineScreen = detail > 1;  // a coarser one has no use for that many pixels
  if (isFineScreen && isPrepainted) file = findImage(paint::prepaintedFile(*style));
  if (!file.empty()) detail = paint::viewDetail;  // as the build paints

  auto [width, height] = paint::pixelsOf(*style, detail);
  Rect whole{0, 0, float(width), float(height)};
  Frame frame{nullptr, whole, style->options.size, style->look->margin, {caps, caps, caps, caps}};
  auto make = [style = *style, detail, file] {
    Image fromFile = file.empty() ? Image() : readImage(file);  // empty, too, if the file is damaged
    return fromFile ? std::move(fromFile) : painter(style, detail);
  };

  std::shared_ptr<Texture> texture;
  if (std::string_view group = pictureGroup(name); group.empty()) {
    texture = Texture::empty(width, height);
    texture->addPart(0, 0, make);
    TextureCache::add(std::string(name), texture);
  } else {
    const Room room = takeRoom(pagesOf(group), width + 2 * kEdge, height + 2 * kEdge);
    texture = room.texture;
    const auto [x, y] = room.place;
    texture->addPart(x, y, [make] { return withEdge(make()); });
    frame.pixels.x = float(x + kEdge);
    frame.pixels.y = float(y + kEdge);
  }

  state->pictures[std::string(pictureStem(name))] = {texture, frame};
  frame.texture = std::move(texture);
  return frame;
}

Frame PaintedPictures::sizedLikePainted(Frame fromFile, std::string_view name) {
  auto style = state->styles.find(name);
  if (!style) return fromFile;
  float caps = style->look->caps;
  fromFile.caps = {caps, caps, caps, caps};
  // A file with more pixels and nearly the same shape is only drawn finer: it is shown smaller, and keeps its shape.
  const Size& painted = style->options.size;
  Size& size = fromFile.size;
  auto [smallerFactor, factor] = std::minmax({size.width / painted.width, size.height / painted.height});
  const bool hasSameShape = smallerFactor > 0.9f * factor;
  if (factor > 1 && hasSameShape) size = {std::round(size.width / factor), std::round(size.height / factor)};
  return fromFile;
}

bool PaintedPictures::knows(std::string_view name) { return state->styles.find(name).has_value(); }

std::shared_ptr<Texture> PaintedPictures::texture(std::string_view key) {
  constexpr std::string_view beforeGroup = "ui/", afterGroup = "_ui_resouce_big_";  // as in atlasName()
  const size_t groupEnd = key.find(afterGroup);
  const bool isAtlas = key.starts_with(beforeGroup) && groupEnd != std::string_view::npos;
  if (!isAtlas) return pictureGroup(key).empty() ? find(key).texture : nullptr;
  std::string_view group = key.substr(beforeGroup.size(), groupEnd - beforeGroup.size());
  if (!state->styles.knowsFolder("images/" + std::string(group) + "/")) return nullptr;
  const std::string_view pageGroup = pagesOf(group).group;
  int index = 0;
  while (hasAtlasFile(pageGroup, index)) ++index;
  return openPage(pageGroup, index).texture;
}
