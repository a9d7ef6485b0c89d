// Timers that change a node step by step, where an action wouldn't do: other code may change the node meanwhile, and
// the timers end with the game state.
#pragma once
#include <memory>

#include "platform/core/handler.h"
#include "platform/scene/geometry.h"

class Node;

class ActionUtils {
 public:
  static void setOpacityTo(Node& node, double ms, int opacity);  // one step of 255 at a time
};

// Moves a node in a straight line, `speed` points in 30 frames, until it has arrived or this object is gone.
class Motion : public Owner {
 public:
  Motion(Node& node, Vec2 start, Vec2 destination, float speed, const Handler<void()>& done = {});
  void start();

 private:
  void step();

  std::weak_ptr<Node> node_;
  Vec2 destination_, direction_;
  float speed_;
  Handler<void()> done_;
  Vec2 move_;           // the way of one frame
  float distance_ = 0;  // that was left after the last frame, squared
};
