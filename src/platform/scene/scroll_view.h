// A window onto something larger that a finger drags. The content lies in inner(), whose origin is its lower left
// corner; its position runs from (view height - inner height) at the top to 0 at the bottom, and from 0 at the left to
// (view width - inner width).
#pragma once
#include "platform/scene/panel.h"

class ScrollView : public Panel {
 public:
  enum Direction : uint8_t { Vertical, Horizontal, Both };
  // ScrolledToBottom comes once for each arrival at the bottom, the right end of a horizontal view.
  enum Event : uint8_t { Scrolling, ScrolledToBottom };

  ScrollView();

  Direction direction() const { return direction_; }
  void setDirection(Direction direction) { direction_ = direction; }
  Node& inner() { return *inner_; }
  Node& content() override { return *inner_; }
  const Node& inner() const { return *inner_; }
  void setInnerSize(Size size);  // keeps the upper left corner in place; never smaller than the view
  void setSize(Size size) override;
  using Node::setSize;
  void setBounce(bool on) { bounce_ = on; }

  // At once. Percent counts from the top or the left.
  void jumpToTop() { jumpTo(0); }
  void jumpToBottom() { jumpTo(100); }
  void jumpTo(float percent);
  void scrollTo(float percent, float seconds);  // slows down towards the end; beyond 100 it stops there
  void stopScrolling();
  bool isGliding() const;  // so fast that a finger comes to stop it
  float percent();
  bool isAtBottom();        // also when everything fits
  virtual void layOut() {}  // places the content now, instead of with the next picture

  void onScroll(const Handler<void(Event)>& call) { scrolled_ = call; }

 protected:
  ScrollView(const ScrollView& o);
  std::shared_ptr<Node> copy() const override;
  void cloned(const Node& from) override;
  void touched(const TouchEvent& event) override;
  bool takesOver(const TouchEvent& event) override;
  void update(float seconds) override;
  virtual void innerMoved() {}  // before the listeners hear of it

  void moveInner(Vec2 to);

 private:
  Vec2 farthest() const;  // the inner position at the top and the right end
  Vec2 restAt(float percent);
  bool atEnd() const;
  Vec2 bounded(Vec2 at) const;
  Vec2 along(Vec2 v) const { return {direction_ == Vertical ? 0 : v.x, direction_ == Horizontal ? 0 : v.y}; }

  Node* inner_;
  Size wanted_;  // the inner size that was asked for
  Direction direction_ = Vertical;
  bool bounce_ = true, held_ = false;
  Vec2 speed_;  // units a second, while it glides
  Vec2 moved_;  // by the finger since lastMove_
  double lastMove_ = 0;
  Vec2 from_, to_;  // of a scroll that was asked for
  float passed_ = 0, seconds_ = 0;
  Handler<void(Event)> scrolled_;
};
