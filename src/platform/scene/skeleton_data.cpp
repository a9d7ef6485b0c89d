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

struct BadData {
  std::string why;
};

// What stands in for folders without files, from model/standIns.txt. The first pattern that fits a folder counts.
struct StandIn {
  std::string pattern, skeleton, picture;
  // Animations that have another name in it: first the name that code uses, then the one in the stand-in.
  std::vector<std::pair<std::string, std::string>> renamed;
  bool isMirrored = false;  // the figure looks to the right
  float shift = 0;          // to where the missing figure would be drawn
  float scale = 1;
};

std::vector<StandIn> readStandIns() {
  std::vector<StandIn> standIns;
  std::istringstream text(Files::read("model/standIns.txt"));
  for (std::string line; std::getline(text, line);) {
    std::istringstream words(line.substr(0, line.find('#')));
    StandIn standIn;
    if (!(words >> standIn.pattern >> standIn.skeleton >> standIn.picture)) continue;

    for (std::string word; words >> word;) {
      const size_t equals = word.find('=');
      if (word.starts_with("x=")) {
        standIn.shift = float(std::atof(word.c_str() + 2));
      } else if (word.starts_with("scale=")) {
        standIn.scale = float(std::atof(word.c_str() + 6));
      } else if (equals != word.npos) {
        standIn.renamed.emplace_back(word.substr(0, equals), word.substr(equals + 1));
      } else {
        standIn.isMirrored = word == "mirrored";
      }
    }
    standIns.push_back(std::move(standIn));
  }
  return standIns;
}

constexpr double kLongestIdle = 300;  // s; data that no figure has used for this long are dropped
constexpr double kDropInterval = 60;  // s from one look for such data to the next
struct Loaded {
  std::shared_ptr<const SkeletonData> data;
  double lastUse;  // Clock::secondsAwake(), as seen by dropIdle()
};
struct State : Owner {
  std::map<std::string, Loaded> loaded;  // by folder and camp
  std::vector<StandIn> standIns = readStandIns();

  void dropIdle() { dropIdleFor(kLongestIdle); }
  void dropIdleFor(double seconds) {
    const double now = Clock::secondsAwake();
    std::vector<std::shared_ptr<Texture>> textures;  // of what is dropped
    for (auto item = loaded.begin(); item != loaded.end();) {
      auto& [data, lastUse] = item->second;
      const bool isUsed = data.use_count() > 1;  // not only by `loaded`
      if (isUsed) lastUse = now;
      const bool isIdle = !isUsed && now - lastUse >= seconds;
      if (isIdle && std::ranges::find(textures, data->texture) == textures.end()) textures.push_back(data->texture);
      item = isIdle ? loaded.erase(item) : std::next(item);
    }

    constexpr int cacheAndThis = 2;  // with more users, other figures or pictures still show the texture
    for (auto& texture : textures)
      if (texture && texture.use_count() <= cacheAndThis) TextureCache::remove(texture->key());
  }

  State() { Scheduler::add(handler(this, &State::dropIdle), kDropInterval); }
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
  if (!(std::fabs(value) < 1e5f)) throw BadData{"a number without sense"};
  return value;
}

Vec2 point(const Json& json) { return {number(json.at(0)), number(json.at(1))}; }

class Reader {
 public:
  Reader(SkeletonData& data, const Frame& picture) : data_(data), picture_(picture) { data_.texture = picture.texture; }

  // "name x y width height", in the picture's units from its upper left corner.
  void readAtlas(const std::string& text) {
    const Size whole = picture_.size;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
      std::istringstream words(line);
      std::string name;
      float x, y, w, h;
      if (!(words >> name) || name[0] == '#') continue;
      const bool isRead = bool(words >> x >> y >> w >> h);
      const bool isInPicture = isRead && x >= 0 && y >= 0 && x + w <= whole.width && y + h <= whole.height;
      if (!isInPicture || w <= 0 || h <= 0) throw BadData{"no place in the picture: " + line};

      cells_[name] = int(data_.cells.size());
      data_.cells.push_back(quadOf(*picture_.texture, picture_.pixelsOf({x, y, w, h}), {-w / 2, -h / 2, w, h}));
    }
  }

  void readSkeleton(const Json& json) {
    if (json.contains("size")) {
      Vec2 size = point(json["size"]);
      data_.size = {size.x, size.y};
    }
    for (auto& bone : json.at("bones")) readBone(bone);
    for (auto& part : json.at("parts")) readPart(part);
    if (data_.bones.size() > kMostBones || data_.parts.size() > kMostParts) throw BadData{"too large"};
    for (auto& [name, animation] : json.at("animations").items()) readAnimation(data_.animations[name], animation);
  }

 private:
  static int indexOf(const std::string& name, const std::map<std::string, int>& indices) {
    auto found = indices.find(name);
    if (found == indices.end()) throw BadData{"unknown: " + name};
    return found->second;
  }

  // Where a bone or a part stands, as a bone without a parent.
  static SkeletonData::Bone readPlace(const Json& json) {
    SkeletonData::Bone place;
    if (json.contains("at")) place.at = point(json["at"]);
    if (json.contains("scale")) place.scale = point(json["scale"]);
    if (json.contains("rotation")) place.rotation = number(json["rotation"]);
    return place;
  }

  void readBone(const Json& json) {
    SkeletonData::Bone bone = readPlace(json);
    if (json.contains("on")) bone.parent = indexOf(json["on"], bones_);  // looked up first: no bone stands on itself
    bones_[json.at("name")] = int(data_.bones.size());
    data_.bones.push_back(bone);
  }

  void readPart(const Json& json) {
    SkeletonData::Part part;
    const SkeletonData::Bone place = readPlace(json);
    part.place = placement(place.at, place.rotation, place.scale);
    std::string picture = json.at("picture");
    part.cell = indexOf(picture, cells_);
    part.bone = indexOf(json.at("on"), bones_);
    if (json.contains("opacity")) part.opacity = number(json["opacity"]);
    if (json.contains("color")) part.color = color(json["color"]);
    part.isAdditive = json.value("add", false);
    parts_[json.value("name", picture)] = int(data_.parts.size());
    data_.parts.push_back(part);
  }

  static Color color(const std::string& text) {
    if (auto c = colorFromText(text)) return *c;
    throw BadData{"not a colour: " + text};
  }

  void readAnimation(SkeletonData::Animation& animation, const Json& json) {
    animation.seconds = std::clamp(json.value("seconds", 1.f), kShortestAnimation, kLongestAnimation);
    for (auto& [name, value] : json.items()) {
      if (name == "seconds") continue;
      if (name == "events") {
        for (auto& event : value) animation.events.push_back({number(event.at(0)), event.at(1)});
        continue;
      }
      for (auto& [change, keys] : value.items()) animation.tracks.push_back(readTrack(name, change, keys));
    }

    for (auto& event : animation.events)  // an event at the very end belongs to the pass that ends
      event.time = std::clamp(event.time, 0.f, animation.seconds - 0.001f);
    std::stable_sort(animation.events.begin(), animation.events.end(),
                     [](auto& a, auto& b) { return a.time < b.time; });
  }

  SkeletonData::Track readTrack(const std::string& target, const std::string& change, const Json& keys) {
    using Change = SkeletonData::Change;
    static const std::map<std::string_view, Change> changes = {
        {"at", Change::At},       {"rotation", Change::Rotation}, {"scale", Change::Scale},
        {"color", Change::Color}, {"opacity", Change::Opacity},   {"picture", Change::Picture}};
    auto known = changes.find(change);
    if (known == changes.end()) throw BadData{"does not change: " + change};
    SkeletonData::Track track{known->second, 0, {}};
    const bool isOfBone = track.change < Change::Color;
    track.target = indexOf(target, isOfBone ? bones_ : parts_);
    for (auto& key : keys) track.keys.push_back(readKey(track.change, key));
    if (track.keys.empty()) throw BadData{"no keys: " + target};
    return track;
  }

  // [time, value ..., ease]
  SkeletonData::Key readKey(SkeletonData::Change change, const Json& json) {
    using Change = SkeletonData::Change;
    using Ease = SkeletonData::Ease;
    static const std::map<std::string_view, Ease> eases = {
        {"linear", Ease::Linear}, {"in", Ease::In}, {"out", Ease::Out}, {"hold", Ease::Hold}};
    SkeletonData::Key key{number(json.at(0)), {}, Ease::Soft};

    size_t valuesRead = 2;
    if (change == Change::Color) {
      Color c = color(json.at(1));
      key.value = {float(c.r), float(c.g), float(c.b)};
    } else if (change == Change::Picture) {
      key.value[0] = float(indexOf(json.at(1), cells_));
      key.ease = Ease::Hold;
    } else {
      key.value[0] = number(json.at(1));
      if (change == Change::At || change == Change::Scale) {
        key.value[1] = number(json.at(2));
        valuesRead = 3;
      }
    }

    if (json.size() > valuesRead) {
      std::string ease = json.at(valuesRead);
      if (!eases.contains(ease)) throw BadData{"unknown: " + ease};
      key.ease = eases.at(ease);
    }
    return key;
  }

  SkeletonData& data_;
  const Frame& picture_;
  std::map<std::string, int> cells_, bones_, parts_;  // indices in data_, by name
};

// Null when the files are missing or damaged. Damaged ones give a log line.
std::shared_ptr<SkeletonData> read(const std::string& folder, const std::string& picture) {
  std::string path = folder + "/skeleton.json";
  if (Files::find(path).empty()) return nullptr;

  auto data = std::make_shared<SkeletonData>();
  try {
    Frame frame = Pictures::find(picture);
    if (!frame) throw BadData{"no picture " + picture};
    std::string text = Files::read(path);
    if (text.size() > kLongestText) throw BadData{"too long"};
    Reader reader(*data, frame);
    reader.readAtlas(Files::read(folder + "/skeleton.atlas"));
    reader.readSkeleton(Json::parse(text));
    return data;
  } catch (const BadData& bad) {
    logger::error("骨骼文件有误：{} ({})", path, bad.why);
  } catch (const Json::exception& error) {
    logger::error("骨骼文件有误：{} ({})", path, error.what());
  }
  return nullptr;
}

// Models of one kind are numbered within a hundred. If one beyond the fifth has no files, it looks like the fifth.
std::shared_ptr<SkeletonData> readSameKind(const std::string& folder) {
  constexpr int numbersOfKind = 100, usualModel = 5;
  int type = 0;
  const bool hasNumber = std::sscanf(folder.c_str(), "model/%d", &type) == 1;
  if (!hasNumber || type % numbersOfKind <= usualModel) return nullptr;
  const int usualType = type / numbersOfKind * numbersOfKind + usualModel;
  const std::string usualFolder = "model/" + std::to_string(usualType);
  auto data = read(usualFolder, usualFolder + "/skeleton.png");
  if (data) logger::error("模型容错 modelType={}", type);
  return data;
}

// What stands on other bones grows with them.
void scaleFigure(SkeletonData& data, float scale) {
  data.size = {data.size.width * scale, data.size.height * scale};
  for (auto& bone : data.bones) {
    if (bone.parent >= 0) continue;
    bone.at = bone.at * scale;
    bone.scale = bone.scale * scale;
  }

  for (auto& [name, animation] : data.animations) {
    for (auto& track : animation.tracks) {
      const bool movesRoot = track.change == SkeletonData::Change::At && data.bones[size_t(track.target)].parent < 0;
      if (!movesRoot) continue;
      for (auto& key : track.keys) {
        key.value[0] *= scale;
        key.value[1] *= scale;
      }
    }
  }
}

std::shared_ptr<SkeletonData> readStandInFor(const std::string& folder, std::string_view camp) {
  for (const StandIn& standIn : state->standIns) {
    if (!matches(standIn.pattern, folder)) continue;

    std::string picture = standIn.picture;
    std::string name = folder.substr(folder.rfind('/') + 1);
    if (!camp.empty()) name += '_' + std::string(camp);
    if (size_t star = picture.find('*'); star != picture.npos) picture.replace(star, 1, name);
    auto data = read(standIn.skeleton, picture);
    if (!data) break;

    if (standIn.scale != 1) scaleFigure(*data, standIn.scale);
    for (auto& bone : data->bones) {
      if (bone.parent >= 0) continue;
      bone.at.x += standIn.shift;
      if (standIn.isMirrored) bone.scale.x = -bone.scale.x;
    }
    for (auto& [usedName, nameInStandIn] : standIn.renamed)
      if (auto* animation = data->animation(nameInStandIn)) data->animations[usedName] = *animation;
    return data;
  }
  reportFault("no stand-in for the skeleton " + folder);
  return std::make_shared<SkeletonData>();
}

}  // namespace

std::shared_ptr<const SkeletonData> SkeletonData::load(const std::string& folder, std::string_view camp) {
  const std::string key = folder + ' ' + std::string(camp);
  if (auto loaded = state->loaded.find(key); loaded != state->loaded.end()) return loaded->second.data;

  auto data = read(folder, folder + "/skeleton.png");
  if (!data) data = readSameKind(folder);
  if (!data) data = readStandInFor(folder, camp);
  state->loaded[key] = {data, Clock::secondsAwake()};
  return data;
}

void SkeletonData::dropUnused() {
  if (state.exists()) state->dropIdleFor(0);
}

void SkeletonData::forgetAll() {
  if (state.exists()) state->loaded.clear();
}

const SkeletonData::Animation* SkeletonData::animation(std::string_view name) const {
  auto found = animations.find(name);
  return found == animations.end() ? nullptr : &found->second;
}

std::array<float, 3> SkeletonData::Track::valueAt(float time) const {
  size_t next = 0;
  while (next < keys.size() && keys[next].time <= time) ++next;
  if (next == 0) return keys[0].value;
  if (next == keys.size()) return keys.back().value;
  const Key& before = keys[next - 1];
  const Key& after = keys[next];

  float progress = (time - before.time) / (after.time - before.time);
  switch (after.ease) {
    case Ease::Soft:
      progress = progress * progress * (3 - 2 * progress);
      break;
    case Ease::Linear:
      break;
    case Ease::In:
      progress *= progress;
      break;
    case Ease::Out:
      progress = 1 - (1 - progress) * (1 - progress);
      break;
    case Ease::Hold:
      progress = 0;
  }

  std::array<float, 3> value;
  for (size_t i = 0; i < 3; ++i) value[i] = before.value[i] + (after.value[i] - before.value[i]) * progress;
  return value;
}
