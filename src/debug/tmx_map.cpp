#include "debug/tmx_map.h"

#include <cmath>

#include "framework/look_up.h"
#include "framework/string_utils.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/read_number.h"

namespace {

constexpr int kLargestSide = 1000;      // of a map in tiles, and of a tile in pixels
constexpr float kLargestNumber = 1e6f;  // larger than any position on a map
constexpr size_t kMostOpenTags = 20;
constexpr unsigned kGidBits = 0x1fff'ffff;  // the upper ones say how a tile is turned, which is not shown
constexpr std::string_view kSpaces = " \t\r\n";

struct Damaged {
  std::string problem;
};

template <class N>
N parseNumber(std::string_view text) {
  N value{};
  const std::string_view digits = StringUtils::trim(text);
  const auto read = readNumber(digits.data(), digits.data() + digits.size(), value);
  bool isValid = read.ec == std::errc{} && read.ptr == digits.data() + digits.size();
  if constexpr (std::is_floating_point_v<N>) isValid = isValid && std::fabs(value) < kLargestNumber;
  if (!isValid) throw Damaged{fmt::format("no number: '{}'", digits)};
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
    return parseNumber<N>(found->second);
  }
  template <class N = int>
  N num(std::string_view attribute, N otherwise) const {
    return attributes.contains(attribute) ? num<N>(attribute) : otherwise;
  }
  const Element* child(std::string_view childName) const { return lookUp(children, childName, &Element::name); }
};

class XmlReader {
 public:
  explicit XmlReader(std::string_view text) : rest_(text) {}

  Element read() {
    while (!rest_.empty()) {
      std::string textBeforeTag = decodeEntities(takeUntil("<"));
      if (!openElements_.empty()) openElements_.back().text += textBeforeTag;

      if (rest_.starts_with("?")) {
        takeUntil("?>");
      } else if (rest_.starts_with("!--")) {
        takeUntil("-->");
      } else if (rest_.starts_with("!")) {
        takeUntil(">");
      } else if (rest_.starts_with("/")) {
        const std::string_view closingTag = takeUntil(">");
        closeElement(std::string(StringUtils::trim(closingTag.substr(1))));
      } else {
        openElement();
      }
      if (isDone_) return std::move(root_);
    }
    throw Damaged{whatIsMissing()};
  }

 private:
  std::string whatIsMissing() const {
    return openElements_.empty() ? "no elements" : "<" + openElements_.back().name + "> has no end";
  }

  // Returns the text before the mark, and goes on behind the mark.
  std::string_view takeUntil(std::string_view mark) {
    size_t end = rest_.find(mark);
    if (end == rest_.npos) throw Damaged{whatIsMissing()};
    std::string_view taken = rest_.substr(0, end);
    rest_.remove_prefix(end + mark.size());
    return taken;
  }

  void openElement() {
    Element element{.name = takeWord()};
    if (element.name.empty() || openElements_.size() == kMostOpenTags) throw Damaged{"a tag without sense"};

    while (true) {
      std::string attribute = takeWord();
      if (attribute.empty()) break;
      const bool isFollowedByEquals = StringUtils::trim(takeUntil("=")).empty();
      if (!isFollowedByEquals) throw Damaged{"<" + element.name + "> has a broken attribute"};
      skipSpaces();
      std::string quote(rest_.substr(0, 1));
      if (quote != "\"" && quote != "'") throw Damaged{attribute + " has no quotes"};
      rest_.remove_prefix(1);
      element.attributes[attribute] = decodeEntities(takeUntil(quote));
    }

    std::string_view lastPart = takeUntil(">");
    if (lastPart != "" && lastPart != "/") throw Damaged{"<" + element.name + "> has a broken attribute"};
    openElements_.push_back(std::move(element));
    if (lastPart == "/") closeElement(std::string(openElements_.back().name));
  }

  void closeElement(const std::string& name) {
    if (openElements_.empty() || openElements_.back().name != name) throw Damaged{"</" + name + "> ends nothing"};
    Element element = std::move(openElements_.back());
    openElements_.pop_back();
    isDone_ = openElements_.empty();
    if (isDone_) {
      root_ = std::move(element);
    } else {
      openElements_.back().children.push_back(std::move(element));
    }
  }

  void skipSpaces() {
    const size_t firstOther = rest_.find_first_not_of(kSpaces);
    rest_.remove_prefix(std::min(firstOther, rest_.size()));
  }

  std::string takeWord() {
    skipSpaces();
    std::string_view name = rest_.substr(0, rest_.find_first_of(" \t\r\n=/>"));
    rest_.remove_prefix(name.size());
    return std::string(name);
  }

  static std::string decodeEntities(std::string_view text) {
    constexpr std::pair<std::string_view, char> entities[] = {
        {"&lt;", '<'}, {"&gt;", '>'}, {"&quot;", '"'}, {"&apos;", '\''}, {"&amp;", '&'}};
    std::string decoded;
    while (!text.empty()) {
      auto entity = std::ranges::find_if(entities, [&](auto& e) { return text.starts_with(e.first); });
      const bool isEntity = entity != std::end(entities);
      decoded += isEntity ? entity->second : text[0];
      text.remove_prefix(isEntity ? entity->first.size() : 1);
    }
    return decoded;
  }

  std::string_view rest_;
  std::vector<Element> openElements_;  // from the outermost to the innermost
  Element root_;
  bool isDone_ = false;
};

// Returns the value if it is within these limits.
int checked(int value, int least, int most, const char* name) {
  if (value < least || value > most) throw Damaged{fmt::format("{} of {}", name, value)};
  return value;
}

TmxTileSet readTileSet(const Element& element, Size tile) {
  if (element.attributes.contains("source")) throw Damaged{"the tile set lies in a file of its own"};
  TmxTileSet set{.firstGid = checked(element.num("firstgid"), 1, int(kGidBits), "first tile")};

  if (const Element* picture = element.child("image")) {
    set.picture = picture->get("source");
    set.columns = checked(picture->num("width") / int(tile.width), 1, kLargestSide, "columns");
    const int rows = checked(picture->num("height") / int(tile.height), 1, kLargestSide, "rows");
    set.count = set.columns * rows;
  }

  for (const Element& child : element.children) {
    const Element* picture = child.child("image");
    if (!picture || child.name != "tile") continue;
    int id = checked(child.num("id"), 0, kLargestSide * kLargestSide, "a tile's number");
    set.pictures[id] = picture->get("source");
    set.count = std::max(set.count, id + 1);
  }
  return set;
}

TmxMap::Layer readLayer(const Element& element, size_t count) {
  TmxMap::Layer layer{element.get("name"), {}};
  const Element* data = element.child("data");
  if (!data) throw Damaged{"layer " + layer.name + " has no tiles"};

  const std::string encoding = data->get("encoding");
  auto addTile = [&](unsigned gid) { layer.gids.push_back(int(gid & kGidBits)); };
  if (encoding == "csv") {
    for (const std::string& tile : StringUtils::split(data->text, ",")) addTile(parseNumber<unsigned>(tile));
  } else if (encoding.empty()) {
    for (const Element& tile : data->children) addTile(tile.num<unsigned>("gid", 0));
  } else {
    throw Damaged{"tiles as " + encoding};
  }

  if (layer.gids.size() != count)
    throw Damaged{fmt::format("layer {} has {} tiles, not {}", layer.name, layer.gids.size(), count)};
  return layer;
}

// In the file, an object's y counts from the map's upper edge. It is that of the object's lower edge if the object
// shows a tile, and that of its upper edge otherwise.
TmxObject readObject(const Element& element, float mapHeight) {
  TmxObject object{.name = element.get("name"), .type = element.get("type")};
  object.gid = int(element.num<unsigned>("gid", 0) & kGidBits);
  const Size size{element.num("width", 0.f), element.num("height", 0.f)};
  const Vec2 position{element.num<float>("x"), mapHeight - element.num<float>("y")};
  const float lowerEdge = object.gid ? position.y : position.y - size.height;
  object.area = {position.x, lowerEdge, size.width, size.height};

  if (const Element* properties = element.child("properties"))
    for (const Element& property : properties->children)
      object.properties[property.get("name")] = property.get("value");
  if (object.type.empty()) object.type = object.properties["type"];

  if (const Element* line = element.child("polyline")) {
    for (const std::string& point : StringUtils::splitString(line->get("points"), " ")) {
      size_t comma = point.find(',');
      if (comma == point.npos) throw Damaged{"point '" + point + "' has no number for y"};
      const auto x = parseNumber<float>(point.substr(0, comma));
      const auto y = parseNumber<float>(point.substr(comma + 1));
      object.line.push_back({position.x + x, position.y - y});
    }
  }
  return object;
}

TmxMap readMap(const Element& root) {
  if (root.name != "map") throw Damaged{"<" + root.name + "> is no map"};
  const std::string orientation = root.get("orientation");
  if (orientation != "orthogonal") throw Damaged{"tiles lie " + orientation};

  TmxMap map;
  map.columns = checked(root.num("width"), 1, kLargestSide, "a width");
  map.rows = checked(root.num("height"), 1, kLargestSide, "a height");
  map.tile = {float(checked(root.num("tilewidth"), 1, kLargestSide, "tiles")),
              float(checked(root.num("tileheight"), 1, kLargestSide, "tiles"))};

  for (const Element& child : root.children) {
    if (child.name == "tileset") map.tileSets.push_back(readTileSet(child, map.tile));
    if (child.name == "layer") map.layers.push_back(readLayer(child, size_t(map.columns * map.rows)));
    if (child.name != "objectgroup") continue;
    auto& group = map.groups.emplace_back(TmxMap::Group{child.get("name"), {}});
    for (const Element& object : child.children)
      if (object.name == "object") group.objects.push_back(readObject(object, map.size().height));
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
  return readMap(XmlReader(text).read());
} catch (const Damaged& damaged) {
  problem = damaged.problem;
  return {};
}

std::optional<TmxMap> TmxMap::load(std::string_view name) {
  std::string problem;
  auto map = parse(Files::read(name), problem);
  if (!map) logger::error("{}: {}", name, problem);
  return map;
}

const std::vector<TmxObject>* TmxMap::objects(std::string_view groupName) const {
  auto group = std::ranges::find(groups, groupName, &Group::name);
  return group == groups.end() ? nullptr : &group->objects;
}

const TmxTileSet* TmxMap::tileSetOf(int gid) const {
  for (const TmxTileSet& set : tileSets)
    if (gid >= set.firstGid && gid < set.firstGid + set.count) return &set;
  return nullptr;
}
