// A figure made of parts that move together: soldiers, heroes, bosses, blows. It stands on its position, facing left.
// skeleton_data.h shows its files.
#pragma once
#include "platform/scene/skeleton_data.h"

struct SkeletonEvent {
  std::string_view animation;
  // "start", "complete" after every pass, "end" when another animation has replaced it, or one of its own, such as "hit"
  std::string_view name;
};

class Skeleton : public Node {
 public:
  Skeleton() = default;
  explicit Skeleton(std::shared_ptr<const SkeletonData> data) { setData(std::move(data)); }
  explicit Skeleton(const std::string& folder) : Skeleton(SkeletonData::load(folder)) {}
  void setData(std::shared_ptr<const SkeletonData> data);
  const std::shared_ptr<const SkeletonData>& data() const { return data_; }

  // An animation that the figure lacks lasts a second in which it stands still, so that nobody waits in vain.
  void play(std::string_view animation, bool loop = false);
  const std::string& animation() const { return animationName_; }
  // Calls at each event, before the frame is drawn. A later handler replaces this one; an empty one ends the calls.
  void onEvent(const Handler<void(const SkeletonEvent&)>& call) { onEvent_ = call; }

 protected:
  Skeleton(const Skeleton& other);
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void onEnter() override { startUpdates(); }
  void update(float seconds) override;
  void writeQuads(Vertex* out, const Transform& world, uint32_t color) override;

 private:
  // Makes the call for the event. Returns whether the same animation still plays: the call may have started another one.
  bool playsOnAfter(std::string_view event);

  std::shared_ptr<const SkeletonData> data_;
  const SkeletonData::Animation* animation_ = nullptr;
  std::string animationName_;
  std::string replacedAnimation_;  // the one before it, while the call for its end is still to come
  Handler<void(const SkeletonEvent&)> onEvent_;
  float time_ = 0;                // s since this pass of the animation began
  uint32_t animationsBegun_ = 0;  // so far
  bool loops_ = false, hasStarted_ = false, isOver_ = false;
};
