#include "platform/scene/node.h"

#include "platform/core/characters.h"
#include "platform/core/fault.h"
#include "platform/core/until_restart.h"
#include "platform/scene/action.h"
#include "platform/scene/corners.h"
#include "platform/scene/screen.h"
#include "platform/scene/texture.h"
#include "platform/scene/touch_area.h"

namespace {
UntilRestart<std::vector<std::shared_ptr<Node>>> removed;
}  // namespace

void Node::releaseRemoved() {
  auto released = std::exchange(*removed, {});  // first the list is emptied: destroying these may remove further ones
}

Node::Node(const Node& other) : std::enable_shared_from_this<Node>() {
  flags_ = uint16_t(Changed | (other.flags_ & (Hidden | ClipsChildren | FillsScreen | PositionIsCorner)));
  x_ = other.x_;
  y_ = other.y_;
  scaleX_ = other.scaleX_;
  scaleY_ = other.scaleY_;
  degrees_ = other.degrees_;
  cos_ = other.cos_;
  sin_ = other.sin_;
  width_ = other.width_;
  height_ = other.height_;
  anchorX_ = other.anchorX_;
  anchorY_ = other.anchorY_;
  opacity_ = other.opacity_;
  tint_ = other.tint_;
  blend_ = other.blend_;
  texture_ = other.texture_;
  effect_ = other.effect_;
  z_ = other.z_;
  name_ = other.name_;
  besideList_ = other.besideList_;

  if (other.flags_ & WritesQuads) {
    willWriteQuads(other.quadCount_);
  } else {
    setQuads(other.quads_ ? other.quads_.get() : &other.quad_, other.quadCount_);
  }

  if (!other.touch_) return;
  touch_ = std::make_unique<TouchArea>();
  touch_->isSwitchedOn = other.touch_->isSwitchedOn;
  touch_->margin = other.touch_->margin;
}

Node::Node() = default;

Node::~Node() {
  Actions::stop(*this);
  for (auto& child : children_) child->parent_ = nullptr;  // code that holds a child may keep it alive
}

const std::shared_ptr<void>& Node::life() {
  if (!life_) life_ = std::make_shared<char>();
  return life_;
}

std::shared_ptr<Node> Node::copyWithoutChildren() const { return std::shared_ptr<Node>(new Node(*this)); }

std::shared_ptr<Node> Node::clone() const {
  auto twin = copyWithoutChildren();
  for (auto& child : children_) twin->insert(child->clone(), child->z_);
  twin->onCloned(*this);
  return twin;
}

void Node::setRotation(float degrees) {
  degrees_ = degrees;
  Vec2 right = direction(-degrees);
  cos_ = right.x;
  sin_ = right.y;
  markChanged();
}

void Node::setVisible(bool visible) {
  if (visible == isVisible()) return;
  setFlag(Hidden, !visible);
  markChanged();
  markOrderChanged();
}

bool Node::isShown() const {
  const Node* outer = this;
  while (outer && outer->isVisible()) outer = outer->parent_;
  const bool isAnyHidden = outer != nullptr;
  return !isAnyHidden && isRunning();
}

void Node::setCulled(bool on) {
  if (on == isCulled()) return;
  setFlag(Culled, on);
  if (!on) markChanged();
  markOrderChanged();
}

void Node::fillScreen() {
  setFlag(FillsScreen, true);
  setSize(Screen::layoutSize());
  markChanged();
}

// Where a child of this z belongs: after all others of the same z.
static auto placeFor(int z, const std::vector<std::shared_ptr<Node>>& children) {
  return std::upper_bound(children.begin(), children.end(), z, [](int own, auto& child) { return own < child->z(); });
}

void Node::setZ(int z) {
  if (z == z_) return;
  if (parent_) return moveTo(*parent_, z);
  z_ = z;
}

// ---- tree

size_t Node::index() const {
  auto& siblings = parent_->children_;
  auto place = std::find_if(siblings.begin(), siblings.end(), [this](auto& child) { return child.get() == this; });
  return size_t(place - siblings.begin());
}

void Node::insert(std::shared_ptr<Node> child, int z) {
  if (child->parent_) child->detach();
  child->z_ = z;
  child->parent_ = this;
  Node& added = *child;
  const bool isLast = children_.empty() || children_.back()->z_ <= z;  // as most are
  children_.insert(isLast ? children_.end() : placeFor(z, children_), std::move(child));

  added.markChanged();
  markOrderChanged();
  if (isRunning()) added.enter();
}

std::shared_ptr<Node> Node::detach() {
  if (!parent_) return shared_from_this();
  markOrderChanged();
  auto& siblings = parent_->children_;
  auto place = siblings.begin() + long(index());
  std::shared_ptr<Node> self = std::move(*place);
  siblings.erase(place);
  parent_ = nullptr;

  if (isRunning()) {
    exit();
    removed->push_back(self);
  }
  return self;
}

void Node::removeFromParent() {
  if (parent_) detach()->cleanUp();
}

void Node::removeChildren() {
  while (!children_.empty()) children_.back()->removeFromParent();
}

void Node::moveTo(Node& parent, int z) {
  if (parent_ != &parent) return parent.insert(detach(), z);

  // Among its siblings the node only changes its place. If it left the scene for that, an edit box in it would close.
  auto& siblings = parent.children_;
  auto oldPlace = siblings.begin() + long(index());
  auto self = std::move(*oldPlace);
  siblings.erase(oldPlace);
  siblings.insert(placeFor(z, siblings), std::move(self));
  z_ = z;
  markOrderChanged();
}

Node* Node::child(std::string_view name) const {
  for (auto& child : children_)
    if (child->name_ == name) return child.get();
  return nullptr;
}

bool Node::isWithin(const Node& branch) const {
  const Node* outer = this;
  while (outer && outer != &branch) outer = outer->parent_;
  return outer != nullptr;
}

// enter(), exit() and cleanUp() walk over a copy of the children: what they call may add children or take some away.
void Node::enter() {
  setFlag(Running, true);
  if (flags_ & Updates) Actions::listForUpdates(*this);
  onEnter();
  callListeners(NodeEvent::Enter);
  for (auto& child : std::vector(children_))
    if (child->parent_ == this && !child->isRunning()) child->enter();
  callListeners(NodeEvent::ChildrenEntered);
}

void Node::exit() {
  callListeners(NodeEvent::ExitBegins);
  setFlag(Running, false);
  for (auto& child : std::vector(children_))
    if (child->parent_ == this && child->isRunning()) child->exit();
  onExit();
  callListeners(NodeEvent::Exit);
}

void Node::cleanUp() {
  stopActions();
  callListeners(NodeEvent::CleanUp);
  for (auto& child : std::vector(children_))
    if (child->parent_ == this) child->cleanUp();
}

void Node::listen(NodeEvent event, const Handler<void()>& call) { listeners_.emplace_back(event, call); }

void Node::callListeners(NodeEvent event) {
  if (listeners_.empty()) return;
  for (auto& [awaited, call] : std::vector(listeners_))  // a copy, since a call may add a listener
    if (awaited == event) call();
}

// ---- spaces

Transform Node::localTransform() const {
  float layoutScale = flags_ & FillsScreen ? Screen::layoutScale() : 1;
  float sx = scaleX_ * layoutScale;
  float sy = scaleY_ * layoutScale;
  Transform transform{cos_ * sx, sin_ * sx, -sin_ * sy, cos_ * sy, x_, y_};

  float ax = anchorX_ * width_;
  float ay = anchorY_ * height_;
  if (flags_ & PositionIsCorner) {
    transform.tx += ax;
    transform.ty += ay;
  }
  transform.tx -= transform.a * ax + transform.c * ay;
  transform.ty -= transform.b * ax + transform.d * ay;
  return transform;
}

Transform Node::worldTransform() const {
  Transform transform = localTransform();
  for (const Node* outer = parent_; outer; outer = outer->parent_) transform = outer->localTransform() * transform;
  return transform;
}

Rect Node::box() const {
  float layoutScale = flags_ & FillsScreen ? Screen::layoutScale() : 1;
  float w = width_ * scaleX_ * layoutScale;
  float h = height_ * scaleY_ * layoutScale;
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
  if (isRunning()) Actions::listForUpdates(*this);  // or else it is listed when it comes into the scene
}

// ---- drawing

void Node::setTexture(std::shared_ptr<Texture> texture) {
  if (texture == texture_) return;
  texture_ = std::move(texture);
  markChanged();
  markOrderChanged();
}

void Node::setBlend(Blend blend) {
  blend_ = blend;
  markChanged();
  markOrderChanged();
}

void Node::setShaderEffect(std::shared_ptr<const ShaderEffect> effect) {
  effect_ = std::move(effect);
  markOrderChanged();
}

void Node::setQuads(const Quad* quads, size_t count) {
  if (count != quadCount_) {
    quadCount_ = uint32_t(count);
    quads_.reset(count > 1 ? new Quad[count] : nullptr);
    markOrderChanged();
  }
  std::copy_n(quads, count, quads_ ? quads_.get() : &quad_);
  markChanged();
}

void Node::willWriteQuads(size_t quads) {
  setFlag(WritesQuads, true);
  if (quads == quadCount_) return markChanged();
  quadCount_ = uint32_t(quads);
  quads_.reset();
  markChanged();
  markOrderChanged();
}

// ---- touch

TouchArea& Node::makeTouchArea() {
  if (!touch_) touch_ = std::make_unique<TouchArea>();
  return *touch_;
}

void Node::onTouch(const Handler<void(const TouchEvent&)>& call) {
  makeTouchArea().call = call;
  markChanged();
}

void Node::setTouchEnabled(bool on) {
  if (makeTouchArea().isSwitchedOn == on) return;
  touch_->isSwitchedOn = on;
  markOrderChanged();  // Touch notices that, even if the node takes no presses any more
}

bool Node::isTouchEnabled() const { return touch_ && touch_->isEnabled(); }

void Node::setPressable(bool on) {
  setTouchEnabled(on);
  makeTouchArea().isDead = !on;
  markChanged();
}

void Node::dropPressIfChanged(PressSubject subject) {
  makeTouchArea().subject = std::move(subject);
  markChanged();
}

void Node::setTapHarmless(bool on) { makeTouchArea().isHarmless = on; }

void Node::setTouchMargin(float width, float height) {
  makeTouchArea().margin = {width, height};
  markChanged();
}

void Node::watchTouches(const Handler<FollowsFinger(const TouchEvent&)>& call) { makeTouchArea().watcher = call; }

bool Node::hitTest(Vec2 world) const {
  const Rect area = touch_ ? touch_->around(size()) : Rect{0, 0, width_, height_};
  return area.contains(toLocal(world));
}

void Node::handleTouch(const TouchEvent& event) {
  if (event.kind == TouchEvent::Press) touch_->pressed = PressMeaning::of(*this);
  auto call = touch_->pressed.call;  // a copy, since the call may give the node another handler
  call(event);
}

// ---- what code knows of the node

Node* Node::lookUp(std::string_view path) const {
  const Node* node = this;
  while (node && !path.empty()) {
    std::string_view name = takeUntil(path, '/');
    if (!name.empty()) node = const_cast<Node*>(node)->content().child(name);
  }
  return const_cast<Node*>(node);
}

void Node::reportMissing(const std::string& what) {
  reportFault(what);
  for (Node* node = this; node; node = node->parent_) node->setFlag(Incomplete, true);
}

Node& Node::replaceMissing(Node& root, std::string_view path, Node* standIn) {
  root.reportMissing("no such widget in " + root.name() + ": " + std::string(path));
  standIn->setVisible(false);
  return root.addChild(std::shared_ptr<Node>(standIn));
}

void* Node::findAttached(const std::type_info& type) const {
  // Compares addresses: if two files each have a Row of their own, == would take one for the other.
  for (auto& [attachedType, object] : attached_)
    if (attachedType == &type) return object.get();
  return nullptr;
}

void* Node::attach(const std::type_info& type, void* object, void (*destroy)(void*)) {
  return attached_.emplace_back(&type, std::shared_ptr<void>(object, destroy)).second.get();
}
