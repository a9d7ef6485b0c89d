#include "platform/scene/action.h"

#include <numeric>
#include <utility>

#include "platform/core/audio_out.h"
#include "platform/core/cause.h"
#include "platform/scene/node.h"

// ---- running

namespace {
// The list is never destroyed: nodes stop their actions as late as at the end of the program.
auto& running = *new std::vector<ActionPtr>;
auto& updated = *new std::vector<std::weak_ptr<Node>>;
}  // namespace

void Actions::start(Node& node, ActionPtr action, int tag) {
  action->node_ = &node;
  action->tag_ = tag;
  action->next_ = node.actions_;
  node.actions_ = action.get();
  action->begin(node);
  running.push_back(std::move(action));
}

void Actions::stop(Node& node) {
  Action* first = node.actions_;
  node.actions_ = nullptr;
  for (Action* action = first; action; action = action->next_) action->node_ = nullptr;
}

bool Actions::stop(Node& node, int tag) {
  bool wasRunning = false;
  for (Action* action = node.actions_; action;) {
    Action* next = action->next_;
    if (action->tag_ == tag) {
      unlink(*action);
      wasRunning = true;
    }
    action = next;
  }
  return wasRunning;
}

void Actions::unlink(Action& action) {
  for (Action** link = &action.node_->actions_; *link; link = &(*link)->next_) {
    if (*link == &action) {
      *link = action.next_;
      break;
    }
  }
  action.node_ = nullptr;
}

void Actions::listForUpdates(Node& node) {
  if (node.flags_ & Node::ListedForUpdates) return;
  node.setFlag(Node::ListedForUpdates, true);
  updated.push_back(node.weak_from_this());
}

void Actions::frame(float seconds) {
  constexpr float beat = 0.05f;  // s from one to the next
  sinceBeat_ += seconds;
  isBeat_ = sinceBeat_ + seconds / 2 >= beat;                          // no other frame is nearer to the beat
  if (isBeat_) sinceBeat_ = std::min(seconds / 2, sinceBeat_ - beat);  // beats that a long frame missed are left out
  sinceBeatFrame_ += seconds;

  bool hasAnyEnded = false;
  size_t count = running.size();  // actions started meanwhile wait for the next frame
  for (size_t i = 0; i < count; ++i) {
    constexpr size_t soon = 8;
    if (i + soon < count) __builtin_prefetch(running[i + soon].get());  // the actions lie anywhere in memory
    Action& action = *running[i];
    if (!action.node_) {
      hasAnyEnded = true;
      continue;
    }
    Node& node = *action.node_;
    if (!node.isRunning() || node.isPaused()) continue;

    action.passed_ = std::min(action.passed_ + seconds, action.duration_);
    current_ = &action;
    action.showAt(node, action.passed_);
    if (action.passed_ < action.duration_) continue;
    if (action.node_) unlink(action);
    hasAnyEnded = true;
  }
  current_ = nullptr;
  if (hasAnyEnded) std::erase_if(running, [](const ActionPtr& a) { return !a->node_; });

  for (size_t i = 0; i < updated.size(); ++i) {
    auto node = updated[i].lock();
    if (!node) continue;
    const bool isOnBeat = node->flags_ & Node::UpdatesOnBeat;
    if (!(node->flags_ & Node::Updates)) {
      node->setFlag(Node::ListedForUpdates, false);
      updated[i].reset();
    } else if (node->isRunning() && !node->isPaused() && (isBeat_ || !isOnBeat)) {
      node->update(isOnBeat ? sinceBeatFrame_ : seconds);
    }
  }
  std::erase_if(updated, [](const std::weak_ptr<Node>& n) { return n.expired(); });
  if (isBeat_) sinceBeatFrame_ = 0;
}

// ---- the actions

namespace {

struct MoveTo : Action {
  Vec2 from, to;
  MoveTo(float seconds, Vec2 goal) : Action(seconds), to(goal) {}
  void begin(Node& node) override { from = node.position(); }
  void showAt(Node& node, double t) override {
    const float progress = progressAt(t);
    node.setPosition(progress == 1 ? to : from + (to - from) * progress);
  }
};

struct MoveBy : Action {
  Vec2 by;
  float lastProgress = 0;
  MoveBy(float seconds, Vec2 way) : Action(seconds), by(way) {}
  void begin(Node&) override { lastProgress = 0; }
  void showAt(Node& node, double t) override {
    const float progress = progressAt(t);
    const float step = progress - lastProgress;
    lastProgress = progress;
    node.setPosition(node.position() + by * step);
  }
};

struct BezierTo : Action {
  Vec2 from, control1, control2, to;
  BezierTo(float seconds, Vec2 c1, Vec2 c2, Vec2 goal) : Action(seconds), control1(c1), control2(c2), to(goal) {}
  void begin(Node& node) override { from = node.position(); }
  void showAt(Node& node, double t) override {
    const float f = progressAt(t);
    const float rest = 1 - f;
    node.setPosition(from * (rest * rest * rest) + control1 * (3 * rest * rest * f) + control2 * (3 * rest * f * f) +
                     to * (f * f * f));
  }
};

struct ScaleTo : Action {
  float fromX = 1, fromY = 1, toX, toY;
  ScaleTo(float seconds, float x, float y) : Action(seconds), toX(x), toY(y) {}
  void begin(Node& node) override {
    fromX = node.scaleX();
    fromY = node.scaleY();
  }
  void showAt(Node& node, double t) override {
    const float progress = progressAt(t);
    node.setScale(std::lerp(fromX, toX, progress), std::lerp(fromY, toY, progress));
  }
};

struct RotateTo : Action {
  float from = 0, to;
  RotateTo(float seconds, float degrees) : Action(seconds), to(degrees) {}
  void begin(Node& node) override { from = node.rotation(); }
  void showAt(Node& node, double t) override { node.setRotation(std::lerp(from, to, progressAt(t))); }
};

struct RotateBy : Action {
  float by, lastProgress = 0;
  RotateBy(float seconds, float degrees) : Action(seconds), by(degrees) {}
  void begin(Node&) override { lastProgress = 0; }
  void showAt(Node& node, double t) override {
    const float progress = progressAt(t);
    const float step = progress - lastProgress;
    lastProgress = progress;
    const float degrees = node.rotation() + by * step;
    // A figure that turns for days would lose precision as its angle grows.
    node.setRotation(std::fabs(degrees) < 3600 ? degrees : std::fmod(degrees, 360.f));
  }
};

struct FadeTo : Action {
  int from = 0, to;
  FadeTo(float seconds, int opacity) : Action(seconds), to(opacity) {}
  void begin(Node& node) override { from = node.opacity(); }
  void showAt(Node& node, double t) override {
    const float opacity = std::lerp(float(from), float(to), progressAt(t));
    node.setOpacity(int(std::lround(opacity)));
  }
};

struct TintTo : Action {
  Color from, to;
  TintTo(float seconds, Color color) : Action(seconds), to(color) {}
  void begin(Node& node) override { from = node.tint(); }
  void showAt(Node& node, double t) override {
    const float progress = std::clamp(progressAt(t), 0.f, 1.f);
    auto mix = [progress](int first, int last) {
      return uint8_t(std::lround(std::lerp(float(first), float(last), progress)));
    };
    node.setTint({mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b)});
  }
};

struct Delay : Action {
  explicit Delay(float seconds) : Action(seconds) {}
  void showAt(Node&, double) override {}
};

// Whether something around the node is hidden: then its calls make no sound. If the node itself is hidden, that doesn't
// count, since its calls may be about to show it.
bool isWithinHidden(const Node& node) {
  const Node* outer = node.parent();
  while (outer && outer->isVisible() && !outer->isCulled()) outer = outer->parent();
  return outer != nullptr;
}

struct Change : Action {
  float from, to;
  Handler<void(float)> call;
  Change(float seconds, float first, float last, const Handler<void(float)>& onChange)
      : Action(seconds), from(first), to(last), call(onChange) {}
  void showAt(Node& node, double t) override {
    AudioOut::Hush hush(isWithinHidden(node));
    call(std::lerp(from, to, progressAt(t)));
  }
};

// A change that takes no time. An ease that swings back may pass the moment several times, but the change is made once.
template <class Function>
struct Instant : Action {
  Function change;
  bool isDone = false;
  explicit Instant(Function f) : change(std::move(f)) {}
  void begin(Node&) override { isDone = false; }
  void showAt(Node& node, double) override {
    if (isDone) return;
    isDone = true;
    change(node);
  }
};

template <class Function>
ActionPtr instant(Function change) {
  return std::make_unique<Instant<Function>>(std::move(change));
}

struct Sequence : Action {
  std::vector<ActionPtr> steps;
  size_t current = 0;    // index of the step that is shown
  double stepBegan = 0;  // s after the beginning of the sequence
  explicit Sequence(std::vector<ActionPtr> all) : steps(std::move(all)) {
    for (auto& step : steps) duration_ += step->duration();
  }
  void begin(Node& node) override {
    current = 0;
    stepBegan = 0;
    if (!steps.empty()) steps[0]->begin(node);
  }
  void showAt(Node& node, double t) override {
    // At the very end every step ends, whatever the sums of their durations round to.
    while (current < steps.size() && (t >= stepBegan + steps[current]->duration() || t >= duration_)) {
      Action& ending = *steps[current];
      ending.showAt(node, ending.duration());
      if (Actions::isCurrentStopped() || current + 1 == steps.size()) return;
      stepBegan += ending.duration();
      ++current;
      steps[current]->begin(node);
    }
    if (current < steps.size()) steps[current]->showAt(node, std::max(0., t - stepBegan));
  }
};

struct Together : Action {
  std::vector<ActionPtr> parts;
  explicit Together(std::vector<ActionPtr> all) : parts(std::move(all)) {
    for (auto& part : parts) duration_ = std::max(duration_, part->duration());
  }
  void begin(Node& node) override {
    for (auto& part : parts) part->begin(node);
  }
  void showAt(Node& node, double t) override {
    for (auto& part : parts) {
      part->showAt(node, std::min(t, part->duration()));
      if (Actions::isCurrentStopped()) return;
    }
  }
};

struct Repeat : Action {
  static constexpr int endless = -1;
  static constexpr double endlessDuration = 1e12;  // s
  ActionPtr action;
  double roundBegan = 0;  // s after the beginning of the first round
  int rounds, roundsLeft = 0;
  Repeat(ActionPtr repeated, int times)
      : Action(times == endless ? endlessDuration : repeated->duration() * times),
        action(std::move(repeated)),
        rounds(times) {}
  void begin(Node& node) override {
    roundBegan = 0;
    roundsLeft = rounds;
    action->begin(node);
  }
  void showAt(Node& node, double t) override {
    const double roundLength = action->duration();
    // Endless rounds that take no time would never let this loop end: so there is one a beat.
    const bool isOnceABeat = roundLength <= 0 && rounds == endless;
    while (roundsLeft != 0 && (t - roundBegan >= roundLength || t >= duration_)) {
      action->showAt(node, roundLength);
      if (Actions::isCurrentStopped()) return;
      if (roundsLeft != endless) --roundsLeft;
      if (roundsLeft == 0) return;
      roundBegan = isOnceABeat ? t : roundBegan + roundLength;
      action->begin(node);
      if (isOnceABeat) return;
    }
    if (roundsLeft != 0) action->showAt(node, t - roundBegan);
  }
};

struct OnBeat : Action {
  ActionPtr action;
  explicit OnBeat(ActionPtr stepping) : Action(stepping->duration()), action(std::move(stepping)) {}
  void begin(Node& node) override { action->begin(node); }
  void showAt(Node& node, double t) override {
    if (Actions::isBeat() || t >= duration_) action->showAt(node, t);
  }
};

struct Ease : Action {
  ActionPtr action;
  act::Curve curve;
  float power;
  Ease(act::Curve c, ActionPtr eased, float p)
      : Action(eased->duration()), action(std::move(eased)), curve(c), power(p) {}
  void begin(Node& node) override { action->begin(node); }
  void showAt(Node& node, double t) override {
    action->showAt(node, t >= duration_ ? duration_ : duration_ * double(onCurve(float(t / duration_))));
  }
  // How far the action has come after the part `f` of its time.
  float onCurve(float f) const {
    constexpr float pi = 3.14159265f;
    switch (curve) {
      case act::Curve::SineIn:
        return 1 - std::cos(f * pi / 2);
      case act::Curve::SineOut:
        return std::sin(f * pi / 2);
      case act::Curve::SineInOut:
        return (1 - std::cos(f * pi)) / 2;
      case act::Curve::BackOut: {
        constexpr float overshoot = 1.70158f;  // a tenth of the way
        const float rest = f - 1;
        return rest * rest * ((overshoot + 1) * rest + overshoot) + 1;
      }
      case act::Curve::ExponentialOut:
        return 1 - std::exp2(-10 * f);
      case act::Curve::PowerIn:
        return std::pow(f, power);
      case act::Curve::PowerOut:
        return std::pow(f, 1 / power);
      case act::Curve::Hold:
        return 0;
    }
    return f;
  }
};

}  // namespace

namespace act {
ActionPtr moveTo(float seconds, Vec2 to) { return std::make_unique<MoveTo>(seconds, to); }
ActionPtr moveBy(float seconds, Vec2 by) { return std::make_unique<MoveBy>(seconds, by); }
ActionPtr bezierTo(float seconds, Vec2 control1, Vec2 control2, Vec2 to) {
  return std::make_unique<BezierTo>(seconds, control1, control2, to);
}
ActionPtr scaleTo(float seconds, float sx, float sy) { return std::make_unique<ScaleTo>(seconds, sx, sy); }
ActionPtr rotateTo(float seconds, float degrees) { return std::make_unique<RotateTo>(seconds, degrees); }
ActionPtr rotateBy(float seconds, float degrees) { return std::make_unique<RotateBy>(seconds, degrees); }
ActionPtr fadeTo(float seconds, int opacity) { return std::make_unique<FadeTo>(seconds, opacity); }
ActionPtr tintTo(float seconds, Color to) { return std::make_unique<TintTo>(seconds, to); }
ActionPtr delay(float seconds) { return std::make_unique<Delay>(seconds); }

ActionPtr change(float seconds, float from, float to, const Handler<void(float)>& call) {
  return std::make_unique<Change>(seconds, from, to, call);
}

ActionPtr call(const Handler<void()>& call) {
  return instant([call, cause = Cause::now()](Node& node) mutable {
    ScopedCause scope(cause);
    cause = {};  // a repetition is no longer the player's doing
    AudioOut::Hush hush(isWithinHidden(node));
    call();
  });
}

ActionPtr place(Vec2 position) {
  return instant([position](Node& node) { node.setPosition(position); });
}

ActionPtr show() {
  return instant([](Node& node) { node.setVisible(true); });
}

ActionPtr hide() {
  return instant([](Node& node) { node.setVisible(false); });
}

ActionPtr removeSelf() {
  return instant([](Node& node) { node.removeFromParent(); });
}

ActionPtr sequence(std::vector<ActionPtr> steps) { return std::make_unique<Sequence>(std::move(steps)); }
ActionPtr together(std::vector<ActionPtr> all) { return std::make_unique<Together>(std::move(all)); }
ActionPtr repeat(int times, ActionPtr action) {
  return std::make_unique<Repeat>(std::move(action), std::max(0, times));
}
ActionPtr onBeat(ActionPtr action) { return std::make_unique<OnBeat>(std::move(action)); }
ActionPtr forever(ActionPtr action) { return onBeat(std::make_unique<Repeat>(std::move(action), Repeat::endless)); }
ActionPtr ease(Curve curve, ActionPtr action, float power) {
  return std::make_unique<Ease>(curve, std::move(action), power);
}
}  // namespace act
