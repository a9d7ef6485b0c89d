#include "platform/scene/touch.h"

#include <algorithm>

#include "platform/core/clock.h"
#include "platform/core/per_run.h"
#include "platform/scene/button.h"
#include "platform/scene/director.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/screen.h"
#include "platform/scene/scroll_view.h"

namespace {

constexpr float dragStart = 10;    // a finger that moves less presses; one that moves more drags
constexpr double glance = 0.4;     // s, before which nobody has seen that something else is there
constexpr double doubleTap = 0.3;  // s, from one press to the next
constexpr float samePlace = 20;

struct Finger {
  int id;  // the system's
  int number;
  Vec2 start, last, at;
  struct Watcher {
    std::weak_ptr<Node> node;
    Handler<bool(const TouchEvent&)> call;
  };
  std::vector<Watcher> watchers;
  std::weak_ptr<Node> taker;
  Vec2 taken;            // where the taker got it
  bool settled = false;  // a container scrolls with it: those around it keep off
};
using FingerPtr = std::shared_ptr<Finger>;  // callbacks may lift the very finger that they are told of

struct State {
  std::vector<FingerPtr> down;
  struct {
    Vec2 at;
    double when = -1;
    std::weak_ptr<Node> hit = {};
  } last = {};  // press
  FingerPtr find(int id) {
    for (auto& f : down)
      if (f->id == id) return f;
    return nullptr;
  }
  FingerPtr numbered(int number) {
    for (auto& f : down)
      if (f->number == number) return f;
    return nullptr;
  }
};
PerRun<State> state;

// Front to back. Calls visit(node) for each node that has to do with touches at the point, until it answers true.
template <class F>
bool walk(Node& n, Vec2 at, bool inside, const F& visit) {
  if (!n.isVisible() || n.isCulled() || !n.isRunning()) return false;
  if (n.clipsChildren()) inside = inside && n.hitTest(at);
  auto children = n.children();  // handlers may change them
  size_t i = children.size();
  for (; i > 0 && children[i - 1]->z() >= 0; --i)
    if (walk(*children[i - 1], at, inside, visit)) return true;
  if (n.touchArea() && visit(n, inside)) return true;
  for (; i > 0; --i)
    if (walk(*children[i - 1], at, inside, visit)) return true;
  return false;
}

bool isShown(const Node& n) {
  const Node* at = &n;
  while (at && at->isVisible()) at = at->parent();
  return !at && n.isRunning();
}

// The words beside a tick box are touched for the box, as far as nothing else stands between them.
bool hitsWords(const Node& box, Vec2 at) {
  if (!box.parent()) return false;
  const auto& row = box.parent()->children();
  auto next = std::ranges::find_if(row, [&box](const auto& one) { return one.get() == &box; });
  while (next != row.end() && ++next != row.end()) {
    const Node& beside = **next;
    bool isText = dynamic_cast<const Text*>(&beside);
    if (beside.touchArea() || (!isText && !dynamic_cast<const Sprite*>(&beside))) return false;
    if (isText && beside.isVisible() && beside.hitTest(at)) return true;
  }
  return false;
}
bool hits(const Node& n, Vec2 at) { return n.hitTest(at) || (dynamic_cast<const CheckBox*>(&n) && hitsWords(n, at)); }
bool takes(const Node& n, Vec2 at, bool inside) { return n.touchArea()->enabled && inside && hits(n, at); }

// A watcher that was hidden or taken off the screen meanwhile hears of the finger's end alone, and that it isn't meant.
void tellWatchers(const Finger& f, TouchEvent::Kind kind) {
  for (auto& [node, call] : std::vector(f.watchers)) {
    auto n = node.lock();
    if (!n || (kind == TouchEvent::Move && !isShown(*n))) continue;
    TouchEvent::Kind told = isShown(*n) ? kind : TouchEvent::Cancel;
    call({told, f.number, f.start, f.last, f.at, n.get()});
  }
}

// What is fresh isn't pressed, but a list may be scrolled at once.
Node* meant(Node& hit, Vec2 place) {
  Node* at = &hit;
  if (hit.isFresh() || Touch::isUncovered(hit, place))
    while (at && !dynamic_cast<ScrollView*>(at)) at = at->parent();
  return at;
}

TouchEvent forTaker(const Finger& f, TouchEvent::Kind kind, Node& taker) {
  return {kind, f.number, f.taken, f.last, f.at, &taker};
}

}  // namespace

void Touch::began(int id, Vec2 at) {
  if (state->find(id)) cancelled(id);
  // What lies beside the part that is seen, behind a dark bar, is nobody's to touch.
  bool isSeen = Rect{0, 0, Screen::visible().width, Screen::visible().height}.contains(at);
  if (!Director::scene() || !isSeen) return;
  Keyboard::pressedAt(at);
  int number = 0;
  while (state->numbered(number)) ++number;
  PlayersHand hand;
  auto f = std::make_shared<Finger>(Finger{id, number, at, at, at, {}, {}, at});
  state->down.push_back(f);
  const bool isTaken = walk(*Director::scene(), at, true, [&](Node& n, bool inside) {
    if (auto& area = *n.touchArea(); area.watcher) {
      bool swallows = area.swallows;
      if (auto call = area.watcher; call({TouchEvent::Press, number, at, at, at, &n})) {
        f->watchers.push_back({n.weak_from_this(), call});
        if (swallows) return true;
      }
    }
    if (!takes(n, at, inside)) return false;
    Node* taker = meant(n, at);
    if (isUncovered(n, at))
      state->last.when = Clock::seconds();
    else
      state->last = {at, Clock::seconds(), n.weak_from_this()};
    if (taker) {
      f->taker = taker->weak_from_this();
      taker->touched(forTaker(*f, TouchEvent::Press, *taker));
    }
    return true;
  });
  if (!isTaken && isUncovered(*Director::scene(), at)) state->last.when = Clock::seconds();  // he taps on and on
}

void Touch::moved(int id, Vec2 at) {
  auto f = state->find(id);
  if (!f || f->at == at) return;
  PlayersHand hand;
  f->last = std::exchange(f->at, at);
  tellWatchers(*f, TouchEvent::Move);
  auto taker = f->taker.lock();
  if (!taker || !taker->isRunning()) return;
  if (!f->settled && (at - f->taken).length() >= dragStart) {
    Node* container = taker.get();
    while (container && !container->takesOver(forTaker(*f, TouchEvent::Move, *container)))
      container = container->parent();
    f->settled = container != nullptr;
    if (container && container != taker.get()) {
      auto next = container->shared_from_this();
      f->taker = next;
      taker->touched(forTaker(*f, TouchEvent::Cancel, *taker));
      f->taken = f->last = at;
      return next->touched(forTaker(*f, TouchEvent::Press, *next));
    }
  }
  taker->touched(forTaker(*f, TouchEvent::Move, *taker));
}

void Touch::ended(int id, Vec2 at) {
  moved(id, at);
  lift(id, TouchEvent::Release);
}
void Touch::cancelled(int id) { lift(id, TouchEvent::Cancel); }

void Touch::lift(int id, TouchEvent::Kind kind) {
  auto f = state->find(id);
  if (!f) return;
  PlayersHand hand;
  std::erase(state->down, f);
  tellWatchers(*f, kind);
  auto taker = f->taker.lock();
  if (!taker) return;
  // A node that was hidden meanwhile hears of the finger's end, as a watcher does: the node may come back.
  if (!isShown(*taker) || !hits(*taker, f->at)) kind = TouchEvent::Cancel;
  taker->touched(forTaker(*f, kind, *taker));
}

bool Touch::isUncovered(const Node& node, Vec2 at) {
  const auto& [place, when, hit] = state->last;
  return when >= 0 && Clock::seconds() - when < doubleTap && (at - place).length() < samePlace &&
         hit.lock().get() != &node;
}

Node* Touch::taker(Vec2 at) {
  Node* found = nullptr;
  if (Director::scene())
    walk(*Director::scene(), at, true, [&](Node& n, bool inside) {
      if (!takes(n, at, inside)) return false;
      found = &n;
      return true;
    });
  return found;
}

// ---- what a node does with touches

void Node::onTouch(const Handler<void(const TouchEvent&)>& call) {
  setTouchEnabled(true);
  if (touch_->call.alive() && !touch_->call.meansSame(call)) changedByItself();
  touch_->call = call;
}
void Node::setTouchEnabled(bool on) {
  if (!touch_) touch_ = std::make_unique<TouchArea>();
  touch_->enabled = on;
}
bool Node::isTouchEnabled() const { return touch_ && touch_->enabled; }
void Node::setTouchMargin(float width, float height) {
  if (!touch_) touch_ = std::make_unique<TouchArea>();
  touch_->margin = {width, height};
}
void Node::watchTouches(const Handler<bool(const TouchEvent&)>& call, bool swallows) {
  if (!touch_) touch_ = std::make_unique<TouchArea>();
  touch_->watcher = call;
  touch_->swallows = swallows;
}
bool Node::hitTest(Vec2 world) const {
  Size margin = touch_ ? touch_->margin : Size{};
  Vec2 p = worldTransform().inverse() * world;
  return Rect{-margin.width / 2, -margin.height / 2, width_ + margin.width, height_ + margin.height}.contains(p);
}
void Node::touched(const TouchEvent& event) {
  if (event.kind == TouchEvent::Press) touch_->start = event.at, touch_->began = touch_->call;
  touch_->at = event.at;
  auto call = touch_->began;
  call(event);
}
void Node::setFresh() { freshSince_ = Clock::seconds(); }
void Node::changedByItself() {
  if (!PlayersHand::acts()) setFresh();
}
bool Node::isFresh() const {
  const double seen = Clock::seconds() - glance;
  return (freshSince_ >= 0 && freshSince_ > seen) || (parent_ && parent_->isFresh());
}
