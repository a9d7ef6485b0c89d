// The scene graph: all that is on the screen, as a tree. Nodes own their children. What changes is marked, so that each
// frame visits only the branches in which something has changed (draw_list.h).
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
struct PressSubject;
struct ShaderEffect;
struct TouchArea;
struct TouchEvent;

// A watcher's answer to a press: whether it hears what else the finger does (Node::watchTouches).
using FollowsFinger = bool;

// A corner of a quad on the screen. u and v name the place in the texture, counted from its upper left corner: 65535 is
// its whole width or height.
struct Vertex {
  float x, y;
  uint16_t u, v;
  uint32_t color;  // premultiplied, ABGR
};

// The colour of one part of a node, which has a tint and an opacity of its own. `color` is what writeQuads() got.
inline uint32_t partColor(uint32_t color, Color tint, float opacity = 1) {
  auto channel = [=](int shift, int part) {
    return uint32_t(float(color >> shift & 255) * float(part) * opacity / 255) << shift;
  };
  return channel(0, tint.r) | channel(8, tint.g) | channel(16, tint.b) | channel(24, 255);
}

// A piece of a texture, and where it lies in the node.
struct Quad {
  float x, y, width, height;
  uint16_t u0, v0, u1, v1;  // left, upper, right and lower edge in the texture, as in Vertex
};

enum class Blend : uint8_t {
  Normal,
  Additive,  // brightens what lies beneath, as light does
  Erase,     // draws nothing, but takes away what lies under the clear parts of the picture
};

// What a widget beside a list is there for. Layouts say it with "besideList".
enum class BesideList : uint8_t {
  No,      // it has nothing to do with the list
  Empty,   // says that the list has no rows
  Rest,    // fills the room that the rows leave free
  Behind,  // a picture that is seen until rows lie over most of it
};

// What happens to a node, in this order.
enum class NodeEvent : uint8_t {
  Enter,            // it comes into the running scene
  ChildrenEntered,  // all of its children have come in, too
  ExitBegins,       // it is about to leave, with its children
  Exit,
  CleanUp,  // it doesn't come back
};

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
    markChanged();
  }
  void setPosition(float x, float y) { setPosition({x, y}); }
  void setX(float x) {
    x_ = x;
    markChanged();
  }
  void setY(float y) {
    y_ = y;
    markChanged();
  }

  float scaleX() const { return scaleX_; }
  float scaleY() const { return scaleY_; }
  float scale() const { return scaleX_; }
  void setScale(float s) { setScale(s, s); }
  void setScale(float sx, float sy) {
    scaleX_ = sx;
    scaleY_ = sy;
    markChanged();
  }

  float rotation() const { return degrees_; }
  void setRotation(float degrees);  // clockwise

  // The point of the node that lies on its position: 0,0 is its lower left corner, 1,1 its upper right one.
  Vec2 anchor() const { return {anchorX_, anchorY_}; }
  void setAnchor(float x, float y) {
    anchorX_ = x;
    anchorY_ = y;
    markChanged();
  }

  Size size() const { return {width_, height_}; }  // unscaled
  float width() const { return width_; }
  float height() const { return height_; }
  Vec2 middle() const { return {width_ / 2, height_ / 2}; }  // counted from its lower left corner, as children are
  virtual void setSize(Size s) {
    width_ = s.width;
    height_ = s.height;
    markChanged();
  }
  void setSize(float w, float h) { setSize(Size{w, h}); }

  // A hidden node hides its whole branch, but isVisible() tells only of the node's own setting.
  bool isVisible() const { return !(flags_ & Hidden); }
  bool isShown() const;  // it is in the running scene, and neither itself nor a node around it is hidden
  void setVisible(bool visible);

  int opacity() const { return opacity_; }
  void setOpacity(int opacity) {
    opacity_ = uint8_t(std::clamp(opacity, 0, 255));
    markChanged();
  }
  Color tint() const { return {uint8_t(tint_), uint8_t(tint_ >> 8), uint8_t(tint_ >> 16)}; }
  void setTint(Color c) {
    tint_ = uint32_t(c.r | c.g << 8 | c.b << 16);
    markChanged();
  }

  // Children with a higher z are drawn later, and those with one below 0 before their parent.
  int z() const { return z_; }
  void setZ(int z);

  const std::string& name() const { return name_; }
  void setName(std::string name) { name_ = std::move(name); }
  BesideList besideList() const { return besideList_; }
  void setBesideList(BesideList purpose) { besideList_ = purpose; }

  // ---- tree
  Node* parent() const { return parent_; }
  const std::vector<std::shared_ptr<Node>>& children() const { return children_; }  // in drawing order
  size_t index() const;  // among the parent's children; there must be a parent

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
  // Makes a T from the arguments and adds it.
  template <class T, class... A>
  T& add(A&&... arguments) {
    return addChild(std::make_shared<T>(std::forward<A>(arguments)...));
  }

  // Takes the node out for good: all actions in its branch end.
  void removeFromParent();
  // Takes the node out for a while: all actions in its branch stand still, and go on once it is added again.
  std::shared_ptr<Node> detach();
  void removeChildren();  // for good
  // Puts the node below another parent, while its actions go on.
  void moveTo(Node& parent, int z);
  void raise() { moveTo(*parent_, z()); }  // in front of all that has its z

  Node* child(std::string_view name) const;  // the first direct child of that name, or null
  bool isWithin(const Node& branch) const;   // it lies in the branch, or is its root
  // Copies the look and the children, but neither listeners nor running actions.
  std::shared_ptr<Node> clone() const;

  // ---- spaces
  Vec2 toWorld(Vec2 inside) const { return worldTransform() * inside; }
  Vec2 toLocal(Vec2 world) const { return worldTransform().inverse() * world; }
  Vec2 worldPosition() const { return parent_ ? parent_->toWorld(position()) : position(); }
  void setWorldPosition(Vec2 world) { setPosition(parent_ ? parent_->toLocal(world) : world); }
  Rect box() const;       // the node's rectangle in its parent's space, as if it weren't turned
  Rect worldBox() const;  // the smallest upright rectangle around the node, in world space
  Transform worldTransform() const;

  // From now on the position is that of the lower left corner, while the node still scales and turns about its anchor.
  // This is only for the game's layers, since box() still counts from the anchor.
  void placeByCorner() {
    setFlag(PositionIsCorner, true);
    markChanged();
  }

  // Makes the node the root of a full-size layout: as large as the screen, with 640 units from side to side (screen.h).
  void fillScreen();
  bool fillsScreen() const { return flags_ & FillsScreen; }

  // Children are cut at the node's edges. This works only for nodes that aren't turned.
  void setClipsChildren(bool on) {
    setFlag(ClipsChildren, on);
    markOrderChanged();
  }
  bool clipsChildren() const { return flags_ & ClipsChildren; }
  // On: the branch isn't drawn. Lists do this to what lies outside of their window.
  void setCulled(bool on);
  bool isCulled() const { return flags_ & Culled; }

  // ---- time
  // Actions (action.h) and updates run while the node is in the running scene, also when it is hidden.
  void run(std::unique_ptr<Action> action, int tag = -1);
  void stopActions();
  bool stopActions(int tag);  // returns whether one with this tag was running
  bool hasActions() const { return actions_ != nullptr; }
  // Pauses the node's own actions and updates, but not those of its children.
  void pause() { setFlag(Paused, true); }
  void resume() { setFlag(Paused, false); }
  bool isPaused() const { return flags_ & Paused; }

  void startUpdates();  // from now on each frame calls update()
  // On: update() is called only 20 times a second, in the same frames for all such nodes. Movements that never end are
  // smooth enough with that.
  void setUpdatesOnBeat(bool on) { setFlag(UpdatesOnBeat, on); }
  void stopUpdates() { setFlag(Updates, false); }

  bool isRunning() const { return flags_ & Running; }  // it is in the running scene
  void listen(NodeEvent event, const Handler<void()>& call);
  void beginScene() {  // the director runs this node and all below it
    enter();
    markOrderChanged();
  }
  void endScene() {
    exit();
    cleanUp();
  }
  // Nodes that were taken out of the running scene live on until the end of the frame, so that a button may close its
  // own screen. This lets go of them.
  static void releaseRemoved();
  const std::shared_ptr<void>& life();  // so that a node can own calls: handler(&node, ...)

  // ---- drawing
  const std::shared_ptr<Texture>& texture() const { return texture_; }
  void setTexture(std::shared_ptr<Texture> texture);
  void setQuads(const Quad* quads, size_t count);
  void setBlend(Blend blend);
  void setShaderEffect(std::shared_ptr<const ShaderEffect> effect);  // null: none

  // ---- touch (touch_area.h)
  // The node takes the fingers that go down on it, and nothing behind it sees them. A later handler replaces this one.
  void onTouch(const Handler<void(const TouchEvent&)>& call);
  void setTouchEnabled(bool on);  // off: fingers reach what lies behind the node
  void setPressable(bool on);     // off: a press does nothing, neither here nor behind the node
  bool isTouchEnabled() const;

  void setTouchMargin(float width, float height);  // makes the touched area this much larger than the node
  // Whether the point lies on the touched area. Hidden nodes answer, too.
  virtual bool hitTest(Vec2 world) const;
  // Null while the node has nothing to do with touches.
  const TouchArea* touchArea() const { return touch_.get(); }
  TouchArea* touchArea() { return touch_.get(); }

  // `subject` is what the player reads beside the node. If it changes while his finger is down, the press does nothing.
  void dropPressIfChanged(PressSubject subject);
  void setTapHarmless(bool on);  // on: a press decides nothing, it only shows or gives something
  // Hears of fingers anywhere on the screen, unless a node in front has taken them. To a press the handler answers
  // whether it follows the finger: if not, it hears no more of it.
  void watchTouches(const Handler<FollowsFinger(const TouchEvent&)>& call);

  // ---- what code knows of the node
  // A widget below, by names: Text& name = root.find("middle/nameTxt"). One that is missing or of another kind is a
  // fault, and a hidden stand-in takes its place.
  struct Found;
  [[nodiscard]] Found find(std::string_view path);
  template <class T>  // within an expression: root.find<Text>("nameTxt").setText(name)
  [[nodiscard]] T& find(std::string_view path);
  template <class T>  // this node itself, as the widget that it is: node.as<ListView>()
  [[nodiscard]] T& as() {
    return find<T>({});
  }
  Node* lookUp(std::string_view path) const;  // null when there is none, which is no fault
  void reportMissing(const std::string& what);
  bool isIncomplete() const { return flags_ & Incomplete; }  // something in its branch was reported missing
  // The node that holds what layouts put into this one: a container that scrolls has an inner node for that.
  virtual Node& content() { return *this; }
  // An object of the caller's class that belongs to the node: made from it at first use, destroyed with it, and not
  // cloned. With it code knows a row's widgets, or gives a node a behaviour:
  //   struct Row { Node& root; Text& name = root.find("nameTxt"); };      row.getOrAttach<Row>().name.setText(...)
  template <class T>
  T& getOrAttach() {
    void* object = findAttached(typeid(T));
    if (!object) {  // its constructor may attach other objects
      object = attach(typeid(T), new T{*this}, [](void* attached) { delete static_cast<T*>(attached); });
    }
    return *static_cast<T*>(object);
  }

 protected:
  Node(const Node& other);                                    // copies only the look
  virtual std::shared_ptr<Node> copyWithoutChildren() const;  // a node of the same class, without children
  virtual void onCloned(const Node& /*original*/) {}          // called on the copy, once it has its children
  virtual void onEnter() {}
  virtual void onExit() {}
  virtual void update(float) {}
  // Hears what a finger does that went down on the node or, for a container, that it has taken over (takesOver).
  virtual void handleTouch(const TouchEvent& event);
  // Containers that scroll tell here whether a finger that went down on something inside is now meant for them.
  virtual bool takesOver(const TouchEvent&) { return false; }

  // For nodes that draw more than pieces of a picture at fixed places, such as particles: from now on the node itself
  // writes this many quads in writeQuads(), each as four corners: lower left, lower right, upper left, upper right.
  // What it doesn't write isn't seen.
  void willWriteQuads(size_t quads);
  virtual void writeQuads(Vertex*, const Transform& /*world*/, uint32_t /*color*/) {}
  // Called on such nodes, if they are seen, before the draw order is laid out: the time to choose a texture. `pass`
  // counts how often an order was laid out.
  virtual void prepare(uint32_t /*pass*/) {}

  // To be called after each change of how the node looks, where it lies or what a touch on it does.
  void markChanged() {
    flags_ |= Changed;
    for (Node* p = parent_; p && !(p->flags_ & ChangedBelow); p = p->parent_) p->flags_ |= ChangedBelow;
  }
  // To be called after a change of what is drawn at all, in which order, with how many quads or which texture. Then it
  // isn't enough to write the corners anew.
  void markOrderChanged() {
    if (flags_ & Running) hasOrderChanged_ = true;
  }
  // Whether the node lies in a full-size layout, and so is drawn at the scale of layouts (screen.h).
  bool isInLayout() const { return parent_ && (parent_->fillsScreen() || parent_->isInLayout()); }

 private:
  friend class DrawList;
  friend class Actions;
  friend class Touch;
  enum Flag : uint16_t {
    Changed = 1,  // since the last frame
    ChangedBelow = 2,
    Hidden = 4,
    Culled = 8,
    ClipsChildren = 16,
    Running = 32,
    Paused = 64,
    Updates = 128,
    FillsScreen = 256,
    PositionIsCorner = 512,
    WritesQuads = 1024,       // in writeQuads(), instead of by setQuads()
    ListedForUpdates = 2048,  // Actions knows it
    UpdatesOnBeat = 4096,
    Incomplete = 8192,
  };
  void setFlag(Flag flag, bool on) { flags_ = uint16_t(on ? flags_ | flag : flags_ & ~flag); }
  void insert(std::shared_ptr<Node> child, int z);
  void enter();
  void exit();
  void cleanUp();
  void callListeners(NodeEvent event);
  Transform localTransform() const;
  TouchArea& makeTouchArea();                            // gives the one that is there, or a new one
  void* findAttached(const std::type_info& type) const;  // null when there is none
  void* attach(const std::type_info& type, void* object, void (*destroy)(void* object));
  static Node& replaceMissing(Node& root, std::string_view path, Node* standIn);

  static inline bool hasOrderChanged_ = true;
  // Counts how often a draw order was laid out. A GlyphPage that no text has used yet says 0, which must be older than
  // the last pass: so this doesn't begin at 0.
  static inline uint32_t pass_ = 2;

  // What each frame reads comes first, to lie close together. The opacity and tint that are "shown" include those of
  // the nodes around this one.
  Node* parent_ = nullptr;
  uint16_t flags_ = Changed;
  uint8_t opacity_ = 255, shownOpacity_ = 255;
  Blend blend_ = Blend::Normal;
  BesideList besideList_ = BesideList::No;
  float x_ = 0, y_ = 0, cos_ = 1, sin_ = 0, degrees_ = 0, scaleX_ = 1, scaleY_ = 1;
  uint32_t tint_ = 0xffffff, shownTint_ = 0xffffff;
  float width_ = 0, height_ = 0, anchorX_ = 0, anchorY_ = 0;
  Transform world_;
  uint32_t firstQuad_ = ~0u;  // index of its first quad in the draw list; ~0: never drawn
  uint32_t quadCount_ = 0;
  Quad quad_{};
  std::unique_ptr<Quad[]> quads_;  // replaces quad_ when there are several
  std::vector<std::shared_ptr<Node>> children_;
  std::shared_ptr<Texture> texture_;
  std::shared_ptr<const ShaderEffect> effect_;
  Action* actions_ = nullptr;

  int z_ = 0;
  std::string name_;
  std::unique_ptr<TouchArea> touch_;
  std::vector<std::pair<const std::type_info*, std::shared_ptr<void>>> attached_;
  std::vector<std::pair<NodeEvent, Handler<void()>>> listeners_;
  std::shared_ptr<void> life_;  // null until the node owns a call
};

// For use in the same expression alone (&&): the path may be gone after it.
struct Node::Found {
  Node& root;
  std::string_view path;  // from there

  template <class T>
  operator T&() && {
    if (T* node = dynamic_cast<T*>(root.lookUp(path))) return *node;
    return static_cast<T&>(replaceMissing(root, path, new T));
  }
  template <class T>
  T& getOrAttach() && {
    return root.find<Node>(path).getOrAttach<T>();
  }
  Node* operator->() && { return &root.find<Node>(path); }  // find("lock")->setVisible(false)
};
inline Node::Found Node::find(std::string_view path) { return {*this, path}; }

template <class T>
T& Node::find(std::string_view path) {
  return Found{*this, path};
}
