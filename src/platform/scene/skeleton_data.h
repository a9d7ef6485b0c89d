// What figures made of parts consist of and how they move. One folder holds two files:
//
//   skeleton.json    {"size": [50, 90],
//                     "bones": [{"name": "hip", "at": [0, 25]}, {"name": "leg", "on": "hip"}],
//                     "parts": [{"picture": "leg", "on": "leg", "at": [-2, -11]}],              back to front
//                     "animations": {"run": {"seconds": 0.5, "events": [[0.2, "hit"]],
//                                            "leg": {"rotation": [[0, -20], [0.25, 20], [0.5, -20]]}}}}
//   skeleton.atlas   "leg 150 0 28 36" a line: where a part lies in the picture (skeleton.png beside it)
//
// Bones change "at", "rotation" and "scale" around what they are at rest; parts change "color", "opacity" and "picture".
// A movement swings softly from key to key, or as a last word in the key says: "linear", "in", "out", "hold".
#pragma once
#include <array>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/color.h"
#include "platform/scene/node.h"
#include "platform/scene/texture.h"

class SkeletonData {
 public:
  struct Bone {
    int parent = -1;
    Vec2 at, scale{1, 1};
    float rotation = 0;  // degrees, clockwise
  };
  struct Part {
    int bone = 0, cell = 0;
    Transform place;  // on its bone
    float opacity = 1;
    Color color;
    bool additive = false;
  };
  enum class Change : uint8_t { At, Rotation, Scale, Color, Opacity, Picture };
  enum class Way : uint8_t { Soft, Linear, In, Out, Hold };
  struct Key {
    float time;
    std::array<float, 3> value;
    Way way;
  };
  struct Track {
    Change change;
    int target;  // bone or part
    std::vector<Key> keys;
    std::array<float, 3> at(float time) const;
  };
  struct Event {
    float time;
    std::string name;
  };
  struct Animation {
    float seconds = 1;
    std::vector<Track> tracks;
    std::vector<Event> events;  // by time
  };

  // By folder: "model/101". Shared by all its figures, and kept for five minutes after the last one. Without usable files
  // it is a stand-in with every animation that screens play (model/standIns.txt), in the colour of `camp`.
  static std::shared_ptr<const SkeletonData> load(const std::string& folder, std::string_view camp = {});
  static void dropUnused();  // at once, with their textures: a game state has ended
  static void forgetAll();   // before the graphics context goes

  const Animation* animation(std::string_view name) const;

  Size size;
  std::shared_ptr<Texture> texture;
  std::vector<Bone> bones;
  std::vector<Part> parts;
  std::vector<Quad> cells;  // each about its middle
  std::map<std::string, Animation, std::less<>> animations;
};
