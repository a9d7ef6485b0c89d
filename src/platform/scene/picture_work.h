// The one thread beside the client's own: it paints and decodes pictures. What it has made is put into textures between
// frames, so much at a time that no frame is late.
//
// Where the clock is stepped by hand, every frame waits for its pictures: tests and scripted play see the same each time.
#pragma once
#include <functional>
#include <memory>

#include "platform/scene/texture.h"

class PictureWork {
 public:
  struct Order {
    std::weak_ptr<Texture> into;  // nothing is made for one that is gone
    int x, y;
    std::function<Image()> make;  // runs on the worker: it may use what it holds, files and paint, and nothing else
  };
  static void add(Order order);  // carried out one after another

  static void takeUp();  // between frames
  static void finish();  // waits for all
  static void stop();    // forgets what is left
  static bool isIdle();  // all pictures are there
};
