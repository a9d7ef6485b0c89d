// The window, the running scene and the frame loop.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "platform/scene/node.h"

class DrawList;
class Renderer;
struct Image;

class Director {
 public:
  // Opens the window. A frame of 0 x 0 takes what fits the display. Returns the reason when it can't.
  static std::string open(const std::string& title, int width = 0, int height = 0);
  static void close();
  static bool isOpen();
  static void quit();  // ends loop()

  static void runScene(std::shared_ptr<Node> scene);  // replaces the running one, which ends
  static Node* scene();

  static void loop();                                    // until the window is closed
  static void frame(double seconds, bool drawn = true);  // one frame that takes `seconds` of real time
  static void draw();     // without the rest of a frame, and only if anything has changed
  static void prepare();  // what draw() does first: places widgets and fills textures
  // Calls once, just before the next picture: the time to place widgets whose sizes have changed.
  static void beforeDraw(const Handler<void()>& call);
  // Keeps the last frame on the screen until all pictures of the next one are painted, or for a moment at most.
  static void awaitPictures();
  static void onLowMemory(const Handler<void()>& call);  // what the phone warns of before it ends the client
  static void setFrameInterval(double seconds);
  static double frameInterval();
  static void setStatistics(bool shown);

  static Renderer& renderer();
  static const DrawList& drawList();  // of the last picture
  static Image shot();                // the last picture
};
