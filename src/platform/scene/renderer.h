// Puts draw lists on the screen or into a picture. OpenGL ES 2.
#pragma once
#include <cstdint>
#include <memory>

#include "platform/scene/draw_calls.h"

class Texture;
struct Image;

class Renderer {
 public:
  Renderer();  // needs the window's context
  ~Renderer();
  void draw(const DrawList& list);  // its textures must be loaded (Director::prepareToDraw)
  // Draws what lies in the area, in world units, on top of what the texture holds.
  void drawInto(Texture& target, const DrawList& list, const Rect& area);
  // A picture of the screen. It is drawn anew into a texture: windows don't keep what they have shown, and some that
  // have grown would give a part of it.
  Image shot(const DrawList& list);
  int drawCalls() const { return drawCalls_; }  // of the last picture
  int pictures() const { return pictures_; }    // how many were drawn for the screen so far

 private:
  struct Programs;
  // Draws the area of the world onto the part `viewport` of the target, which counts in pixels.
  void drawArea(const DrawList& list, const Rect& area, const Rect& viewport, bool isFlipped);
  std::unique_ptr<Programs> programs_;
  DrawCalls calls_;
  uint32_t vertexBuffer_ = 0, indexBuffer_ = 0;  // the graphics library's
  int drawCalls_ = 0, pictures_ = 0;
};
