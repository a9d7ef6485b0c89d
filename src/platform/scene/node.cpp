#include "platform/scene/node.h"

#include "platform/core/fault.h"
#include "platform/core/per_run.h"
#include "platform/scene/action.h"
#include "platform/scene/corners.h"
#include "platform/scene/screen.h"
#include "platform/scene/texture.h"
#include "platform/scene/touch_area.h"

namespace {
// Nodes taken out of the running scene live on until the end of the frame, so that a button may close its own screen.
PerRun<std::vector<std::shared_ptr<Node>>> removed;
}  // namespace

void releaseRemovedNodes() {
  auto gone = std::exchange(*removed, {});  // destroying may remove further ones
}

Node::Node(const Node& o) : std::enable_shared_from_this<Node>() {
  flags_ = uint16_t(Self | (o.flags_ & (Hidden | Clips | FitsChildren | PositionIsCorner)));
  x_ = o.x_;
  y_ = o.y_;
  scaleX_ = o.scaleX_;
  scaleY_ = o.scaleY_;
  degrees_ = o.degrees_;
  cos_ = o.cos_;
  sin_ = o.sin_;
  width_ = o.width_;
  height_ = o.height_;
  anchorX_ = o.anchorX_;
  anchorY_ = o.anchorY_;
  opacity_ = o.opacity_;
  tint_ = o.tint_;
  blend_ = o.blend_;
  texture_ = o.texture_;
  effect_ = o.effect_;
  z_ = o.z_;
  tag_ = o.tag_;
  name_ = o.name_;
  besideList_ = o.besideList_;
  if (o.flags_ & Writes) {
    reserveQuads(o.quadCount_);
  } else {
    setQuads(o.quads_ ? o.quads_.get() : &o.quad_, o.quadCount_);
  }
  if (!o.touch_) return;
  touch_ = std::make_unique<TouchArea>();
  touch_->enabled = o.touch_->enabled;
  touch_->margin = o.touch_->margin;
}

Node::Node() = default;

Node::~Node() {
  Actions::stop(*this);
  for (auto& child : children_) child->parent_ = nullptr;  // somebody else may hold it
}

std::shared_ptr<Node> Node::copy() const { return std::shared_ptr<Node>(new Node(*this)); }

std::shared_ptr<Node> Node::clone() const {
  auto twin = copy();
  for (auto& child : children_) twin->insert(child->clone(), child->z_);
  twin->cloned(*this);
  return twin;
}

void Node::setRotation(float degrees) {
  degrees_ = degrees;
  Vec2 right = direction(-degrees);
  cos_ = right.x;
  sin_ = right.y;
  changed();
}

void Node::setVisible(bool visible) {
  if (visible == isVisible()) return;
  setFlag(Hidden, !visible);
  changed();
  restructure();
}

void Node::setCulled(bool on) {
  if (on == isCulled()) return;
  setFlag(Culled, on);
  if (!on) changed();
  restructure();
}

// A node that fits its children is shown so large that its 640 units are as wide as the screen. Its size tells what
// room the children have, in their own units.
void Node::setFitsChildren(bool on) {
  setFlag(FitsChildren, on);
  for (auto& child : children_) child->setFlag(Fitted, on);
  if (on) setSize(Screen::room());
  changed();
}

void Node::setZ(int z) {
  if (z == z_) return;
  z_ = z;
  if (!parent_) return;
  auto& all = parent_->children_;
  auto at = all.begin() + long(index());
  auto self = std::move(*at);
  all.erase(at);
  all.insert(std::upper_bound(all.begin(), all.end(), z, [](int v, auto& c) { return v < c->z_; }), std::move(self));
  restructure();
}

// ---- tree

size_t Node::index() const {
  auto& all = parent_->children_;
  auto at = std::find_if(all.begin(), all.end(), [this](auto& c) { return c.get() == this; });
  return size_t(at - all.begin());
}

void Node::insert(std::shared_ptr<Node> child, int z) {
  if (child->parent_) child->takeOut(false);
  child->z_ = z;
  child->parent_ = this;
  child->setFlag(Fitted, flags_ & FitsChildren);
  Node& added = *child;
  auto at = children_.end();
  if (!children_.empty() && children_.back()->z_ > z)
    at = std::upper_bound(children_.begin(), children_.end(), z, [](int v, auto& c) { return v < c->z_; });
  children_.insert(at, std::move(child));
  added.changed();
  restructure();
  if (isRunning()) added.enter();
}

std::shared_ptr<Node> Node::takeOut(bool stopAll) {
  if (!parent_) return shared_from_this();
  restructure();
  auto& all = parent_->children_;
  auto at = all.begin() + long(index());
  std::shared_ptr<Node> self = std::move(*at);
  all.erase(at);
  parent_ = nullptr;
  if (isRunning()) {
    exit();
    removed->push_back(self);
  }
  if (stopAll) cleanUp();
  return self;
}

void Node::removeFromParent() {
  if (parent_) takeOut(true);
}

std::shared_ptr<Node> Node::detach() { return takeOut(false); }

void Node::removeChildren() {
  while (!children_.empty()) children_.back()->takeOut(true);
}

void Node::moveTo(Node& parent, int z) { parent.insert(takeOut(false), z); }

Node* Node::child(std::string_view name) const {
  for (auto& child : children_)
    if (child->name_ == name) return child.get();
  return nullptr;
}

// The hooks of a node may add to and take from the very children that are walked here.
void Node::enter() {
  setFlag(Running, true);
  onEnter();
  tell(NodeEvent::Enter);
  for (auto& child : std::vector(children_))
    if (child->parent_ == this && !child->isRunning()) child->enter();
  tell(NodeEvent::EnterTransitionFinished);
}

void Node::exit() {
  tell(NodeEvent::ExitTransitionStarted);
  setFlag(Running, false);
  for (auto& child : std::vector(children_))
    if (child->parent_ == this && child->isRunning()) child->exit();
  onExit();
  tell(NodeEvent::Exit);
}

void Node::cleanUp() {
  stopActions();
  tell(NodeEvent::CleanUp);
  for (auto& child : std::vector(children_))
    if (child->parent_ == this) child->cleanUp();
}

void Node::listen(NodeEvent event, const Handler<void()>& call) { listeners_.emplace_back(event, call); }

void Node::tell(NodeEvent event) {
  if (listeners_.empty()) return;
  for (auto& [when, call] : std::vector(listeners_))
    if (when == event) call();
}

// ---- spaces

Transform Node::local() const {
  float fit = flags_ & FitsChildren ? Screen::fit() : 1;
  float sx = scaleX_ * fit;
  float sy = scaleY_ * fit;
  Transform m{cos_ * sx, sin_ * sx, -sin_ * sy, cos_ * sy, x_, y_};
  float ax = anchorX_ * width_;
  float ay = anchorY_ * height_;
  if (flags_ & PositionIsCorner) {
    m.tx += ax;
    m.ty += ay;
  }
  m.tx -= m.a * ax + m.c * ay;
  m.ty -= m.b * ax + m.d * ay;
  return m;
}

Transform Node::worldTransform() const {
  Transform m = local();
  for (const Node* p = parent_; p; p = p->parent_) m = p->local() * m;
  return m;
}

Rect Node::box() const {
  float fit = flags_ & FitsChildren ? Screen::fit() : 1;
  float w = width_ * scaleX_ * fit;
  float h = height_ * scaleY_ * fit;
  Rect r{x_ - anchorX_ * w, y_ - anchorY_ * h, w, h};
  if (w < 0) {
    r.x += w;
    r.width = -w;
  }
  if (h < 0) {
    r.y += h;
    r.height = -h;
  }
  return r;
}

Rect Node::worldBox() const { return worldTransform() * Rect{0, 0, width_, height_}; }

// ---- time

void Node::run(std::unique_ptr<Action> action, int tag) { Actions::start(*this, std::move(action), tag); }
void Node::stopActions() { Actions::stop(*this); }
bool Node::stopActions(int tag) { return Actions::stop(*this, tag); }

void Node::startUpdates() {
  setFlag(Updates, true);
  Actions::listForUpdates(*this);
}

// ---- drawing

void Node::setTexture(std::shared_ptr<Texture> texture) {
  if (texture == texture_) return;
  texture_ = std::move(texture);
  changed();
  restructure();
}

void Node::setBlend(Blend blend) {
  blend_ = blend;
  changed();
  restructure();
}

void Node::setEffect(std::shared_ptr<const ShaderEffect> effect) {
  effect_ = std::move(effect);
  restructure();
}

void Node::setQuads(const Quad* quads, size_t count) {
  if (count != quadCount_) {
    quadCount_ = uint32_t(count);
    quads_.reset(count > 1 ? new Quad[count] : nullptr);
    restructure();
  }
  std::copy_n(quads, count, quads_ ? quads_.get() : &quad_);
  changed();
}

void Node::reserveQuads(size_t quads) {
  setFlag(Writes, true);
  if (quads == quadCount_) return changed();
  quadCount_ = uint32_t(quads);
  quads_.reset();
  changed();
  restructure();
}

// ---- touch

void Node::onTouch(const Handler<void(const TouchEvent&)>& call) {
  setTouchEnabled(true);
  touch_->call = call;
  changed();
}

void Node::setTouchEnabled(bool on) {
  if (on == isTouchEnabled()) return;
  if (!touch_) touch_ = std::make_unique<TouchArea>();
  touch_->enabled = on;
  changed();
}

bool Node::isTouchEnabled() const { return touch_ && touch_->enabled; }

void Node::setBlocked(bool on) {
  setTouchEnabled(!on);
  if (!touch_) touch_ = std::make_unique<TouchArea>();
  touch_->isBlocked = on;
  changed();
}

void Node::setPressContext(PressContext context) {
  if (!touch_) touch_ = std::make_unique<TouchArea>();
  touch_->context = std::move(context);
  changed();
}

void Node::setTapSafe(bool on) {
  if (!touch_) touch_ = std::make_unique<TouchArea>();
  touch_->isSafe = on;
}

void Node::setTouchMargin(float width, float height) {
  if (!touch_) touch_ = std::make_unique<TouchArea>();
  touch_->margin = {width, height};
  changed();
}

void Node::watchTouches(const Handler<bool(const TouchEvent&)>& call) {
  if (!touch_) touch_ = std::make_unique<TouchArea>();
  touch_->watcher = call;
}

bool Node::hitTest(Vec2 world) const {
  Size margin = touch_ ? touch_->margin : Size{};
  Vec2 p = toLocal(world);
  return Rect{-margin.width / 2, -margin.height / 2, width_ + margin.width, height_ + margin.height}.contains(p);
}

void Node::touched(const TouchEvent& event) {
  if (event.kind == TouchEvent::Press) touch_->pressedFor = Purpose::of(*this);
  auto call = touch_->pressedFor.call;
  call(event);
}

// ---- what code knows of the node

Node* Node::lookUp(std::string_view path) const {
  const Node* at = this;
  while (at && !path.empty()) {
    std::string_view name = path.substr(0, path.find('/'));
    path.remove_prefix(std::min(path.size(), name.size() + 1));
    if (!name.empty()) at = const_cast<Node*>(at)->content().child(name);
  }
  return const_cast<Node*>(at);
}

void Node::reportMissing(const std::string& what) {
  reportFault(what);
  for (Node* node = this; node; node = node->parent_) node->setFlag(Lacks, true);
}

Node& Node::replaceMissing(Node& in, std::string_view path, Node* standIn) {
  in.reportMissing("no such widget in " + in.name() + ": " + std::string(path));
  standIn->setVisible(false);
  return in.addChild(std::shared_ptr<Node>(standIn));
}

void* Node::recordOf(const std::type_info& type) const {
  for (auto& [of, record] : records_)
    if (of == &type) return record.get();  // by address: two files may each have a Row, and these compare equal
  return nullptr;
}

void* Node::keep(const std::type_info& type, void* record, void (*drop)(void*)) {
  return records_.emplace_back(&type, std::shared_ptr<void>(record, drop)).second.get();
}
