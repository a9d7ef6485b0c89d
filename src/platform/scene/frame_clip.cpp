#include "platform/scene/frame_clip.h"

#include <utility>

#include <fmt/format.h>

#include "platform/core/files.h"
#include "platform/scene/pictures.h"

namespace {

constexpr int kMostFrames = 90, kPaintedFrames = 20;

struct Frames : Action {
  std::vector<Frame> frames;
  static constexpr size_t none = ~size_t{0};
  size_t shown = none;
  Frames(std::vector<Frame> all, float each) : Action(double(all.size()) * double(each)), frames(std::move(all)) {}
  void begin(Node& node) override {
    shown = none;
    at(node, 0);
  }
  void at(Node& node, double t) override {
    if (frames.empty()) return;
    size_t now = std::min(size_t(part(t) * float(frames.size())), frames.size() - 1);
    if (now == shown) return;
    shown = now;
    if (auto* sprite = dynamic_cast<Sprite*>(&node)) sprite->setFrame(frames[now]);
  }
};

}  // namespace

std::vector<Frame> clipFrames(std::string_view name) {
  std::string sheet = fmt::format("effect/frame/{}.plist", name);
  const bool hasFile = !Files::find(sheet).empty() && SpriteFrames::addFile(sheet);
  std::vector<Frame> frames;
  for (int i = 0; i < (hasFile ? kMostFrames : kPaintedFrames); ++i) {
    Frame frame = hasFile ? SpriteFrames::find(fmt::format("{}/{:04}", name, i))
                          : Pictures::find(fmt::format("images/clip/{}_{:04}.png", name, i));
    if (frame) frames.push_back(std::move(frame));
  }
  return frames;
}

std::string clipTextureKey(std::string_view name) {
  std::string sheet = fmt::format("effect/frame/{}", name);
  return Files::find(sheet + ".plist").empty() ? Pictures::textureKey(fmt::format("images/clip/{}_0000.png", name))
                                               : sheet + ".pvr.ccz";
}

ActionPtr act::frames(std::vector<Frame> frames, float secondsEach) {
  return std::make_unique<Frames>(std::move(frames), std::max(0.001f, secondsEach));
}
