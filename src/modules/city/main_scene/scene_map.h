// A ground that is larger than the screen: a finger drags it and lets it glide, two fingers zoom it, and a tap answers
// for the widget that lies there. Everything on it is a child of content().
#pragma once
#include <map>
#include <memory>
#include <vector>

#include "component/screen/tap.h"
#include "platform/core/handler.h"
#include "platform/scene/node.h"

class SceneMap : public Node {
 public:
  // Tiles in rows from the upper left, `columns` a row; they are named by number: "bg/scene/1_01" ...
  SceneMap(const std::string& tiles, int columns, int rows);

  Node& content() override { return *content_; }
  Size getMapSize() const { return content_->size(); }

  // `onTap` is called a moment after the tap, when the widget has darkened for it. The frontmost one wins.
  void addSceneTouchEvent(Node& widget, const Taps::Call& onTap);

  float getScale() const { return content_->scale(); }
  void setScale(float scale, Vec2 pivot);  // the ground under the pivot, a world point, stays there
  float getMapNewScale() const;            // for what keeps its size on the screen, more or less
  void moveToChild(const Node& child, const Handler<void()>& then = {});
  void runEnterAction(Vec2 centre, float fromScale, float toScale, float seconds);

  Handler<void(bool)> onHeld;  // a finger went down on the map, or the last one was lifted
  Handler<void()> onZoom;

 private:
  void onEnter() override;
  bool onTouch(const TouchEvent& event);
  void lift(const TouchEvent& event);
  void pinch(const TouchEvent& event);
  void glide(const TouchEvent& event);
  void hitTest(Vec2 at);
  Vec2 bounded(Vec2 position) const;
  void place(Vec2 position) { content_->setPosition(bounded(position)); }
  void zoom(float scale, Vec2 pivot);
  Vec2 middle() const { return {width() / 2, height() / 2}; }
  float minScale() const;

  Node* content_;
  std::vector<std::weak_ptr<Node>> places_;  // that answer taps
  std::map<int, Vec2> fingers_;              // on the map, two at most
  bool pinched_ = false;                     // since the first of them went down
  double began_ = 0, lastTap_ = -1e9;
};
