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
  // Opens the window. Without a width and a height, it gets the size that the player has given it last. Returns why it
  // can't be opened, or nothing.
  static std::string open(const std::string& title, int width = 0, int height = 0);
  static void close();
  static bool isOpen();
  static void quit();  // ends loop()

  static void runScene(std::shared_ptr<Node> scene);  // replaces the running one, which ends
  static Node* scene();

  static void loop();                        // runs frames until the window is closed
  static void frame(double seconds);         // one frame; docs/parts.md tells what it does
  static void undrawnFrame(double seconds);  // all of that but the picture, for tests and scripted play
  static void draw();                        // the picture alone, if anything has changed
  static void prepareToDraw();               // what draw() does first: places widgets and fills textures
  // Makes the call once, just before the next picture: the time to place widgets whose sizes have changed.
  static void beforeDraw(const Handler<void()>& call);
  // Keeps the last picture on the screen until all that the next one shows is painted, or for a moment at most.
  static void awaitPictures();
  // Calls when a phone warns that it has little memory left: next it would end the client.
  static void onLowMemory(const Handler<void()>& call);
  static void setFrameInterval(double seconds);
  static double frameInterval();
  static void showStatistics(bool on);  // in the window's title

  static Renderer& renderer();
  static const DrawList& drawList();  // of the last picture
  static Image shot();                // what is shown now, with all that has still to be painted

 private:
  static void runFrame(double seconds, bool isDrawn);
};
