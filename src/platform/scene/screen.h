// What is seen. Every layout is made for a canvas of 640 x 960. On a frame up to 3:2 the whole canvas is shown. On a
// taller one 960 units of height fill it and the width seen is smaller: there a full-size layout keeps the height of
// what is seen, and each of its direct children is shown at the scale fit(), with its x times fit() and its y unchanged
// (Node::setFitsChildren). World space starts at the lower left corner of what is seen.
#pragma once
#include "platform/scene/geometry.h"

class Screen {
 public:
  static constexpr Size canvas{640, 960};

  static Size frame() { return frame_; }      // pixels
  static Size visible() { return visible_; }  // design units
  // What covers all that is seen, for a widget that is shown at the scale fit().
  static Size room() { return {visible_.width / fit_, visible_.height / fit_}; }
  static float fit() { return fit_; }                                   // visible width / 640
  static float scale() { return 1 / fit_; }                             // 640 / visible width
  static Rect viewport() { return viewport_; }                          // pixels, from the lower left
  static float pixels() { return viewport_.height / visible_.height; }  // a world unit
  static float layoutPixels() { return pixels() * fit_; }               // a unit of a full-size layout's children
  static Vec2 fromFrame(Vec2 pixel) {                                   // y down, as the system reports touches
    return {(pixel.x - viewport_.x) / pixels(), (frame_.height - pixel.y - viewport_.y) / pixels()};
  }

  static void setFrame(Size pixels) {
    frame_ = pixels;
    bool tall = pixels.height / pixels.width >= 1.5f;
    visible_ = tall ? Size{canvas.height * pixels.width / pixels.height, canvas.height} : canvas;
    fit_ = visible_.width / canvas.width;
    float k =
        tall ? pixels.height / canvas.height : std::min(pixels.width / canvas.width, pixels.height / canvas.height);
    Size shown{visible_.width * k, visible_.height * k};
    viewport_ = {(pixels.width - shown.width) / 2, (pixels.height - shown.height) / 2, shown.width, shown.height};
  }

 private:
  static inline Size frame_ = canvas, visible_ = canvas;
  static inline float fit_ = 1;
  static inline Rect viewport_{0, 0, 640, 960};
};
