#include "debug/tmx_map.h"

#include <cmath>

#include "framework/look_up.h"
#include "framework/string_utils.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/read_number.h"

namespace {

constexpr int kLargestSide = 1000;      // of a map in tiles, and of a tile in pixels
constexpr float kLargestNumber = 1e6f;  // what lies on a map is nearer
constexpr size_t kMostOpenTags = 20;
constexpr unsigned kGidBits = 0x1fff'ffff;  // the upper ones say how a tile is turned, which is not shown
constexpr std::string_view kSpaces = " \t\r\n";

struct Damaged {
  std::string what;
};

template <class N>
N number(std::string_view text) {
  N value{};
  const std::string_view digits = StringUtils::trim(text);
  const auto read = readNumber(digits.data(), digits.data() + digits.size(), value);
  bool isGood = read.ec == std::errc{} && read.ptr == digits.data() + digits.size();
  if constexpr (std::is_floating_point_v<N>) isGood = isGood && std::fabs(value) < kLargestNumber;
  if (!isGood) throw Damaged{fmt::format("no number: '{}'", digits)};
  return value;
}

struct Element {
  std::string name, text = {};
  std::map<std::string, std::string, std::less<>> attributes = {};
  std::vector<Element> children = {};

  std::string get(std::string_view attribute) const {
    auto found = attributes.find(attribute);
    return found == attributes.end() ? "" : found->second;
  }
  template <class N = int>
  N num(std::string_view attribute) const {
    auto found = attributes.find(attribute);
    if (found == attributes.end()) throw Damaged{fmt::format("<{}> has no {}", name, attribute)};
    return number<N>(found->second);
  }
  template <class N = int>
  N num(std::string_view attribute, N otherwise) const {
    return attributes.contains(attribute) ? num<N>(attribute) : otherwise;
  }
  const Element* child(std::string_view of) const { return lookUp(children, of, &Element::name); }
};

class Xml {
 public:
  explicit Xml(std::string_view text) : rest_(text) {}

  Element read() {
    while (!rest_.empty()) {
      std::string before = plain(take("<"));
      if (!open_.empty()) open_.back().text += before;

      if (rest_.starts_with("?")) {
        take("?>");
      } else if (rest_.starts_with("!--")) {
        take("-->");
      } else if (rest_.starts_with("!")) {
        take(">");
      } else if (rest_.starts_with("/")) {
        end(std::string(StringUtils::trim(take(">").substr(1))));
      } else {
        begin();
      }
      if (isDone_) return std::move(root_);
    }
    throw Damaged{open_.empty() ? "no elements" : "<" + open_.back().name + "> has no end"};
  }

 private:
  std::string_view take(std::string_view until) {
    size_t end = rest_.find(until);
    if (end == rest_.npos) throw Damaged{open_.empty() ? "no elements" : "<" + open_.back().name + "> has no end"};
    std::string_view taken = rest_.substr(0, end);
    rest_.remove_prefix(end + until.size());
    return taken;
  }

  void begin() {
    Element element{.name = word()};
    if (element.name.empty() || open_.size() == kMostOpenTags) throw Damaged{"a tag without sense"};

    while (true) {
      std::string attribute = word();
      if (attribute.empty()) break;
      if (!StringUtils::trim(take("=")).empty()) throw Damaged{"<" + element.name + "> has a broken attribute"};
      skipSpaces();
      std::string quote(rest_.substr(0, 1));
      if (quote != "\"" && quote != "'") throw Damaged{attribute + " has no quotes"};
      rest_.remove_prefix(1);
      element.attributes[attribute] = plain(take(quote));
    }

    std::string_view last = take(">");
    if (last != "" && last != "/") throw Damaged{"<" + element.name + "> has a broken attribute"};
    open_.push_back(std::move(element));
    if (last == "/") end(std::string(open_.back().name));
  }

  void end(const std::string& name) {
    if (open_.empty() || open_.back().name != name) throw Damaged{"</" + name + "> ends nothing"};
    Element done = std::move(open_.back());
    open_.pop_back();
    isDone_ = open_.empty();
    if (isDone_) {
      root_ = std::move(done);
    } else {
      open_.back().children.push_back(std::move(done));
    }
  }

  void skipSpaces() { rest_.remove_prefix(std::min(rest_.find_first_not_of(kSpaces), rest_.size())); }

  std::string word() {
    skipSpaces();
    std::string_view name = rest_.substr(0, rest_.find_first_of(" \t\r\n=/>"));
    rest_.remove_prefix(name.size());
    return std::string(name);
  }

  static std::string plain(std::string_view text) {
    constexpr std::pair<std::string_view, char> entities[] = {
        {"&lt;", '<'}, {"&gt;", '>'}, {"&quot;", '"'}, {"&apos;", '\''}, {"&amp;", '&'}};
    std::string out;
    while (!text.empty()) {
      auto entity = std::ranges::find_if(entities, [&](auto& e) { return text.starts_with(e.first); });
      const bool isEntity = entity != std::end(entities);
      out += isEntity ? entity->second : text[0];
      text.remove_prefix(isEntity ? entity->first.size() : 1);
    }
    return out;
  }

  std::string_view rest_;
  std::vector<Element> open_;
  Element root_;
  bool isDone_ = false;
};

int within(int value, int least, int most, const char* what) {
  if (value < least || value > most) throw Damaged{fmt::format("{} of {}", what, value)};
  return value;
}

TmxTileSet readTileSet(const Element& from, Size tile) {
  if (from.attributes.contains("source")) throw Damaged{"the tile set lies in a file of its own"};
  TmxTileSet set{.firstGid = within(from.num("firstgid"), 1, int(kGidBits), "first tile")};

  if (const Element* picture = from.child("image")) {
    set.picture = picture->get("source");
    set.columns = within(picture->num("width") / int(tile.width), 1, kLargestSide, "columns");
    set.count = set.columns * within(picture->num("height") / int(tile.height), 1, kLargestSide, "rows");
  }

  for (const Element& element : from.children) {
    if (const Element* picture = element.child("image"); picture && element.name == "tile") {
      int id = within(element.num("id"), 0, kLargestSide * kLargestSide, "a tile's number");
      set.pictures[id] = picture->get("source");
      set.count = std::max(set.count, id + 1);
    }
  }
  return set;
}

TmxMap::Layer readLayer(const Element& from, size_t count) {
  TmxMap::Layer layer{from.get("name"), {}};
  const Element* data = from.child("data");
  if (!data) throw Damaged{"layer " + layer.name + " has no tiles"};

  const std::string encoding = data->get("encoding");
  auto add = [&](unsigned gid) { layer.gids.push_back(int(gid & kGidBits)); };
  if (encoding == "csv") {
    for (const std::string& tile : StringUtils::split(data->text, ",")) add(number<unsigned>(tile));
  } else if (encoding.empty()) {
    for (const Element& tile : data->children) add(tile.num<unsigned>("gid", 0));
  } else {
    throw Damaged{"tiles as " + encoding};
  }

  if (layer.gids.size() != count)
    throw Damaged{fmt::format("layer {} has {} tiles, not {}", layer.name, layer.gids.size(), count)};
  return layer;
}

// The file counts from the top: down to the lower edge of an object that shows a tile, to the upper edge of any other.
TmxObject readObject(const Element& from, float height) {
  TmxObject object{.name = from.get("name"), .type = from.get("type")};
  object.gid = int(from.num<unsigned>("gid", 0) & kGidBits);
  Size size{from.num("width", 0.f), from.num("height", 0.f)};
  Vec2 at{from.num<float>("x"), height - from.num<float>("y")};
  object.area = {at.x, object.gid ? at.y : at.y - size.height, size.width, size.height};

  if (const Element* properties = from.child("properties"))
    for (const Element& one : properties->children) object.properties[one.get("name")] = one.get("value");
  if (object.type.empty()) object.type = object.properties["type"];

  if (const Element* line = from.child("polyline")) {
    for (const std::string& point : StringUtils::splitString(line->get("points"), " ")) {
      size_t comma = point.find(',');
      if (comma == point.npos) throw Damaged{"point '" + point + "' has no number for y"};
      object.line.push_back(
          {at.x + number<float>(point.substr(0, comma)), at.y - number<float>(point.substr(comma + 1))});
    }
  }
  return object;
}

TmxMap readMap(const Element& root) {
  if (root.name != "map") throw Damaged{"<" + root.name + "> is no map"};
  if (std::string way = root.get("orientation"); way != "orthogonal") throw Damaged{"tiles lie " + way};

  TmxMap map;
  map.columns = within(root.num("width"), 1, kLargestSide, "a width");
  map.rows = within(root.num("height"), 1, kLargestSide, "a height");
  map.tile = {float(within(root.num("tilewidth"), 1, kLargestSide, "tiles")),
              float(within(root.num("tileheight"), 1, kLargestSide, "tiles"))};

  for (const Element& child : root.children) {
    if (child.name == "tileset") map.tileSets.push_back(readTileSet(child, map.tile));
    if (child.name == "layer") map.layers.push_back(readLayer(child, size_t(map.columns * map.rows)));
    if (child.name != "objectgroup") continue;
    auto& group = map.groups.emplace_back(TmxMap::Objects{child.get("name"), {}});
    for (const Element& object : child.children)
      if (object.name == "object") group.all.push_back(readObject(object, map.size().height));
  }

  for (const TmxMap::Layer& layer : map.layers) {
    for (int gid : layer.gids) {
      if (gid && !map.tileSetOf(gid))
        throw Damaged{fmt::format("layer {} shows tile {}, which is in no set", layer.name, gid)};
    }
  }
  return map;
}

}  // namespace

std::optional<TmxMap> TmxMap::parse(std::string_view text, std::string& problem) try {
  return readMap(Xml(text).read());
} catch (const Damaged& damaged) {
  problem = damaged.what;
  return {};
}

std::optional<TmxMap> TmxMap::load(std::string_view name) {
  std::string problem;
  auto map = parse(Files::read(name), problem);
  if (!map) logger::error("{}: {}", name, problem);
  return map;
}

const std::vector<TmxObject>* TmxMap::objects(std::string_view group) const {
  auto found = std::ranges::find(groups, group, &Objects::name);
  return found == groups.end() ? nullptr : &found->all;
}

const TmxTileSet* TmxMap::tileSetOf(int gid) const {
  for (const TmxTileSet& set : tileSets)
    if (gid >= set.firstGid && gid < set.firstGid + set.count) return &set;
  return nullptr;
}
