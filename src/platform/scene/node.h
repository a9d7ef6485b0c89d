// The scene graph. A node keeps its place in one vertex array; a change marks the node and, once, its ancestors, and
// a frame visits marked branches only (see draw_list.h). The tree owns its nodes.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/core/color.h"
#include "platform/core/handler.h"
#include "platform/scene/geometry.h"

class Action;
class Texture;
struct ShaderEffect;
struct PressContext;
struct TouchArea;
struct TouchEvent;

struct Vertex {
  float x, y;
  uint16_t u, v;
  uint32_t color;  // premultiplied, ABGR
};

// A node's colour, as writeQuads() gets it, for a part of it that has a tint and an opacity of its own.
inline uint32_t mixed(uint32_t color, Color tint, float opacity = 1) {
  auto channel = [=](int shift, int part) {
    return uint32_t(float(color >> shift & 255) * float(part) * opacity / 255) << shift;
  };
  return channel(0, tint.r) | channel(8, tint.g) | channel(16, tint.b) | channel(24, 255);
}

// A piece of a texture in a node's own space.
struct Quad {
  float x, y, width, height;
  uint16_t u0, v0, u1, v1;  // v0 is the upper edge
};

enum class Blend : uint8_t { Normal, Additive, Erase };  // Erase: what is there, times the opacity of what is drawn

// What a widget beside a list shows: that the list has no rows, a scene in what the rows leave free, or a picture that is
// seen until rows lie over most of it.
enum class BesideList : uint8_t { No, Empty, Rest, Behind };

enum class NodeEvent : uint8_t { Enter, EnterTransitionFinished, ExitTransitionStarted, Exit, CleanUp };

class Node : public std::enable_shared_from_this<Node> {
 public:
  Node();
  virtual ~Node();
  Node& operator=(const Node&) = delete;

  // ---- place and look
  Vec2 position() const { return {x_, y_}; }
  float x() const { return x_; }
  float y() const { return y_; }
  void setPosition(Vec2 p) {
    x_ = p.x;
    y_ = p.y;
    changed();
  }
  void setPosition(float x, float y) { setPosition({x, y}); }
  void setX(float x) {
    x_ = x;
    changed();
  }
  void setY(float y) {
    y_ = y;
    changed();
  }

  float scaleX() const { return scaleX_; }
  float scaleY() const { return scaleY_; }
  float scale() const { return scaleX_; }
  void setScale(float s) { setScale(s, s); }
  void setScale(float sx, float sy) {
    scaleX_ = sx;
    scaleY_ = sy;
    changed();
  }

  float rotation() const { return degrees_; }  // degrees, clockwise
  void setRotation(float degrees);

  Vec2 anchor() const { return {anchorX_, anchorY_}; }  // the part of the size that lies on the position
  void setAnchor(float x, float y) {
    anchorX_ = x;
    anchorY_ = y;
    changed();
  }

  Size size() const { return {width_, height_}; }  // unscaled
  float width() const { return width_; }
  float height() const { return height_; }
  virtual void setSize(Size s) {
    width_ = s.width;
    height_ = s.height;
    changed();
  }
  void setSize(float w, float h) { setSize(Size{w, h}); }

  bool isVisible() const { return !(flags_ & Hidden); }  // the node's own flag; a hidden node hides its branch
  void setVisible(bool visible);

  int opacity() const { return opacity_; }
  void setOpacity(int opacity) {
    opacity_ = uint8_t(std::clamp(opacity, 0, 255));
    changed();
  }
  Color tint() const { return {uint8_t(tint_), uint8_t(tint_ >> 8), uint8_t(tint_ >> 16)}; }
  void setTint(Color c) {
    tint_ = uint32_t(c.r | c.g << 8 | c.b << 16);
    changed();
  }

  int z() const { return z_; }
  void setZ(int z);
  const std::string& name() const { return name_; }
  void setName(std::string name) { name_ = std::move(name); }
  int tag() const { return tag_; }
  void setTag(int tag) { tag_ = tag; }
  BesideList besideList() const { return besideList_; }
  void setBesideList(BesideList what) { besideList_ = what; }

  // ---- tree
  Node* parent() const { return parent_; }
  const std::vector<std::shared_ptr<Node>>& children() const { return children_; }  // in drawing order
  size_t index() const;                                                             // among the parent's children
  template <class T>
  T& addChild(std::shared_ptr<T> child, int z) {
    T& added = *child;
    insert(std::move(child), z);
    return added;
  }
  template <class T>
  T& addChild(std::shared_ptr<T> child) {
    int z = child->z();
    return addChild(std::move(child), z);
  }
  template <class T, class... A>
  T& add(A&&... arguments) {  // makes the child, too
    return addChild(std::make_shared<T>(std::forward<A>(arguments)...));
  }
  void removeFromParent();         // what runs in the branch stops
  std::shared_ptr<Node> detach();  // what runs in the branch stands still, and goes on once it is added again
  void removeChildren();
  void moveTo(Node& parent, int z);          // keeps everything running
  Node* child(std::string_view name) const;  // the first direct child of that name
  std::shared_ptr<Node> clone() const;       // look and children; no listeners, no running actions

  // ---- spaces
  Vec2 toWorld(Vec2 inside) const { return worldTransform() * inside; }
  Vec2 toLocal(Vec2 world) const { return worldTransform().inverse() * world; }
  Vec2 worldPosition() const { return parent_ ? parent_->toWorld(position()) : position(); }
  void setWorldPosition(Vec2 world) { setPosition(parent_ ? parent_->toLocal(world) : world); }
  Rect box() const;       // in the parent's space, own scale included, rotation left out
  Rect worldBox() const;  // upright rectangle around what the size covers on the screen
  Transform worldTransform() const;

  // A layer's position is its lower left corner, while it scales and turns about its anchor.
  void setPositionIsCorner(bool on) {
    setFlag(PositionIsCorner, on);
    changed();
  }
  // The root of a full-size layout: its children keep the shape they have on the 640 x 960 canvas. See screen.h.
  void setFitsChildren(bool on);
  bool fitsChildren() const { return flags_ & FitsChildren; }
  // Children are cut at the node's edges (upright ones only).
  void setClipsChildren(bool on) {
    setFlag(Clips, on);
    restructure();
  }
  bool clipsChildren() const { return flags_ & Clips; }
  // Left out of drawing, for containers that know what lies outside of their window.
  void setCulled(bool on);
  bool isCulled() const { return flags_ & Culled; }

  // ---- time
  // Actions (action.h) and updates run while the node is in the running scene, also when it is hidden.
  void run(std::unique_ptr<Action> action, int tag = -1);
  void stopActions();
  bool stopActions(int tag);  // whether there was one
  bool hasActions() const { return actions_ != nullptr; }
  void pause() { setFlag(Paused, true); }  // this node's own actions and updates
  void resume() { setFlag(Paused, false); }
  bool isPaused() const { return flags_ & Paused; }
  void startUpdates();                                            // update() every frame
  void setUpdatesOnBeat(bool on) { setFlag(UpdatesOnBeat, on); }  // or 20 times a second: enough for what never ends
  void stopUpdates() { setFlag(Updates, false); }
  bool isRunning() const { return flags_ & Running; }  // in the running scene
  void listen(NodeEvent event, const Handler<void()>& call);
  void begin() {  // as the running scene; by the director
    enter();
    restructure();
  }
  void end() {
    exit();
    cleanUp();
  }
  std::weak_ptr<void> life() { return weak_from_this(); }  // so that a node can own calls: handler(&node, ...)

  // ---- drawing
  const std::shared_ptr<Texture>& texture() const { return texture_; }
  void setTexture(std::shared_ptr<Texture> texture);
  void setQuads(const Quad* quads, size_t count);
  void setBlend(Blend blend);
  void setEffect(std::shared_ptr<const ShaderEffect> effect);  // outline, brightness or blur; none = plain

  // ---- touch (touch_area.h)
  // The node takes the fingers that go down on it, and nothing behind it sees them. A later handler replaces this one.
  void onTouch(const Handler<void(const TouchEvent&)>& call);
  void setTouchEnabled(bool on);
  void setBlocked(bool on);  // TouchArea
  bool isTouchEnabled() const;
  void setTouchMargin(float width, float height);  // makes the touched area this much larger than the node
  bool hitTest(Vec2 world) const;                  // also of a hidden node
  const TouchArea* touchArea() const { return touch_.get(); }
  TouchArea* touchArea() { return touch_.get(); }
  void setPressContext(PressContext context);
  void setTapSafe(bool on);  // TouchArea
  // Hears of fingers anywhere on the screen, unless a node in front has taken them. A handler that answers false to a
  // press hears no more of that finger.
  void watchTouches(const Handler<bool(const TouchEvent&)>& call);

  // ---- what code knows of the node
  // A widget below, by names: Text& name = root.find("middle/nameTxt"). One that is missing or of another kind is a
  // fault, and a hidden stand-in takes its place.
  struct Found;
  [[nodiscard]] Found find(std::string_view path);
  template <class T>  // within an expression: root.find<Text>("nameTxt").setText(name)
  [[nodiscard]] T& find(std::string_view path);
  Node* lookUp(std::string_view path) const;  // none when there is none
  void reportMissing(const std::string& what);
  bool isWhole() const { return !(flags_ & Lacks); }  // nothing was reported missing in it
  virtual Node& content() { return *this; }   // where a container that scrolls holds its children
  // A record of the caller's, made from the node at first use. It dies with the node and is never cloned:
  //   struct Row { Node& root; Text& name = root.find("nameTxt"); };      row.as<Row>().name.setText(...)
  template <class T>
  T& as() {
    void* record = recordOf(typeid(T));
    if (!record) {  // its constructor may give this node other records
      record = keep(typeid(T), new T{*this}, [](void* one) { delete static_cast<T*>(one); });
    }
    return *static_cast<T*>(record);
  }

 protected:
  Node(const Node& other);                     // the look alone
  virtual std::shared_ptr<Node> copy() const;  // of the same class, without children
  virtual void cloned(const Node&) {}          // the children are in place now
  virtual void onEnter() {}
  virtual void onExit() {}
  virtual void update(float) {}
  // Hears of a finger that went down on the node or, for a container, that it has taken over (see takesOver).
  virtual void touched(const TouchEvent& event);
  // For what scrolls: whether a finger that went down on something inside is now meant for the container.
  virtual bool takesOver(const TouchEvent&) { return false; }

  // For nodes whose corners move one by one (particles, skeletons): reserves `quads` places and fills them by hand,
  // four corners each in the order lower left, lower right, upper left, upper right. Unused ones stay empty.
  void reserveQuads(size_t quads);
  // Called for nodes that are seen before the draw order is laid out: the time to choose a texture. `pass` counts up.
  virtual void prepare(uint32_t /*pass*/) {}
  virtual void writeQuads(Vertex*, const Transform&, uint32_t /*color*/) {}

  void changed() {
    flags_ |= Self;
    for (Node* p = parent_; p && !(p->flags_ & Below); p = p->parent_) p->flags_ |= Below;
  }
  void restructure() {
    if (flags_ & Running) structureChanged_ = true;
  }
  bool isFitted() const {  // shown at the scale Screen::fit()
    return flags_ & Fitted || (parent_ && parent_->isFitted());
  }

 private:
  friend class DrawList;
  friend class Actions;
  friend class Touch;
  enum Flag : uint16_t {
    Self = 1,   // changed since the last frame
    Below = 2,  // something below has changed
    Hidden = 4,
    Culled = 8,
    Clips = 16,
    Running = 32,
    Paused = 64,
    Updates = 128,
    Fitted = 256,
    FitsChildren = 512,
    PositionIsCorner = 1024,
    Writes = 2048,
    Listed = 4096,  // in the list of updated nodes
    UpdatesOnBeat = 8192,
    Lacks = 16384,
  };
  void setFlag(Flag f, bool on) { flags_ = uint16_t(on ? flags_ | f : flags_ & ~f); }
  void insert(std::shared_ptr<Node> child, int z);
  std::shared_ptr<Node> takeOut(bool stopAll);
  void enter();
  void exit();
  void cleanUp();
  void tell(NodeEvent event);
  Transform local() const;
  void* recordOf(const std::type_info& type) const;  // none while there is none
  void* keep(const std::type_info& type, void* record, void (*drop)(void* record));
  static Node& replaceMissing(Node& in, std::string_view path, Node* standIn);

  static inline bool structureChanged_ = true;
  static inline uint32_t pass_ = 2;

  // What a frame reads, first.
  Node* parent_ = nullptr;
  uint16_t flags_ = Self;
  uint8_t opacity_ = 255, shownOpacity_ = 255;
  Blend blend_ = Blend::Normal;
  BesideList besideList_ = BesideList::No;
  float x_ = 0, y_ = 0, cos_ = 1, sin_ = 0, degrees_ = 0, scaleX_ = 1, scaleY_ = 1;
  uint32_t tint_ = 0xffffff, shownTint_ = 0xffffff;
  float width_ = 0, height_ = 0, anchorX_ = 0, anchorY_ = 0;
  Transform world_;
  uint32_t firstQuad_ = ~0u;  // place in the vertex array
  uint32_t quadCount_ = 0;
  Quad quad_{};
  std::unique_ptr<Quad[]> quads_;  // when there are more than one
  std::vector<std::shared_ptr<Node>> children_;
  std::shared_ptr<Texture> texture_;
  std::shared_ptr<const ShaderEffect> effect_;
  Action* actions_ = nullptr;

  int z_ = 0, tag_ = -1;
  std::string name_;
  std::unique_ptr<TouchArea> touch_;
  std::vector<std::pair<const std::type_info*, std::shared_ptr<void>>> records_;
  std::vector<std::pair<NodeEvent, Handler<void()>>> listeners_;
};

struct Node::Found {
  Node& in;
  std::string_view path;

  template <class T>
  operator T&() const {
    if (T* node = dynamic_cast<T*>(in.lookUp(path))) return *node;
    return static_cast<T&>(replaceMissing(in, path, new T));
  }
  template <class T>
  T& as() const {  // the widget's record
    Node& node = *this;
    return node.as<T>();
  }
  Node* operator->() const { return &static_cast<Node&>(*this); }  // find("lock")->setVisible(false)
};
inline Node::Found Node::find(std::string_view path) { return {*this, path}; }

template <class T>
T& Node::find(std::string_view path) {
  return find(path);
}
