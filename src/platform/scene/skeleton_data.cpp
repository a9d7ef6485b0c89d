#include "platform/scene/skeleton_data.h"

#include <nlohmann/json.hpp>
#include <sstream>

#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"
#include "platform/scene/corners.h"
#include "platform/scene/pictures.h"

using Json = nlohmann::json;

namespace {

constexpr size_t kLongestText = 4 << 20;
constexpr size_t kMostBones = 200;
constexpr size_t kMostParts = 200;
constexpr float kShortestAnimation = 0.05f, kLongestAnimation = 600;  // seconds

struct Wrong {
  std::string what;
};

// What stands in for folders without files, from model/standIns.txt. The first pattern that fits a folder counts.
struct StandIn {
  std::string pattern, skeleton, picture;
  std::vector<std::pair<std::string, std::string>> names;  // animations that have another name in it
  bool isMirrored = false;                                 // looks to the right
  float shift = 0;                                         // moves it to where the missing figure would be drawn
  float scale = 1;
};

std::vector<StandIn> readStandIns() {
  std::vector<StandIn> all;
  std::istringstream text(Files::read("model/standIns.txt"));
  for (std::string line; std::getline(text, line);) {
    std::istringstream words(line.substr(0, line.find('#')));
    StandIn entry;
    if (!(words >> entry.pattern >> entry.skeleton >> entry.picture)) continue;

    for (std::string word; words >> word;) {
      if (word.starts_with("x=")) {
        entry.shift = float(std::atof(word.c_str() + 2));
      } else if (word.starts_with("scale=")) {
        entry.scale = float(std::atof(word.c_str() + 6));
      } else if (size_t equals = word.find('='); equals != word.npos) {
        entry.names.emplace_back(word.substr(0, equals), word.substr(equals + 1));
      } else {
        entry.isMirrored = word == "mirrored";
      }
    }
    all.push_back(std::move(entry));
  }
  return all;
}

// Figures that nobody has shown for this long are dropped.
constexpr double kLongestIdle = 300, kBetweenLooks = 60;  // s
struct Loaded {
  std::shared_ptr<const SkeletonData> data;
  double lastUse;
};
struct State : Owner {
  std::map<std::string, Loaded> loaded;
  std::vector<StandIn> standIns = readStandIns();

  void dropIdle() { drop(kLongestIdle); }
  void drop(double idle) {
    double now = Clock::secondsAwake();
    std::vector<std::shared_ptr<Texture>> textures;
    for (auto item = loaded.begin(); item != loaded.end();) {
      Loaded& kept = item->second;
      if (kept.data.use_count() > 1) kept.lastUse = now;
      bool isIdle = kept.data.use_count() == 1 && now - kept.lastUse >= idle;
      if (isIdle && std::ranges::find(textures, kept.data->texture) == textures.end())
        textures.push_back(kept.data->texture);
      item = isIdle ? loaded.erase(item) : std::next(item);
    }

    constexpr int cacheAndHere = 2;  // with more users, other figures or pictures still show it
    for (auto& texture : textures)
      if (texture && texture.use_count() <= cacheAndHere) TextureCache::remove(texture->key());
  }

  State() { Scheduler::add(handler(this, &State::dropIdle), kBetweenLooks); }
};
UntilRestart<State> state;

// In a pattern "?" is any character, and "*" any text.
bool matches(std::string_view pattern, std::string_view name) {
  if (pattern.empty()) return name.empty();
  if (pattern[0] == '*') return matches(pattern.substr(1), name) || (!name.empty() && matches(pattern, name.substr(1)));
  return !name.empty() && (pattern[0] == '?' || pattern[0] == name[0]) && matches(pattern.substr(1), name.substr(1));
}

float number(const Json& json) {
  float value = json;
  if (!(std::fabs(value) < 1e5f)) throw Wrong{"a number without sense"};
  return value;
}

Vec2 point(const Json& json) { return {number(json.at(0)), number(json.at(1))}; }

class Reader {
 public:
  Reader(SkeletonData& into, const Frame& picture) : data_(into), picture_(picture) { data_.texture = picture.texture; }

  // "name x y width height", in the picture's units from its upper left corner.
  void readAtlas(const std::string& text) {
    const Frame& frame = picture_;
    const Texture& texture = *frame.texture;
    float pixelsPerUnit = frame.pixels.width / (frame.size.width + 2 * frame.margin);
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
      std::istringstream words(line);
      std::string name;
      float x, y, w, h;
      if (!(words >> name) || name[0] == '#') continue;
      if (!(words >> x >> y >> w >> h) || x < 0 || y < 0 || w <= 0 || h <= 0 || x + w > frame.size.width ||
          y + h > frame.size.height)
        throw Wrong{"no place in the picture: " + line};

      float left = frame.pixels.x + (frame.margin + x) * pixelsPerUnit;
      float top = frame.pixels.y + (frame.margin + y) * pixelsPerUnit;
      cells_[name] = int(data_.cells.size());
      data_.cells.push_back({-w / 2, -h / 2, w, h, texture.u(left), texture.v(top), texture.u(left + w * pixelsPerUnit),
                             texture.v(top + h * pixelsPerUnit)});
    }
  }

  void readSkeleton(const Json& json) {
    if (json.contains("size")) {
      Vec2 size = point(json["size"]);
      data_.size = {size.x, size.y};
    }
    for (auto& b : json.at("bones")) readBone(b);
    for (auto& p : json.at("parts")) readPart(p);
    if (data_.bones.size() > kMostBones || data_.parts.size() > kMostParts) throw Wrong{"too large"};
    for (auto& [name, animation] : json.at("animations").items()) readAnimation(data_.animations[name], animation);
  }

 private:
  static int named(const std::map<std::string, int>& all, const std::string& name) {
    auto found = all.find(name);
    if (found == all.end()) throw Wrong{"unknown: " + name};
    return found->second;
  }

  static SkeletonData::Bone place(const Json& json) {
    SkeletonData::Bone thing;
    if (json.contains("at")) thing.at = point(json["at"]);
    if (json.contains("scale")) thing.scale = point(json["scale"]);
    if (json.contains("rotation")) thing.rotation = number(json["rotation"]);
    return thing;
  }

  void readBone(const Json& json) {
    SkeletonData::Bone bone = place(json);
    if (json.contains("on")) bone.parent = named(bones_, json["on"]);  // looked up first: no bone stands on itself
    bones_[json.at("name")] = int(data_.bones.size());
    data_.bones.push_back(bone);
  }

  void readPart(const Json& json) {
    SkeletonData::Part part;
    SkeletonData::Bone own = place(json);
    part.place = placed(own.at, own.rotation, own.scale);
    std::string picture = json.at("picture");
    part.cell = named(cells_, picture);
    part.bone = named(bones_, json.at("on"));
    if (json.contains("opacity")) part.opacity = number(json["opacity"]);
    if (json.contains("color")) part.color = color(json["color"]);
    part.additive = json.value("add", false);
    parts_[json.value("name", picture)] = int(data_.parts.size());
    data_.parts.push_back(part);
  }

  static Color color(const std::string& text) {
    if (auto c = colorFromText(text)) return *c;
    throw Wrong{"not a colour: " + text};
  }

  void readAnimation(SkeletonData::Animation& animation, const Json& json) {
    animation.seconds = std::clamp(json.value("seconds", 1.f), kShortestAnimation, kLongestAnimation);
    for (auto& [name, value] : json.items()) {
      if (name == "seconds") continue;
      if (name == "events") {
        for (auto& event : value) animation.events.push_back({number(event.at(0)), event.at(1)});
        continue;
      }
      for (auto& [change, keys] : value.items()) animation.tracks.push_back(track(name, change, keys));
    }

    for (auto& event : animation.events)  // an event at the very end belongs to the pass that ends
      event.time = std::clamp(event.time, 0.f, animation.seconds - 0.001f);
    std::stable_sort(animation.events.begin(), animation.events.end(),
                     [](auto& a, auto& b) { return a.time < b.time; });
  }

  SkeletonData::Track track(const std::string& target, const std::string& change, const Json& keys) {
    using Change = SkeletonData::Change;
    static const std::map<std::string_view, Change> changes = {
        {"at", Change::At},       {"rotation", Change::Rotation}, {"scale", Change::Scale},
        {"color", Change::Color}, {"opacity", Change::Opacity},   {"picture", Change::Picture}};
    auto known = changes.find(change);
    if (known == changes.end()) throw Wrong{"does not change: " + change};
    SkeletonData::Track track{known->second, 0, {}};
    track.target = named(track.change < Change::Color ? bones_ : parts_, target);
    for (auto& key : keys) track.keys.push_back(this->key(track.change, key));
    if (track.keys.empty()) throw Wrong{"no keys: " + target};
    return track;
  }

  SkeletonData::Key key(SkeletonData::Change change, const Json& json) {
    using Change = SkeletonData::Change;
    using Way = SkeletonData::Way;
    static const std::map<std::string_view, Way> ways = {
        {"linear", Way::Linear}, {"in", Way::In}, {"out", Way::Out}, {"hold", Way::Hold}};
    SkeletonData::Key key{number(json.at(0)), {}, Way::Soft};

    size_t used = 2;
    if (change == Change::Color) {
      Color c = color(json.at(1));
      key.value = {float(c.r), float(c.g), float(c.b)};
    } else if (change == Change::Picture) {
      key.value[0] = float(named(cells_, json.at(1)));
      key.way = Way::Hold;
    } else {
      key.value[0] = number(json.at(1));
      if (change == Change::At || change == Change::Scale) {
        key.value[1] = number(json.at(2));
        used = 3;
      }
    }

    if (json.size() > used) {
      std::string way = json.at(used);
      if (!ways.contains(way)) throw Wrong{"unknown: " + way};
      key.way = ways.at(way);
    }
    return key;
  }

  SkeletonData& data_;
  const Frame& picture_;
  std::map<std::string, int> cells_, bones_, parts_;
};

// Nothing when the files are missing; a log line and nothing when they are damaged.
std::shared_ptr<SkeletonData> read(const std::string& folder, const std::string& picture) {
  std::string path = folder + "/skeleton.json";
  if (Files::find(path).empty()) return nullptr;

  auto data = std::make_shared<SkeletonData>();
  try {
    Frame frame = Pictures::find(picture);
    if (!frame) throw Wrong{"no picture " + picture};
    std::string text = Files::read(path);
    if (text.size() > kLongestText) throw Wrong{"too long"};
    Reader reader(*data, frame);
    reader.readAtlas(Files::read(folder + "/skeleton.atlas"));
    reader.readSkeleton(Json::parse(text));
    return data;
  } catch (const Wrong& wrong) {
    logger::error("骨骼文件有误：{} ({})", path, wrong.what);
  } catch (const Json::exception& wrong) {
    logger::error("骨骼文件有误：{} ({})", path, wrong.what());
  }
  return nullptr;
}

// Models of one kind are numbered within a hundred. If one beyond the fifth has no files, it looks like the fifth.
std::shared_ptr<SkeletonData> readKin(const std::string& folder) {
  constexpr int ofAKind = 100, usual = 5;
  int type = 0;
  if (std::sscanf(folder.c_str(), "model/%d", &type) != 1 || type % ofAKind <= usual) return nullptr;
  std::string kin = "model/" + std::to_string(type / ofAKind * ofAKind + usual);
  auto data = read(kin, kin + "/skeleton.png");
  if (data) logger::error("模型容错 modelType={}", type);
  return data;
}

void enlarge(SkeletonData& data, float by) {
  auto isRoot = [&data](int bone) { return data.bones[size_t(bone)].parent < 0; };
  data.size = {data.size.width * by, data.size.height * by};
  for (auto& bone : data.bones) {
    if (bone.parent < 0) {
      bone.at = bone.at * by;
      bone.scale = bone.scale * by;
    }
  }

  for (auto& [name, animation] : data.animations) {
    for (auto& track : animation.tracks) {
      if (track.change == SkeletonData::Change::At && isRoot(track.target)) {
        for (auto& key : track.keys) {
          key.value[0] *= by;
          key.value[1] *= by;
        }
      }
    }
  }
}

std::shared_ptr<SkeletonData> standIn(const std::string& folder, std::string_view camp) {
  for (const StandIn& entry : state->standIns) {
    if (!matches(entry.pattern, folder)) continue;

    std::string picture = entry.picture;
    std::string name = folder.substr(folder.rfind('/') + 1);
    if (!camp.empty()) name += '_' + std::string(camp);
    if (size_t star = picture.find('*'); star != picture.npos) picture.replace(star, 1, name);
    auto data = read(entry.skeleton, picture);
    if (!data) break;

    if (entry.scale != 1) enlarge(*data, entry.scale);
    for (auto& bone : data->bones) {
      if (bone.parent >= 0) continue;
      bone.at.x += entry.shift;
      if (entry.isMirrored) bone.scale.x = -bone.scale.x;
    }
    for (auto& [known, there] : entry.names)
      if (auto* animation = data->animation(there)) data->animations[known] = *animation;
    return data;
  }
  reportFault("no stand-in for the skeleton " + folder);
  return std::make_shared<SkeletonData>();
}

}  // namespace

std::shared_ptr<const SkeletonData> SkeletonData::load(const std::string& folder, std::string_view camp) {
  std::string key = folder + ' ' + std::string(camp);
  if (auto known = state->loaded.find(key); known != state->loaded.end()) return known->second.data;

  auto data = read(folder, folder + "/skeleton.png");
  if (!data) data = readKin(folder);
  if (!data) data = standIn(folder, camp);
  state->loaded[key] = {data, Clock::secondsAwake()};
  return data;
}

void SkeletonData::dropUnused() {
  if (state.exists()) state->drop(0);
}

void SkeletonData::forgetAll() {
  if (state.exists()) state->loaded.clear();
}

const SkeletonData::Animation* SkeletonData::animation(std::string_view name) const {
  auto found = animations.find(name);
  return found == animations.end() ? nullptr : &found->second;
}

std::array<float, 3> SkeletonData::Track::at(float time) const {
  size_t next = 0;
  while (next < keys.size() && keys[next].time <= time) ++next;
  if (next == 0) return keys[0].value;
  if (next == keys.size()) return keys.back().value;
  const Key& before = keys[next - 1];
  const Key& after = keys[next];

  float part = (time - before.time) / (after.time - before.time);
  switch (after.way) {
    case Way::Soft:
      part = part * part * (3 - 2 * part);
      break;
    case Way::Linear:
      break;
    case Way::In:
      part *= part;
      break;
    case Way::Out:
      part = 1 - (1 - part) * (1 - part);
      break;
    case Way::Hold:
      part = 0;
  }

  std::array<float, 3> value;
  for (size_t i = 0; i < 3; ++i) value[i] = before.value[i] + (after.value[i] - before.value[i]) * part;
  return value;
}
