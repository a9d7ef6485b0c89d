#include "platform/scene/skeleton.h"

#include <utility>

#include "platform/core/log.h"
#include "platform/scene/corners.h"

namespace {

const SkeletonData::Animation stillness;

}  // namespace

Skeleton::Skeleton(const Skeleton& o) : Node(o), data_(o.data_) { play(o.name_, o.loops_); }

std::shared_ptr<Node> Skeleton::copy() const { return std::shared_ptr<Node>(new Skeleton(*this)); }

void Skeleton::setData(std::shared_ptr<const SkeletonData> data) {
  data_ = std::move(data);
  playing_ = nullptr;
  name_.clear();
  setSize(data_->size);
  setTexture(data_->texture);
  willWriteQuads(data_->parts.size());
}

void Skeleton::play(std::string_view animation, bool loop) {
  if (!data_ || animation.empty()) return;
  if (playing_) ended_ = name_;
  playing_ = data_->animation(animation);
  if (!playing_) {
    logger::error("骨骼没有动作：{}", animation);
    playing_ = &stillness;
  }

  name_ = animation;
  loops_ = loop;
  time_ = 0;
  hasStarted_ = isOver_ = false;
  setUpdatesOnBeat(loop);  // 20 steps a second are enough for what never ends
  ++plays_;
  markChanged();
}

// Returns whether the same animation still plays: the call may have started another one.
bool Skeleton::tellAndGoOn(std::string_view event) {
  uint32_t before = plays_;
  std::string name = name_;
  events_({name, event});
  return plays_ == before;
}

void Skeleton::update(float seconds) {
  if (!ended_.empty()) {
    std::string name = std::exchange(ended_, {});
    events_({name, "end"});
  }

  if (!playing_ || isOver_) return;
  const bool isFirst = !std::exchange(hasStarted_, true);
  if (isFirst && !tellAndGoOn("start")) return;
  markChanged();

  float from = time_;
  time_ += seconds;
  while (true) {
    const SkeletonData::Animation& now = *playing_;
    for (auto& event : now.events)
      if (event.time >= from && event.time < time_ && !tellAndGoOn(event.name)) return;
    if (time_ < now.seconds) return;
    if (!loops_) {
      time_ = now.seconds;
      isOver_ = true;
    }
    if (!tellAndGoOn("complete") || isOver_) return;
    time_ -= now.seconds;
    from = 0;
  }
}

void Skeleton::writeQuads(Vertex* v, const Transform& world, uint32_t nodeColor) {
  using Change = SkeletonData::Change;
  const auto& bones = data_->bones;
  const auto& parts = data_->parts;
  // The pose. All figures use the same memory, so that a frame allocates nothing.
  static std::vector<SkeletonData::Bone> pose;
  static std::vector<SkeletonData::Part> look;
  static std::vector<Transform> places;
  pose = bones;
  look = parts;
  places.resize(bones.size());

  if (playing_) {
    for (auto& track : playing_->tracks) {
      std::array<float, 3> value = track.at(time_);
      size_t target = size_t(track.target);
      switch (track.change) {
        case Change::At:
          pose[target].at = pose[target].at + Vec2{value[0], value[1]};
          break;
        case Change::Rotation:
          pose[target].rotation += value[0];
          break;
        case Change::Scale:
          pose[target].scale = {pose[target].scale.x * value[0], pose[target].scale.y * value[1]};
          break;
        case Change::Color:
          look[target].color = {uint8_t(value[0]), uint8_t(value[1]), uint8_t(value[2])};
          break;
        case Change::Opacity:
          look[target].opacity = value[0];
          break;
        case Change::Picture:
          look[target].cell = int(value[0]);
          break;
      }
    }
  }

  for (size_t i = 0; i < pose.size(); ++i) {
    auto& b = pose[i];
    places[i] = (b.parent < 0 ? world : places[size_t(b.parent)]) * placed(b.at, b.rotation, b.scale);
  }

  for (auto& part : look) {
    uint32_t color = partColor(nodeColor, part.color, std::clamp(part.opacity, 0.f, 1.f));
    if (part.additive) color &= 0xffffff;  // colour without opacity is added to what lies behind
    writeCorners(v, data_->cells[size_t(part.cell)], places[size_t(part.bone)] * part.place, color);
    v += 4;
  }
}
