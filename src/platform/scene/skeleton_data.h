// What figures made of parts consist of and how they move. One folder holds two files:
//
//   skeleton.json    {"size": [50, 90],
//                     "bones": [{"name": "hip", "at": [0, 25]}, {"name": "leg", "on": "hip"}],
//                     "parts": [{"picture": "leg", "on": "leg", "at": [-2, -11]}],              back to front
//                     "animations": {"run": {"seconds": 0.5, "events": [[0.2, "hit"]],
//                                            "leg": {"rotation": [[0, -20], [0.25, 20], [0.5, -20]]}}}}
//   skeleton.atlas   "leg 150 0 28 36" a line: where a part lies in the picture (skeleton.png beside it)
//
// An animation has tracks: what changes of a bone or a part, and keys that tell when it has which value. Bones change
// "at" and "rotation", which are added to those at rest, and "scale", by which the one at rest is multiplied; parts
// change "color", "opacity" and "picture".
// From key to key a value swings softly, unless the later key ends with another word: "linear", "in", "out" or "hold".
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
    int parent = -1;  // the bone on which it stands, by index; -1: none
    Vec2 at, scale{1, 1};
    float rotation = 0;  // degrees, clockwise
  };
  struct Part {
    int bone = 0, cell = 0;  // indices of the bone that carries it and of its picture
    Transform place;         // on its bone
    float opacity = 1;
    Color color;
    bool isAdditive = false;
  };
  enum class Change : uint8_t { At, Rotation, Scale, Color, Opacity, Picture };  // three of bones, three of parts
  enum class Ease : uint8_t { Soft, Linear, In, Out, Hold };
  struct Key {
    float time;
    // As many numbers as the change needs: x and y, degrees, red, green and blue, or a cell.
    std::array<float, 3> value;
    Ease ease;  // how the value gets here from that of the key before
  };
  struct Track {
    Change change;
    int target;  // index of the bone or part
    std::vector<Key> keys;
    std::array<float, 3> valueAt(float time) const;
  };
  struct Event {  // Skeleton::onEvent() calls at it
    float time;
    std::string name;
  };
  struct Animation {
    float seconds = 1;
    std::vector<Track> tracks;
    std::vector<Event> events;  // by time
  };

  // By folder: "model/101". Shared by all its figures, and kept for five minutes after the last one. Without usable
  // files it is a stand-in with every animation that screens play (model/standIns.txt), in the colour of the camp
  // ("red").
  static std::shared_ptr<const SkeletonData> load(const std::string& folder, std::string_view camp = {});
  // Drops the data that no figure uses now, with their textures. To be called when a game state has ended.
  static void dropUnused();
  static void forgetAll();  // to be called before the graphics context goes

  const Animation* animation(std::string_view name) const;

  Size size;
  std::shared_ptr<Texture> texture;
  std::vector<Bone> bones;
  std::vector<Part> parts;
  std::vector<Quad> cells;  // the pictures of the atlas, each about its middle
  std::map<std::string, Animation, std::less<>> animations;
};
