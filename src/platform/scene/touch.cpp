#include "platform/scene/touch.h"

#include "platform/core/per_run.h"
#include "platform/scene/director.h"

namespace {

constexpr float dragStart = 10;  // a finger that moves less presses; one that moves more drags

struct Finger {
  int id;  // the system's
  int number;
  Vec2 start, last, at;
  std::vector<std::weak_ptr<Node>> watchers;
  std::weak_ptr<Node> taker;
};

struct State {
  std::vector<std::unique_ptr<Finger>> down;
  Finger* find(int id) {
    for (auto& f : down)
      if (f->id == id) return f.get();
    return nullptr;
  }
  Finger* numbered(int number) {
    for (auto& f : down)
      if (f->number == number) return f.get();
    return nullptr;
  }
};
PerRun<State> state;

TouchEvent event(const Finger& f, TouchEvent::Kind kind, Node* node) {
  return {kind, f.number, f.start, f.last, f.at, node};
}

// Front to back. Calls visit(node) for each node that has to do with touches at the point, until it answers true.
template <class F>
bool walk(Node& n, Vec2 at, bool inside, const F& visit) {
  if (!n.isVisible() || n.isCulled()) return false;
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

bool takes(const Node& n, Vec2 at, bool inside) { return n.touchArea()->enabled && inside && n.hitTest(at); }

}  // namespace

void Touch::began(int id, Vec2 at) {
  if (state->find(id)) cancelled(id);
  if (!Director::scene()) return;
  int number = 0;
  while (state->numbered(number)) ++number;
  state->down.push_back(std::make_unique<Finger>(Finger{id, number, at, at, at, {}, {}}));
  Finger& f = *state->down.back();
  walk(*Director::scene(), at, true, [&](Node& n, bool inside) {
    std::weak_ptr<Node> alive = n.weak_from_this();
    TouchArea& area = *n.touch_;
    if (area.watcher) {
      bool swallows = area.swallows;
      if (area.watcher(event(f, TouchEvent::Press, &n))) {
        f.watchers.push_back(alive);
        if (swallows) return true;
      }
      if (alive.expired() || !n.touch_) return false;
    }
    if (!takes(n, at, inside)) return false;
    f.taker = alive;
    n.touched(event(f, TouchEvent::Press, &n));
    return true;
  });
}

void Touch::moved(int id, Vec2 at) {
  Finger* f = state->find(id);
  if (!f || f->at == at) return;
  f->last = std::exchange(f->at, at);
  for (auto& w : std::vector(f->watchers))
    if (auto n = w.lock(); n && n->touch_ && n->isRunning()) n->touch_->watcher(event(*f, TouchEvent::Move, n.get()));
  auto taker = f->taker.lock();
  if (!taker || !taker->isRunning()) return;
  if ((at - f->start).length() >= dragStart) {
    for (Node* outer = taker->parent(); outer; outer = outer->parent()) {
      if (!outer->takesOver(event(*f, TouchEvent::Move, outer))) continue;
      f->taker = outer->weak_from_this();
      taker->touched(event(*f, TouchEvent::Cancel, taker.get()));
      f->start = f->last = at;
      return outer->touched(event(*f, TouchEvent::Press, outer));
    }
  }
  taker->touched(event(*f, TouchEvent::Move, taker.get()));
}

void Touch::ended(int id, Vec2 at) {
  moved(id, at);
  Finger* found = state->find(id);
  if (!found) return;
  Finger f = *found;
  std::erase_if(state->down, [found](auto& d) { return d.get() == found; });
  for (auto& w : f.watchers)
    if (auto n = w.lock(); n && n->touch_ && n->isRunning()) n->touch_->watcher(event(f, TouchEvent::Release, n.get()));
  auto taker = f.taker.lock();
  if (!taker || !taker->isRunning()) return;
  bool inside = taker->hitTest(f.at);
  taker->touched(event(f, inside ? TouchEvent::Release : TouchEvent::Cancel, taker.get()));
}

void Touch::cancelled(int id) {
  Finger* found = state->find(id);
  if (!found) return;
  Finger f = *found;
  std::erase_if(state->down, [found](auto& d) { return d.get() == found; });
  for (auto& w : f.watchers)
    if (auto n = w.lock(); n && n->touch_ && n->isRunning()) n->touch_->watcher(event(f, TouchEvent::Cancel, n.get()));
  if (auto taker = f.taker.lock(); taker && taker->isRunning())
    taker->touched(event(f, TouchEvent::Cancel, taker.get()));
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

int Touch::fingers() { return int(state->down.size()); }
Vec2 Touch::fingerAt(int finger) {
  Finger* f = state->numbered(finger);
  return f ? f->at : Vec2{};
}

// what a node does with it -------------------------------------------------------------------------------------

void Node::onTouch(const Handler<void(const TouchEvent&)>& call) {
  setTouchEnabled(true);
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
  if (event.kind == TouchEvent::Press) touch_->start = event.at;
  touch_->at = event.at;
  touch_->call(event);
}
