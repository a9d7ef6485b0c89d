// A figure made of parts that move together: soldiers, heroes, bosses, blows. It stands on its position, facing left.
// skeleton_data.h shows its files.
#pragma once
#include "platform/scene/skeleton_data.h"

struct SkeletonEvent {
  std::string_view animation;
  // "start", "complete" after every pass, "end" when another one has replaced it, or what the animation tells of: "hit"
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
  const std::string& animation() const { return name_; }
  // Hears what the animation tells, before each frame is drawn. A later handler replaces this one, an empty one ends
  // it.
  void onEvent(const Handler<void(const SkeletonEvent&)>& call) { events_ = call; }

 protected:
  Skeleton(const Skeleton& other);
  std::shared_ptr<Node> copy() const override;
  void onEnter() override { startUpdates(); }
  void update(float seconds) override;
  void writeQuads(Vertex* out, const Transform& world, uint32_t color) override;

 private:
  bool tellAndGoOn(std::string_view event);

  std::shared_ptr<const SkeletonData> data_;
  const SkeletonData::Animation* playing_ = nullptr;
  std::string name_;   // of the animation that plays
  std::string ended_;  // of the one before it, while its end hasn't been told yet
  Handler<void(const SkeletonEvent&)> events_;
  float time_ = 0;
  uint32_t plays_ = 0;  // animations begun so far
  bool loops_ = false, hasStarted_ = false, isOver_ = false;
};
