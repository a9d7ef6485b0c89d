#include "platform/scene/pictures.h"

#include <fmt/format.h>

#include <charconv>
#include <deque>
#include <filesystem>
#include <fstream>

#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/log.h"
#include "platform/core/per_run.h"
#include "platform/core/scheduler.h"
#include "platform/scene/image_file.h"
#include "platform/scene/paint/style_sheet.h"
#include "platform/scene/screen.h"

namespace {

constexpr std::string_view atlasEnding = ".pvr.ccz", atlasMiddle = "_ui_resouce_big_";
constexpr double workPerFrame = 0.008;  // seconds for loading between two frames
constexpr int largestPage = 2048;

// A texture in the cache. Painted pictures of a group share pages, filled row by row.
struct Entry {
  std::string key;
  std::shared_ptr<Texture> texture;
  int x = 0, y = 0, rowHeight = 0;
  bool painted = false;
};

struct Request {
  std::string key;
  Handler<void(bool)> done;
};

template <class T>
using ByName = std::map<std::string, T, std::less<>>;

struct State {
  paint::StyleSheet styles;
  std::vector<Entry> textures;
  ByName<std::pair<Frame, std::string>> pictures;   // with the key of their texture
  ByName<std::pair<Frame, std::string>> frames;     // with their frame file
  std::set<std::string, std::less<>> atlasesTried;  // groups
  std::deque<Request> requests;
  Scheduler::Id loading = 0;
  Owner owner;

  State();
  ~State() {
    if (loading) Scheduler::remove(loading);
  }
  Entry* entry(std::string_view key) {
    for (Entry& e : textures)
      if (e.key == key) return &e;
    return nullptr;
  }
  void forget(const Texture* texture) {
    auto shows = [=](auto& item) { return item.second.first.texture.get() == texture; };
    std::erase_if(pictures, shows);
    std::erase_if(frames, shows);
  }
  void loadSome(float);
};
PerRun<State> state;

std::string textOf(const std::string& path) {
  std::ifstream in(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

std::string locate(std::string_view name) {
  static const std::string root = [] {
    namespace fs = std::filesystem;
    std::error_code none;
    for (fs::path at = fs::current_path(none); at.has_relative_path(); at = at.parent_path())
      if (fs::exists(at / "res/ui/styles.txt", none)) return (at / "res").string() + '/';
    return std::string("res/");
  }();
  std::string path = root + std::string(name);
  std::error_code none;
  return std::filesystem::is_regular_file(path, none) ? path : std::string();
}

// The file behind a name, whatever its ending.
std::string pictureFile(std::string_view name) {
  std::string stem(name);
  if (name.ends_with(atlasEnding))
    stem.resize(stem.size() - atlasEnding.size());
  else if (size_t dot = name.rfind('.'); dot != std::string_view::npos && dot > name.rfind('/') + 1)
    stem.resize(dot);
  for (const char* ending : {".png", ".webp", ".jpg"})
    if (std::string path = locate(stem + ending); !path.empty()) return path;
  return {};
}

State::State() : styles("") {
  std::vector<std::string> faults;
  styles = paint::StyleSheet(textOf(locate("ui/styles.txt")), &faults);
  for (auto& fault : faults) reportFault("ui/styles.txt:" + fault);
}

// "itemIcon" of "images/itemIcon/101.png" or of "ui/itemIcon_ui_resouce_big_0.pvr.ccz".
std::string_view groupOf(std::string_view name) {
  if (name.starts_with("images/")) {
    name.remove_prefix(7);
    size_t slash = name.find('/');
    return slash == std::string_view::npos ? std::string_view() : name.substr(0, slash);
  }
  if (!name.starts_with("ui/")) return {};
  name.remove_prefix(3);
  size_t middle = name.find(atlasMiddle);
  return middle == std::string_view::npos ? std::string_view() : name.substr(0, middle);
}
std::string atlasKey(std::string_view group, int index) {
  return fmt::format("ui/{}{}{}{}", group, atlasMiddle, index, atlasEnding);
}
bool paintsGroup(std::string_view group) {
  return !group.empty() && state->styles.knowsFolder(fmt::format("images/{}/", group));
}

Entry& addTexture(std::string key, std::shared_ptr<Texture> texture) {
  return state->textures.emplace_back(Entry{std::move(key), std::move(texture)});
}

float detail() { return std::clamp(Screen::layoutPixels(), 1.f, 2.f); }

// With its outermost pixels repeated around it, so that nothing shines in when it is scaled.
Image withEdge(const Image& image) {
  Image wide(image.width + 2, image.height + 2);
  for (int y = 0; y < wide.height; ++y) {
    const uint32_t* from = image.row(std::clamp(y - 1, 0, image.height - 1));
    uint32_t* to = wide.row(y);
    to[0] = from[0], to[wide.width - 1] = from[image.width - 1];
    std::copy_n(from, image.width, to + 1);
  }
  return wide;
}

Entry& pageWithRoom(std::string_view group, int width, int height) {
  int index = 0;
  for (;; ++index) {
    Entry* page = state->entry(atlasKey(group, index));
    if (!page) break;
    if (!page->painted) continue;
    if (page->x + width > page->texture->width())
      page->x = 0, page->y += page->rowHeight, page->rowHeight = 0;
    if (page->x + width <= page->texture->width() && page->y + height <= page->texture->height())
      return *page;
  }
  int side = std::min(512 << index, largestPage);
  while (side < std::max(width, height) && side < largestPage) side *= 2;
  Entry& page = addTexture(atlasKey(group, index), Texture::empty(side, side));
  page.painted = true;
  return page;
}

Frame painted(std::string_view name, const paint::Style& style, std::string& key) {
  const Size& size = style.order.size;
  float margin = style.look->margin, caps = style.look->caps;
  Frame frame{nullptr, {}, size, margin, {caps, caps, caps, caps}};
  float longest = std::max(size.width, size.height) + 2 * margin;
  Image image = paint::paintPicture(style, std::min(detail(), float(largestPage - 2) / longest));
  frame.pixels = {0, 0, float(image.width), float(image.height)};
  if (std::string_view group = groupOf(name); !group.empty()) {
    Image wide = withEdge(image);
    Entry& page = pageWithRoom(group, wide.width, wide.height);
    page.texture->write(page.x, page.y, wide);
    frame.pixels.x = float(page.x + 1), frame.pixels.y = float(page.y + 1);
    page.x += wide.width, page.rowHeight = std::max(page.rowHeight, wide.height);
    frame.texture = page.texture;
    key = page.key;
  } else {
    frame.texture = Texture::from(image);
    key = name;
    addTexture(key, frame.texture);
  }
  return frame;
}

Frame whole(const std::shared_ptr<Texture>& t) {
  Size size{float(t->width()), float(t->height())};
  return {t, {0, 0, size.width, size.height}, size, 0, {}};
}

// The frames of a real atlas of the picture's group.
void tryAtlas(std::string_view group) {
  if (group.empty() || !state->atlasesTried.emplace(group).second) return;
  for (int index = 0; SpriteFrames::addFile(fmt::format("ui/{}{}{}.plist", group, atlasMiddle, index));
       ++index)
    if (locate(fmt::format("ui/{}{}{}.plist", group, atlasMiddle, index)).empty()) break;
}

const std::pair<Frame, std::string>* lookUp(std::string_view name) {
  tryAtlas(groupOf(name));
  if (auto frame = state->frames.find(name); frame != state->frames.end()) return &frame->second;
  if (auto known = state->pictures.find(name); known != state->pictures.end()) return &known->second;
  std::pair<Frame, std::string> found;
  if (!pictureFile(name).empty())
    if (auto texture = TextureCache::load(std::string(name))) found = {whole(texture), std::string(name)};
  if (!found.first)
    if (auto style = state->styles.find(name)) found.first = painted(name, *style, found.second);
  if (!found.first) return nullptr;
  return &(state->pictures[std::string(name)] = std::move(found));
}

}  // namespace

Frame Pictures::find(std::string_view name) {
  auto* found = lookUp(name);
  return found ? found->first : Frame{};
}

bool Pictures::exists(std::string_view name) {
  tryAtlas(groupOf(name));
  return state->frames.contains(name) || state->pictures.contains(name) || state->styles.find(name) ||
         !pictureFile(name).empty();
}

std::string Pictures::textureKey(std::string_view name) {
  auto* found = lookUp(name);
  if (!found) return {};
  for (Entry& e : state->textures)
    if (e.texture == found->first.texture) return e.key;
  return {};
}

// textures -----------------------------------------------------------------------------------------------------

std::shared_ptr<Texture> TextureCache::load(const std::string& key) {
  if (Entry* there = state->entry(key)) return there->texture;
  if (std::string path = pictureFile(key); !path.empty()) {
    if (Image image = readImage(path)) return addTexture(key, Texture::from(image)).texture;
  }
  if (std::string_view group = groupOf(key); !key.starts_with("images/") && paintsGroup(group))
    return pageWithRoom(group, 1, 1).texture;
  if (auto* painted = groupOf(key).empty() && state->styles.find(key) ? lookUp(key) : nullptr)
    return painted->first.texture;
  return nullptr;
}

void TextureCache::loadLater(const std::string& key, const Handler<void(bool)>& done) {
  state->requests.push_back({key, done});
  if (!state->loading)
    state->loading = Scheduler::add(handler(&state->owner, [](float) { state->loadSome(0); }));
}

void State::loadSome(float) {
  double start = Clock::seconds();
  while (!requests.empty() && Clock::seconds() - start < workPerFrame) {
    Request next = std::move(requests.front());
    requests.pop_front();
    next.done(TextureCache::load(next.key) != nullptr);
  }
  if (requests.empty()) Scheduler::remove(std::exchange(loading, 0));
}

void TextureCache::remove(const std::string& key) {
  Entry* entry = state->entry(key);
  if (!entry) return;
  state->forget(entry->texture.get());
  state->textures.erase(state->textures.begin() + (entry - state->textures.data()));
}

void TextureCache::removeAll() {
  state->pictures.clear(), state->frames.clear(), state->textures.clear(), state->atlasesTried.clear();
}

std::vector<std::string> TextureCache::keys() {
  std::vector<std::string> keys;
  for (Entry& e : state->textures) keys.push_back(e.key);
  return keys;
}

std::string TextureCache::report() {
  std::string text;
  size_t sum = 0;
  for (Entry& e : state->textures) {
    size_t kilobytes = size_t(e.texture->width()) * size_t(e.texture->height()) * 4 / 1024;
    sum += kilobytes;
    text +=
        fmt::format("\"{}\" {} x {} => {} KB\n", e.key, e.texture->width(), e.texture->height(), kilobytes);
  }
  return text + fmt::format("{} textures, {:.1f} MB", state->textures.size(), double(sum) / 1024);
}

// frames -------------------------------------------------------------------------------------------------------

bool SpriteFrames::addFile(const std::string& file) {
  std::string path = locate(file);
  if (path.empty()) return paintsGroup(groupOf(file));
  std::string key = file.substr(0, file.rfind('.')) + std::string(atlasEnding);
  auto texture = TextureCache::load(key);
  if (!texture) {
    logger::error("图集没有图片：{}", file);
    return false;
  }
  std::string text = textOf(path);
  std::string_view rest = text;
  for (int number = 1; !rest.empty(); ++number) {
    size_t end = std::min(rest.find('\n'), rest.size());
    std::string line(rest.substr(0, end));
    rest.remove_prefix(std::min(end + 1, rest.size()));
    char name[256];
    int x, y, w, h, count = std::sscanf(line.c_str(), " %255s %d %d %d %d", name, &x, &y, &w, &h);
    if (count < 1 || name[0] == '#') continue;
    if (count < 5 || x < 0 || y < 0 || w < 1 || h < 1 || x > texture->width() - w ||
        y > texture->height() - h) {
      logger::error("图集帧有误：{}:{}", file, number);
      continue;
    }
    Rect pixels{float(x), float(y), float(w), float(h)};
    state->frames[name] = {Frame{texture, pixels, {pixels.width, pixels.height}, 0, {}}, file};
  }
  return true;
}

void SpriteFrames::removeFile(const std::string& file) {
  std::erase_if(state->frames, [&](auto& item) { return item.second.second == file; });
}

Frame SpriteFrames::find(std::string_view name) {
  auto frame = state->frames.find(name);
  return frame == state->frames.end() ? Frame{} : frame->second.first;
}

void SpriteFrames::clear() { state->frames.clear(); }
