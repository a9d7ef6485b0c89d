#include "platform/scene/frame_clip.h"

#include <utility>

#include <fmt/format.h>

#include "platform/core/files.h"
#include "platform/scene/pictures.h"

namespace {

constexpr int kMostFrames = 90;     // that a file can have
constexpr int kPaintedFrames = 20;  // that the style sheet paints for a clip without a file

struct Frames : Action {
  std::vector<Frame> frames;
  static constexpr size_t none = ~size_t{0};
  size_t shown = none;  // index of the frame that the sprite shows
  Frames(std::vector<Frame> all, float each) : Action(double(all.size()) * double(each)), frames(std::move(all)) {}
  void begin(Node& node) override {
    shown = none;
    showAt(node, 0);
  }
  void showAt(Node& node, double t) override {
    if (frames.empty()) return;
    const auto framesPassed = size_t(progressAt(t) * float(frames.size()));
    const size_t current = std::min(framesPassed, frames.size() - 1);
    if (current == shown) return;
    shown = current;
    if (auto* sprite = dynamic_cast<Sprite*>(&node)) sprite->setFrame(frames[current]);
  }
};

}  // namespace

std::vector<Frame> clipFrames(std::string_view name) {
  std::string sheet = fmt::format("effect/frame/{}.plist", name);
  bool hasFile = false;
  if (!Files::find(sheet).empty()) hasFile = SpriteFrames::addFile(sheet);
  std::vector<Frame> frames;
  for (int i = 0; i < (hasFile ? kMostFrames : kPaintedFrames); ++i) {
    Frame frame = hasFile ? SpriteFrames::find(fmt::format("{}/{:04}", name, i))
                          : Pictures::find(fmt::format("images/clip/{}_{:04}.png", name, i));
    if (frame) frames.push_back(std::move(frame));
  }
  return frames;
}

std::string clipTextureKey(std::string_view name) {
  const std::string sheet = fmt::format("effect/frame/{}", name);
  const bool hasFile = !Files::find(sheet + ".plist").empty();
  return hasFile ? sheet + ".pvr.ccz" : Pictures::textureKey(fmt::format("images/clip/{}_0000.png", name));
}

ActionPtr act::frames(std::vector<Frame> frames, float secondsEach) {
  return std::make_unique<Frames>(std::move(frames), std::max(0.001f, secondsEach));
}
