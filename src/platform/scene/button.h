// Buttons, tick boxes and bars.
#pragma once
#include <string>

#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

// A picture with a title. While it is held down it shows its pressed picture or, without one, gets darker.
class Button : public Sprite {
 public:
  Button();

  void setPictures(const Frame& normal, const Frame& pressed = {});
  const Frame& picture() const { return normalFrame_; }
  const Frame& pressedPicture() const { return pressedFrame_; }
  const std::string& text() const { return title().text(); }
  void setText(std::string_view text);
  Text& title() { return *title_; }
  const Text& title() const { return *title_; }
  void setSize(Size size) override;
  using Node::setSize;

 protected:
  Button(const Button&) = default;
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void onCloned(const Node& from) override;
  void handleTouch(const TouchEvent& event) override;

 private:
  void showPressed(bool on);
  void placeTitle();

  Frame normalFrame_, pressedFrame_;
  Text* title_;
  bool isPressed_ = false;
  Color tintBefore_;  // as it was before a press darkened the button
};

class CheckBox : public Sprite {
 public:
  CheckBox();

  void setPictures(const Frame& off, const Frame& on);
  const Frame& offPicture() const { return off_; }
  const Frame& onPicture() const { return on_; }
  bool isSelected() const { return isSelected_; }
  void setSelected(bool on);  // without the call of onChange()
  // Calls after each tap, and tells whether the box is ticked now.
  void onChange(const Handler<void(bool)>& call) { onChange_ = call; }
  bool hitTest(Vec2 world) const override;  // the words beside the box count as the box

 protected:
  CheckBox(const CheckBox& o) : Sprite(o), off_(o.off_), on_(o.on_), isSelected_(o.isSelected_) {}
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void handleTouch(const TouchEvent& event) override;

 private:
  Frame off_, on_;
  bool isSelected_ = false;
  Handler<void(bool)> onChange_;
};

// A picture that is shown up to a part of its length.
class ProgressBar : public Sprite {
 public:
  enum Edge : uint8_t { Left, Right, Bottom };

  float percent() const { return percent_; }  // what the bar shows now, even halfway through runTo()
  void setPercent(float percent);             // 0 to 100; less counts as 0, and more as 100
  // Shows how much of the whole the part is. The bar is full when the whole is 0.
  void setProgress(int64_t part, int64_t whole) {
    setPercent(whole > 0 ? float(100 * double(part) / double(whole)) : 100);
  }
  void runTo(float percent, float seconds = 0.2f);
  void setFirstEdge(Edge edge);  // where the bar begins

 protected:
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void showQuads(Quad* quads, size_t count) override;

 private:
  float percent_ = 100;
  Edge firstEdge_ = Left;
};

// A picture that is swept like a clock's face, from the top.
class Dial : public Sprite {
 public:
  float percent() const { return percent_; }
  void setPercent(float percent);  // 0 to 100, as with the bar
  void setClockwise(bool on);

 protected:
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void showQuads(Quad* quads, size_t count) override;
  void writeQuads(Vertex* out, const Transform& world, uint32_t color) override;

 private:
  Quad wholePicture_{};
  float percent_ = 100;
  bool isClockwise_ = true;
};
