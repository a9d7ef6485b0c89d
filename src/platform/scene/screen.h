// What is seen of the game, in three kinds of units:
//
//   pixels         of the window
//   world units    in which layers, maps and touches count, from the lower left corner of what is seen
//   layout units   in which full-size layouts count (Node::fillScreen): always 640 from side to side
//
// Layouts are made for a canvas of 640 x 960, in the shape of a tablet. There both units are the same. A phone is
// taller: its height still is 960 world units, its width less than 640, so that full-size layouts are shown smaller and
// have more than 960 of their units in height.
#pragma once
#include "platform/scene/geometry.h"

class Screen {
 public:
  static constexpr Size canvas{640, 960};

  static Size window() { return window_; }  // pixels
  static Size size() { return size_; }      // world units
  static bool contains(Vec2 at) { return Rect{0, 0, size_.width, size_.height}.contains(at); }
  static Size layoutSize() { return {size_.width / layoutScale_, size_.height / layoutScale_}; }
  static float layoutScale() { return layoutScale_; }   // a layout unit in world units: 1 or, on phones, less
  static float tallness() { return 1 / layoutScale_; }  // layoutSize() is this many times as high as the canvas
  static Rect viewport() { return viewport_; }          // where the window shows the game: whole pixels, y up
  static float pixelsPerUnit() { return viewport_.height / size_.height; }
  static float pixelsPerLayoutUnit() { return pixelsPerUnit() * layoutScale_; }
  static Vec2 fromPixel(Vec2 pixel) {  // y down, as the system reports touches
    return {(pixel.x - viewport_.x) / pixelsPerUnit(), (window_.height - pixel.y - viewport_.y) / pixelsPerUnit()};
  }

  // Windows count in points, on some phones of two or three pixels each; y down, too.
  static Vec2 fromWindow(Vec2 point) { return fromPixel(point * pixelsPerPoint_); }
  static Rect toWindow(const Rect& world) {
    const float scale = pixelsPerUnit() / pixelsPerPoint_;
    const float left = viewport_.x / pixelsPerPoint_;
    const float bottom = (window_.height - viewport_.y) / pixelsPerPoint_;
    return {left + world.x * scale, bottom - world.top() * scale, world.width * scale, world.height * scale};
  }

  // Layouts are built for one shape of the screen. When the window gets another one, the game keeps its shape between
  // bars, until all of it is built anew: then it takes the window's shape.
  static void setWindow(Size pixels, float pixelsPerPoint = 1) {
    window_ = pixels;
    pixelsPerPoint_ = pixelsPerPoint;
    placeViewport();
  }
  static bool hasWindowsShape() { return size_ == sizeIn(window_); }
  static void takeShape() {
    size_ = sizeIn(window_);
    layoutScale_ = size_.width / canvas.width;
    placeViewport();
  }
  static void setWindowAndShape(Size pixels, float pixelsPerPoint = 1) {
    setWindow(pixels, pixelsPerPoint);
    takeShape();
  }

 private:
  static Size sizeIn(Size window) {
    const bool isPhone = window.height / window.width >= 1.5f;  // at least as tall as the canvas
    return isPhone ? Size{canvas.height * window.width / window.height, canvas.height} : canvas;
  }
  // In the middle of the window, as large as fits.
  static void placeViewport() {
    float scale = window_.height / size_.height;
    if (size_.width * scale > window_.width + 0.5f) scale = window_.width / size_.width;
    const Size shown{std::round(size_.width * scale), std::round(size_.height * scale)};
    viewport_ = {std::ceil((window_.width - shown.width) / 2), std::ceil((window_.height - shown.height) / 2),
                 shown.width, shown.height};
  }

  static inline Size window_ = canvas, size_ = canvas;
  static inline float layoutScale_ = 1, pixelsPerPoint_ = 1;
  static inline Rect viewport_{0, 0, 640, 960};
};
