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

  auto isThere = std::make_shared<bool>();  // sooner than planned, when others have changed the node, too
  auto fade = handler(&node, [=, &node] {
    if (*isThere) return;
    int next = node.opacity() + step;
    *isThere = step * (next - opacity) >= 0;
    node.setOpacity(*isThere ? opacity : next);
    if (*isThere) logger::error("~~~~~~~~~~~~~ 删除ActionUtils:setOpacityTo 的TimerManager定时器");
  });

  logger::error("~~~~~~~~~~~~~ 加入ActionUtils:setOpacityTo 的TimerManager定时器");
  TimerManager::add(ms / steps, fade, steps);
}

Motion::Motion(Node& node, Vec2 start, Vec2 destination, float speed, const Handler<void()>& done)
    : node_(node.weak_from_this()), destination_(destination), speed_(speed), done_(done) {
  Vec2 way = destination - start;
  if (float length = way.length(); length > 0) direction_ = way * (1 / length);
}

void Motion::start() {
  constexpr float nominalFrames = 30;  // for which `speed` is given, though a second has more of them
  move_ = direction_ * (speed_ * float(Scheduler::timeScale()) / nominalFrames);
  const bool isThere = move_ == Vec2{};
  distance_ = isThere ? 0 : std::numeric_limits<float>::max();  // 0: the first step is the last
  TimerManager::add(0, handler(this, &Motion::step));
}

void Motion::step() {
  constexpr float near = 5;  // points, squared
  auto node = node_.lock();
  if (node) {
    node->setPosition(node->position() + move_);
    Vec2 left = destination_ - node->position();
    float distance = left.x * left.x + left.y * left.y;
    float before = std::exchange(distance_, distance);
    if (distance >= near && distance <= before) return;  // else the node is there, or has passed by
  }

  TimerManager::remove(handler(this, &Motion::step));
  if (node) done_();
}
