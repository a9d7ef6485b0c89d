#include "component/screen/action_utils.h"

#include <limits>
#include <utility>

#include "framework/timer_manager.h"
#include "platform/core/log.h"
#include "platform/core/scheduler.h"
#include "platform/scene/node.h"

void ActionUtils::setOpacityTo(Node& node, double ms, int opacity) {
  int steps = std::abs(opacity - node.opacity());
  int step = opacity < node.opacity() ? -1 : 1;
  if (steps == 0) return;

  // The fade ends before its last step if other code has changed the node's opacity, too.
  auto hasEnded = std::make_shared<bool>();
  auto fade = handler(&node, [=, &node] {
    if (*hasEnded) return;
    int next = node.opacity() + step;
    *hasEnded = step > 0 ? next >= opacity : next <= opacity;
    node.setOpacity(*hasEnded ? opacity : next);
    if (*hasEnded) logger::error("~~~~~~~~~~~~~ 删除ActionUtils:setOpacityTo 的TimerManager定时器");
  });

  logger::error("~~~~~~~~~~~~~ 加入ActionUtils:setOpacityTo 的TimerManager定时器");
  TimerManager::add(ms / steps, fade, steps);
}

Motion::Motion(Node& node, Vec2 start, Vec2 destination, float speed, const Handler<void()>& done)
    : node_(node.weak_from_this()), destination_(destination), speed_(speed), done_(done) {
  Vec2 path = destination - start;
  if (float length = path.length(); length > 0) direction_ = path * (1 / length);
}

void Motion::start() {
  constexpr float nominalFrames = 30;  // for which `speed` is given, though a second has more of them
  move_ = direction_ * (speed_ * float(Scheduler::timeScale()) / nominalFrames);
  const bool standsStill = move_ == Vec2{};
  squaredDistance_ = standsStill ? 0 : std::numeric_limits<float>::max();  // 0: the first step is the last
  TimerManager::add(0, handler(this, &Motion::step));
}

void Motion::step() {
  constexpr float near = 5;  // points, squared
  auto node = node_.lock();
  if (node) {
    node->setPosition(node->position() + move_);
    Vec2 left = destination_ - node->position();
    float before = squaredDistance_;
    squaredDistance_ = left.x * left.x + left.y * left.y;
    if (squaredDistance_ >= near && squaredDistance_ <= before) return;  // else the node is there, or has passed by
  }

  TimerManager::remove(handler(this, &Motion::step));
  if (node) done_();
}
