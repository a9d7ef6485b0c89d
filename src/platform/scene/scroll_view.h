// A window onto something larger, the inner node, that a finger drags. What is scrolled lies in that node. Its position
// is 0,0 when its lower left corner is seen; below 0 it shows what lies farther up or to the right.
#pragma once
#include "platform/scene/panel.h"

class ScrollView : public Panel {
 public:
  enum Direction : uint8_t { Vertical, Horizontal, Both };
  enum Event : uint8_t {
    Scrolling,
    ScrolledToBottom,  // once for each arrival there; in a horizontal view that is the right end
  };

  ScrollView();

  Direction direction() const { return direction_; }
  void setDirection(Direction direction) { direction_ = direction; }
  Node& inner() { return *inner_; }
  Node& content() override { return *inner_; }
  const Node& inner() const { return *inner_; }
  void setInnerSize(Size size);  // keeps the upper left corner in place; never smaller than the view
  void setSize(Size size) override;
  using Node::setSize;
  void setBounce(bool on) { bounces_ = on; }  // on: it can be dragged beyond its ends, and comes back

  // At once. Percent counts from the top or the left. More than 100 means the end, too.
  void jumpToTop() { jumpTo(0); }
  void jumpToBottom() { jumpTo(100); }
  void jumpTo(float percent);
  // Leaves this much of the content above what is seen or, in a horizontal view, to its left.
  void jumpPast(float length);
  void scrollTo(float percent, float seconds);  // slows down towards its goal
  void stopScrolling();
  bool isGliding() const;  // it moves so fast that a finger that comes down is meant to stop it
  float percent();
  // By how much the content is longer than what is seen of it.
  float hiddenLength() const;
  bool isAtBottom();        // true, too, when everything fits
  virtual void layOut() {}  // places the content at once, instead of before the next picture

  void onScroll(const Handler<void(Event)>& call) { onScroll_ = call; }

 protected:
  ScrollView(const ScrollView& o);
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void onCloned(const Node& from) override;
  void handleTouch(const TouchEvent& event) override;
  bool takesOver(const TouchEvent& event) override;
  void update(float seconds) override;
  virtual void onInnerMoved() {}  // called when the inner node has moved, before onScroll()'s call

  void moveInner(Vec2 to);

 private:
  Vec2 farthest() const;                 // the inner node's position at the top and the right end
  Vec2 positionAt(float percent) const;  // the inner node's
  bool isAtEnd() const;
  Vec2 bounded(Vec2 at) const;  // the closest position that shows nothing beyond the ends
  // The part of a movement that lies in the view's direction.
  Vec2 inDirection(Vec2 way) const {
    return {direction_ == Vertical ? 0 : way.x, direction_ == Horizontal ? 0 : way.y};
  }

  Node* inner_;
  Size wantedSize_;  // the inner size that was asked for; it may be smaller than the view
  Direction direction_ = Vertical;
  bool bounces_ = true;
  bool isHeld_ = false;     // by a finger
  Vec2 speed_;              // units a second, while it glides
  Vec2 moved_;              // by the finger since its speed was last measured
  double lastMeasure_ = 0;  // when that was (TouchEvent::when)
  // The movement that scrollTo() has started. A duration of 0 means that there is none.
  Vec2 from_, to_;
  float passed_ = 0, duration_ = 0;  // s
  Handler<void(Event)> onScroll_;
};
