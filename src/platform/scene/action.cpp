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
  for (Action* a = std::exchange(node.actions_, nullptr); a; a = a->next_) a->node_ = nullptr;
}

bool Actions::stop(Node& node, int tag) {
  bool hasRun = false;
  for (Action* a = node.actions_; a;) {
    Action* next = a->next_;
    if (a->tag_ == tag) {
      unlink(*a);
      hasRun = true;
    }
    a = next;
  }
  return hasRun;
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
  isBeat_ = sinceBeat_ + seconds / 2 >= beat;                          // this frame is the nearest one to it
  if (isBeat_) sinceBeat_ = std::min(seconds / 2, sinceBeat_ - beat);  // what a long frame missed is not made up for
  sinceBeatFrame_ += seconds;

  bool ended = false;
  size_t count = running.size();  // actions started meanwhile wait for the next frame
  for (size_t i = 0; i < count; ++i) {
    constexpr size_t soon = 8;
    if (i + soon < count) __builtin_prefetch(running[i + soon].get());  // the actions lie anywhere in memory
    Action& action = *running[i];
    if (!action.node_) {
      ended = true;
      continue;
    }
    Node& node = *action.node_;
    if (!node.isRunning() || node.isPaused()) continue;

    action.passed_ = std::min(action.passed_ + seconds, action.duration_);
    current_ = &action;
    action.at(node, action.passed_);
    if (action.passed_ < action.duration_) continue;
    if (action.node_) unlink(action);
    ended = true;
  }
  current_ = nullptr;
  if (ended) std::erase_if(running, [](const ActionPtr& a) { return !a->node_; });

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
  MoveTo(float s, Vec2 p) : Action(s), to(p) {}
  void begin(Node& n) override { from = n.position(); }
  void at(Node& n, double t) override {
    float f = part(t);
    n.setPosition(f == 1 ? to : from + (to - from) * f);
  }
};

struct MoveBy : Action {
  Vec2 by;
  float last = 0;
  MoveBy(float s, Vec2 p) : Action(s), by(p) {}
  void begin(Node&) override { last = 0; }
  void at(Node& n, double t) override {
    float f = part(t);
    float step = f - last;
    last = f;
    n.setPosition(n.position() + by * step);
  }
};

struct BezierTo : Action {
  Vec2 from, control1, control2, to;
  BezierTo(float s, Vec2 c1, Vec2 c2, Vec2 p) : Action(s), control1(c1), control2(c2), to(p) {}
  void begin(Node& n) override { from = n.position(); }
  void at(Node& n, double t) override {
    float f = part(t);
    float r = 1 - f;
    n.setPosition(from * (r * r * r) + control1 * (3 * r * r * f) + control2 * (3 * r * f * f) + to * (f * f * f));
  }
};

struct ScaleTo : Action {
  float fromX = 1, fromY = 1, toX, toY;
  ScaleTo(float s, float sx, float sy) : Action(s), toX(sx), toY(sy) {}
  void begin(Node& n) override {
    fromX = n.scaleX();
    fromY = n.scaleY();
  }
  void at(Node& n, double t) override {
    float f = part(t);
    n.setScale(std::lerp(fromX, toX, f), std::lerp(fromY, toY, f));
  }
};

struct RotateTo : Action {
  float from = 0, to;
  RotateTo(float s, float degrees) : Action(s), to(degrees) {}
  void begin(Node& n) override { from = n.rotation(); }
  void at(Node& n, double t) override { n.setRotation(std::lerp(from, to, part(t))); }
};

struct RotateBy : Action {
  float by, last = 0;
  RotateBy(float s, float degrees) : Action(s), by(degrees) {}
  void begin(Node&) override { last = 0; }
  void at(Node& n, double t) override {
    float f = part(t);
    float step = f - last;
    last = f;
    float degrees = n.rotation() + by * step;
    n.setRotation(std::fabs(degrees) < 3600 ? degrees : std::fmod(degrees, 360.f));  // stays exact for days
  }
};

struct FadeTo : Action {
  int from = 0, to;
  FadeTo(float s, int opacity) : Action(s), to(opacity) {}
  void begin(Node& n) override { from = n.opacity(); }
  void at(Node& n, double t) override { n.setOpacity(int(std::lround(std::lerp(float(from), float(to), part(t))))); }
};

struct TintTo : Action {
  Color from, to;
  TintTo(float s, Color c) : Action(s), to(c) {}
  void begin(Node& n) override { from = n.tint(); }
  void at(Node& n, double t) override {
    auto mix = [f = std::clamp(part(t), 0.f, 1.f)](int a, int b) {
      return uint8_t(std::lround(std::lerp(float(a), float(b), f)));
    };
    n.setTint({mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b)});
  }
};

struct Delay : Action {
  explicit Delay(float s) : Action(s) {}
  void at(Node&, double) override {}
};

// Whether something around the node is hidden: then its calls make no sound. If the node itself is hidden, that doesn't
// count, since its calls may be about to show it.
bool isOutOfSight(const Node& node) {
  const Node* at = node.parent();
  while (at && at->isVisible() && !at->isCulled()) at = at->parent();
  return at;
}

struct Change : Action {
  float from, to;
  Handler<void(float)> call;
  Change(float s, float a, float b, const Handler<void(float)>& c) : Action(s), from(a), to(b), call(c) {}
  void at(Node& n, double t) override {
    AudioOut::Hush hush(isOutOfSight(n));
    call(std::lerp(from, to, part(t)));
  }
};

// Something that is done at once, and only once, however often an ease comes by its time.
template <class F>
struct Instant : Action {
  F f;
  bool done = false;
  explicit Instant(F g) : f(std::move(g)) {}
  void begin(Node&) override { done = false; }
  void at(Node& n, double) override {
    if (!std::exchange(done, true)) f(n);
  }
};

template <class F>
ActionPtr instant(F f) {
  return std::make_unique<Instant<F>>(std::move(f));
}

struct Sequence : Action {
  std::vector<ActionPtr> steps;
  size_t step = 0;
  double before = 0;  // duration of the steps that are over
  explicit Sequence(std::vector<ActionPtr> all) : steps(std::move(all)) {
    for (auto& s : steps) duration_ += s->duration();
  }
  void begin(Node& n) override {
    step = 0;
    before = 0;
    if (!steps.empty()) steps[0]->begin(n);
  }
  void at(Node& n, double t) override {
    // At the very end every step ends, whatever the sums of their durations round to.
    while (step < steps.size() && (t >= before + steps[step]->duration() || t >= duration_)) {
      Action& over = *steps[step];
      over.at(n, over.duration());
      if (Actions::stopped() || step + 1 == steps.size()) return;
      before += over.duration();
      steps[++step]->begin(n);
    }
    if (step < steps.size()) steps[step]->at(n, std::max(0., t - before));
  }
};

struct Together : Action {
  std::vector<ActionPtr> all;
  explicit Together(std::vector<ActionPtr> a) : all(std::move(a)) {
    for (auto& x : all) duration_ = std::max(duration_, x->duration());
  }
  void begin(Node& n) override {
    for (auto& x : all) x->begin(n);
  }
  void at(Node& n, double t) override {
    for (auto& x : all) {
      x->at(n, std::min(t, x->duration()));
      if (Actions::stopped()) return;
    }
  }
};

struct Repeat : Action {
  static constexpr int endless = -1;
  static constexpr double endlessDuration = 1e12;  // s
  ActionPtr action;
  double roundBegan = 0;
  int times, left = 0;  // rounds
  Repeat(ActionPtr a, int n)
      : Action(n == endless ? endlessDuration : a->duration() * n), action(std::move(a)), times(n) {}
  void begin(Node& n) override {
    roundBegan = 0;
    left = times;
    action->begin(n);
  }
  void at(Node& n, double t) override {
    const double round = action->duration();
    const bool isOnceABeat = round <= 0 && times == endless;  // or else such rounds would never end
    while (left != 0 && (t - roundBegan >= round || t >= duration_)) {
      action->at(n, round);
      if (Actions::stopped()) return;
      if (left > 0 && --left == 0) return;
      roundBegan = isOnceABeat ? t : roundBegan + round;
      action->begin(n);
      if (isOnceABeat) return;
    }
    if (left != 0) action->at(n, t - roundBegan);
  }
};

struct OnBeat : Action {
  ActionPtr action;
  explicit OnBeat(ActionPtr a) : Action(a->duration()), action(std::move(a)) {}
  void begin(Node& n) override { action->begin(n); }
  void at(Node& n, double t) override {
    if (Actions::isBeat() || t >= duration_) action->at(n, t);
  }
};

struct Ease : Action {
  ActionPtr action;
  act::Curve curve;
  float power;
  Ease(act::Curve c, ActionPtr a, float p) : Action(a->duration()), action(std::move(a)), curve(c), power(p) {}
  void begin(Node& n) override { action->begin(n); }
  void at(Node& n, double t) override {
    action->at(n, t >= duration_ ? duration_ : duration_ * double(eased(float(t / duration_))));
  }
  float eased(float f) const {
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
        float r = f - 1;
        return r * r * ((overshoot + 1) * r + overshoot) + 1;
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
ActionPtr moveTo(float s, Vec2 to) { return std::make_unique<MoveTo>(s, to); }
ActionPtr moveBy(float s, Vec2 by) { return std::make_unique<MoveBy>(s, by); }
ActionPtr bezierTo(float s, Vec2 a, Vec2 b, Vec2 to) { return std::make_unique<BezierTo>(s, a, b, to); }
ActionPtr scaleTo(float s, float sx, float sy) { return std::make_unique<ScaleTo>(s, sx, sy); }
ActionPtr rotateTo(float s, float degrees) { return std::make_unique<RotateTo>(s, degrees); }
ActionPtr rotateBy(float s, float degrees) { return std::make_unique<RotateBy>(s, degrees); }
ActionPtr fadeTo(float s, int opacity) { return std::make_unique<FadeTo>(s, opacity); }
ActionPtr tintTo(float s, Color to) { return std::make_unique<TintTo>(s, to); }
ActionPtr delay(float s) { return std::make_unique<Delay>(s); }

ActionPtr change(float s, float from, float to, const Handler<void(float)>& call) {
  return std::make_unique<Change>(s, from, to, call);
}

ActionPtr call(const Handler<void()>& call) {
  return instant([call, cause = Cause::now()](Node& n) mutable {
    ScopedCause of(std::exchange(cause, {}));  // a repetition is no longer the player's doing
    AudioOut::Hush hush(isOutOfSight(n));
    call();
  });
}

ActionPtr place(Vec2 p) {
  return instant([p](Node& n) { n.setPosition(p); });
}

ActionPtr show() {
  return instant([](Node& n) { n.setVisible(true); });
}

ActionPtr hide() {
  return instant([](Node& n) { n.setVisible(false); });
}

ActionPtr removeSelf() {
  return instant([](Node& n) { n.removeFromParent(); });
}

ActionPtr sequence(std::vector<ActionPtr> steps) { return std::make_unique<Sequence>(std::move(steps)); }
ActionPtr together(std::vector<ActionPtr> all) { return std::make_unique<Together>(std::move(all)); }
ActionPtr repeat(int times, ActionPtr a) { return std::make_unique<Repeat>(std::move(a), std::max(0, times)); }
ActionPtr onBeat(ActionPtr a) { return std::make_unique<OnBeat>(std::move(a)); }
ActionPtr forever(ActionPtr a) { return onBeat(std::make_unique<Repeat>(std::move(a), Repeat::endless)); }
ActionPtr ease(Curve curve, ActionPtr a, float power) { return std::make_unique<Ease>(curve, std::move(a), power); }
}  // namespace act
