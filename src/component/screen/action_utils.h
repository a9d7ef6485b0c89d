// Timers that change a node step by step, where an action wouldn't do: other code may change the node meanwhile, and
// the timers end with the game state.
#pragma once
#include <memory>

#include "platform/core/handler.h"
#include "platform/scene/geometry.h"

class Node;

class ActionUtils {
 public:
  // Fades the node to an opacity of 0 to 255, one step at a time. All steps together take `ms`.
  static void setOpacityTo(Node& node, double ms, int opacity);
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
  Vec2 move_;                  // how far it goes in one frame
  float squaredDistance_ = 0;  // from the destination, after the last frame
};
