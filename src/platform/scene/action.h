// What a node does over time.
//
//   node.run(act::sequence(act::moveTo(0.3, {0, 40}), act::call(handler(this, &X::onArrived)), act::removeSelf()));
//
// A movement "by" something adds its share, so that several movements and direct changes add up. Of two that set the
// same value, the one started later wins.
#pragma once
#include <memory>
#include <vector>

#include "platform/core/color.h"
#include "platform/core/handler.h"
#include "platform/scene/geometry.h"

class Node;

class Action {
 public:
  virtual ~Action() = default;
  double duration() const { return duration_; }

  virtual void begin(Node&) {}  // before the first showAt(), and again before each round of a repetition
  // Shows the node as it is t seconds after the beginning. The last call gets exactly the duration; before, an ease may
  // let t swing back, or beyond the end.
  virtual void showAt(Node& node, double t) = 0;

 protected:
  explicit Action(double duration = 0) : duration_(std::max(0., duration)) {}
  float progressAt(double t) const { return duration_ > 0 ? float(t / duration_) : 1; }  // 0 to 1
  double duration_;

 private:
  friend class Actions;
  Node* node_ = nullptr;    // null once the action was stopped
  Action* next_ = nullptr;  // another one of the same node
  double passed_ = 0;       // s since it began
  int tag_ = -1;
};
using ActionPtr = std::unique_ptr<Action>;

namespace act {

ActionPtr moveTo(float seconds, Vec2 to);
ActionPtr moveBy(float seconds, Vec2 by);
ActionPtr bezierTo(float seconds, Vec2 control1, Vec2 control2, Vec2 to);  // along a curve with these control points
ActionPtr scaleTo(float seconds, float sx, float sy);
inline ActionPtr scaleTo(float seconds, float s) { return scaleTo(seconds, s, s); }
ActionPtr rotateTo(float seconds, float degrees);
ActionPtr rotateBy(float seconds, float degrees);
ActionPtr fadeTo(float seconds, int opacity);
inline ActionPtr fadeIn(float seconds) { return fadeTo(seconds, 255); }
inline ActionPtr fadeOut(float seconds) { return fadeTo(seconds, 0); }
ActionPtr tintTo(float seconds, Color to);
ActionPtr delay(float seconds);
// Any other value that changes over time: each frame makes the call with what the value is now.
ActionPtr change(float seconds, float from, float to, const Handler<void(float)>& call);

ActionPtr call(const Handler<void()>& call);
ActionPtr place(Vec2 position);
ActionPtr show();
ActionPtr hide();
ActionPtr removeSelf();

ActionPtr sequence(std::vector<ActionPtr> steps);
ActionPtr together(std::vector<ActionPtr> all);  // ends with the longest
ActionPtr repeat(int times, ActionPtr action);
// For movements that nobody waits for: all of them step together, 20 times a second, so that nothing has to be drawn in
// between. forever() steps on that beat, too.
ActionPtr onBeat(ActionPtr action);
ActionPtr forever(ActionPtr action);

template <class... A>
std::vector<ActionPtr> list(A... actions) {
  std::vector<ActionPtr> all;
  all.reserve(sizeof...(A));
  (all.push_back(std::move(actions)), ...);
  return all;
}

template <class... A>
ActionPtr sequence(ActionPtr first, A... rest) {
  return sequence(list(std::move(first), std::move(rest)...));
}

template <class... A>
ActionPtr together(ActionPtr first, A... rest) {
  return together(list(std::move(first), std::move(rest)...));
}

// Makes a call later: node.run(act::after(1, handler(this, &X::onSeen)));
inline ActionPtr after(float seconds, const Handler<void()>& then) { return sequence(delay(seconds), call(then)); }

// How an action spreads over its time. "In": it begins slowly; "Out": it ends slowly.
enum class Curve {
  SineIn,
  SineOut,
  SineInOut,
  BackOut,  // goes a tenth too far first
  ExponentialOut,
  PowerIn,
  PowerOut,
  Hold,  // nothing happens until the end
};
// `power` is for PowerIn and PowerOut: the larger it is, the slower the slow end is.
ActionPtr ease(Curve curve, ActionPtr action, float power = 2);

}  // namespace act

// All running actions and updated nodes.
class Actions {
 public:
  static void frame(float seconds);  // `seconds` count in the game's time (Scheduler::timeScale)
  static void start(Node& node, ActionPtr action, int tag);
  static void stop(Node& node);
  static bool stop(Node& node, int tag);
  static void listForUpdates(Node& node);
  static bool isBeat() { return isBeat_; }  // what moves on the beat steps in this frame
  // Whether the action that is being carried out was stopped by one of its own steps.
  static bool isCurrentStopped() { return current_ && !current_->node_; }

 private:
  static void unlink(Action& action);
  static inline Action* current_ = nullptr;
  static inline float sinceBeat_ = 0;       // s since the last beat was due
  static inline float sinceBeatFrame_ = 0;  // s since the frame that counted as this beat
  static inline bool isBeat_ = false;
};
