#include "platform/scene/skeleton.h"

#include <utility>

#include "platform/core/log.h"
#include "platform/scene/corners.h"

namespace {

const SkeletonData::Animation kStandingStill;

}  // namespace

Skeleton::Skeleton(const Skeleton& o) : Node(o), data_(o.data_) { play(o.animationName_, o.loops_); }

std::shared_ptr<Node> Skeleton::copyWithoutChildren() const { return std::shared_ptr<Node>(new Skeleton(*this)); }

void Skeleton::setData(std::shared_ptr<const SkeletonData> data) {
  data_ = std::move(data);
  animation_ = nullptr;
  animationName_.clear();
  setSize(data_->size);
  setTexture(data_->texture);
  willWriteQuads(data_->parts.size());
}

void Skeleton::play(std::string_view animation, bool loop) {
  if (!data_ || animation.empty()) return;
  if (animation_) replacedAnimation_ = animationName_;
  animation_ = data_->animation(animation);
  if (!animation_) {
    logger::error("骨骼没有动作：{}", animation);
    animation_ = &kStandingStill;
  }

  animationName_ = animation;
  loops_ = loop;
  time_ = 0;
  hasStarted_ = isOver_ = false;
  setUpdatesOnBeat(loop);  // 20 steps a second are enough for an animation that never ends
  ++animationsBegun_;
  markChanged();
}

bool Skeleton::playsOnAfter(std::string_view event) {
  const uint32_t begunBefore = animationsBegun_;
  const std::string name = animationName_;  // a copy, since the call may start another animation
  onEvent_({name, event});
  return animationsBegun_ == begunBefore;
}

void Skeleton::update(float seconds) {
  if (!replacedAnimation_.empty()) {
    const std::string name = std::exchange(replacedAnimation_, {});
    onEvent_({name, "end"});
  }

  if (!animation_ || isOver_) return;
  const bool isFirstUpdate = !hasStarted_;
  hasStarted_ = true;
  if (isFirstUpdate && !playsOnAfter("start")) return;
  markChanged();

  float from = time_;
  time_ += seconds;
  while (true) {  // once for each pass that ends in this frame, and for the one after
    const SkeletonData::Animation& animation = *animation_;
    for (auto& event : animation.events) {
      const bool isDue = event.time >= from && event.time < time_;
      if (isDue && !playsOnAfter(event.name)) return;
    }
    if (time_ < animation.seconds) return;
    if (!loops_) {
      time_ = animation.seconds;
      isOver_ = true;
    }
    if (!playsOnAfter("complete") || isOver_) return;
    time_ -= animation.seconds;
    from = 0;
  }
}

void Skeleton::writeQuads(Vertex* out, const Transform& world, uint32_t nodeColor) {
  using Change = SkeletonData::Change;
  const auto& bones = data_->bones;
  const auto& parts = data_->parts;
  // Bones and parts as they are now. All figures use the same memory, so that a frame allocates nothing.
  static std::vector<SkeletonData::Bone> posedBones;
  static std::vector<SkeletonData::Part> shownParts;
  static std::vector<Transform> boneTransforms;  // to the world
  posedBones = bones;
  shownParts = parts;
  boneTransforms.resize(bones.size());

  if (animation_) {
    for (auto& track : animation_->tracks) {
      const std::array<float, 3> value = track.valueAt(time_);
      size_t target = size_t(track.target);
      switch (track.change) {
        case Change::At:
          posedBones[target].at = posedBones[target].at + Vec2{value[0], value[1]};
          break;
        case Change::Rotation:
          posedBones[target].rotation += value[0];
          break;
        case Change::Scale:
          posedBones[target].scale = {posedBones[target].scale.x * value[0], posedBones[target].scale.y * value[1]};
          break;
        case Change::Color:
          shownParts[target].color = {uint8_t(value[0]), uint8_t(value[1]), uint8_t(value[2])};
          break;
        case Change::Opacity:
          shownParts[target].opacity = value[0];
          break;
        case Change::Picture:
          shownParts[target].cell = int(value[0]);
          break;
      }
    }
  }

  for (size_t i = 0; i < posedBones.size(); ++i) {  // a bone comes after the one on which it stands
    const SkeletonData::Bone& bone = posedBones[i];
    const Transform& outer = bone.parent < 0 ? world : boneTransforms[size_t(bone.parent)];
    boneTransforms[i] = outer * placement(bone.at, bone.rotation, bone.scale);
  }

  for (auto& part : shownParts) {
    uint32_t color = partColor(nodeColor, part.color, std::clamp(part.opacity, 0.f, 1.f));
    if (part.isAdditive) color &= 0xffffff;  // colour without opacity is added to what lies behind
    const Transform toWorld = boneTransforms[size_t(part.bone)] * part.place;
    writeCorners(out, data_->cells[size_t(part.cell)], toWorld, color);
    out += 4;
  }
}
