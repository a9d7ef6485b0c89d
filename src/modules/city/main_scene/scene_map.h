// The home city's ground: two fingers zoom it, too, and a tap presses the widget that lies there. Everything on it is a
// child of content().
#pragma once
#include <memory>
#include <vector>

#include "component/screen/tap.h"
#include "component/widget/drag_map.h"
#include "platform/scene/action.h"

class SceneMap : public DragMap {
 public:
  // Tiles in rows from the upper left, `columns` a row; they are named by number: "bg/scene/1_01" ...
  SceneMap(const std::string& tiles, int columns, int rows, float maxScale = 1);

  Node& content() override { return *content_; }
  Size getMapSize() const { return content_->size(); }

  // `onTap` is called a moment after the tap, when the widget has darkened for it. The frontmost one wins.
  void addSceneTouchEvent(Node& widget, const Taps::Call& onTap);

  float getScale() const { return content_->scale(); }
  // The ground under the pivot, a point in world coordinates, stays where it is.
  void setScale(float scale, Vec2 pivot);
  // The scale for things on the map that are to keep their size on the screen, more or less.
  float getMapNewScale() const;
  void moveToChild(const Node& child, const Handler<void()>& then = {});
  void runEnterAction(Vec2 centre, float fromScale, float toScale, float seconds);

  Handler<void()> onZoom;

 private:
  void onEnter() override;
  bool stopMoving() override;
  void drag(Vec2 by) override { place(content_->position() + by); }
  void pinch(float factor, Vec2 around) override { setScale(getScale() * factor, around); }
  Vec2 glide(Vec2 distance) override;
  void tap(Vec2 at) override;
  ActionPtr moveBy(float seconds, Vec2 distance);
  Vec2 bounded(Vec2 position) const;
  void place(Vec2 position) { content_->setPosition(bounded(position)); }
  void zoom(float scale, Vec2 pivot);
  float minScale() const;

  Node* content_;
  float maxScale_;
  std::vector<std::weak_ptr<Node>> tapTargets_;  // widgets that answer taps
  double lastTap_ = -1e9;                        // s, when the map was last tapped
  const Node* lastHit_ = nullptr;                // the widget that was under that tap
};
