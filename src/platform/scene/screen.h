// What is seen. Every layout is made for a canvas of 640 x 960. On a frame up to 3:2 the whole canvas is shown. On a
// taller one 960 units of height fill it and the width seen is smaller: there a full-size layout is shown at the scale
// fit(), so that it is 640 units wide and as high as room() (Node::setFitsChildren). Widgets in it know only these
// units. World space, in which layers, maps and touches count, starts at the lower left corner of what is seen.
#pragma once
#include "platform/scene/geometry.h"

class Screen {
 public:
  static constexpr Size canvas{640, 960};

  static Size frame() { return frame_; }      // pixels
  static Size visible() { return visible_; }  // world units
  // What is seen, in the units of layouts.
  static Size room() { return {visible_.width / fit_, visible_.height / fit_}; }
  static float fit() { return fit_; }                                   // visible width / 640
  static float scale() { return 1 / fit_; }                             // 640 / visible width
  static Rect viewport() { return viewport_; }                          // whole pixels, from the lower left
  static float pixels() { return viewport_.height / visible_.height; }  // a world unit
  static float layoutPixels() { return pixels() * fit_; }               // a unit of a layout
  static Vec2 fromFrame(Vec2 pixel) {                                   // y down, as the system reports touches
    return {(pixel.x - viewport_.x) / pixels(), (frame_.height - pixel.y - viewport_.y) / pixels()};
  }

  // Windows count in points, on some phones of two or three pixels each; y down, too.
  static Vec2 fromWindow(Vec2 point) { return fromFrame(point * density_); }
  static Rect toWindow(const Rect& world) {
    float k = pixels() / density_;
    return {viewport_.x / density_ + world.x * k, (frame_.height - viewport_.y) / density_ - world.top() * k,
            world.width * k, world.height * k};
  }

  static void setFrame(Size pixels, float density = 1) {
    setWindow(pixels, density);
    takeShape();
  }
  // Layouts are made for one shape. When the window gets another one, what is seen keeps its own between bars, until all
  // of it is made anew.
  static void setWindow(Size pixels, float density = 1) {
    frame_ = pixels;
    density_ = density;
    place();
  }
  static bool hasWindowsShape() { return visible_ == shapeOf(frame_); }
  static void takeShape() {
    visible_ = shapeOf(frame_);
    fit_ = visible_.width / canvas.width;
    place();
  }

 private:
  static Size shapeOf(Size frame) {
    return frame.height / frame.width >= 1.5f ? Size{canvas.height * frame.width / frame.height, canvas.height}
                                              : canvas;
  }
  static void place() {
    float k = frame_.height / visible_.height;
    if (visible_.width * k > frame_.width + 0.5f) k = frame_.width / visible_.width;
    const Size shown{std::round(visible_.width * k), std::round(visible_.height * k)};
    viewport_ = {std::ceil((frame_.width - shown.width) / 2), std::ceil((frame_.height - shown.height) / 2),
                 shown.width, shown.height};
  }

  static inline Size frame_ = canvas, visible_ = canvas;
  static inline float fit_ = 1, density_ = 1;
  static inline Rect viewport_{0, 0, 640, 960};
};
