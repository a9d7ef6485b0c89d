// Draws a layout file: look BagPanel 640x960 bag.png
// or several, one over the other: look RoleInfoPanel+ToolbarPanel 640x960 city.png
// "Gallery" shows every widget in each of its states.
#include <cstdio>
#include <cstdlib>
#include <sstream>

#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/scene/director.h"
#include "platform/scene/image_file.h"
#include "platform/scene/layout.h"
#include "platform/scene/screen.h"
#include "support/folders.h"

int main(int count, char** words) {
  int width = 640, height = 960;
  if (count < 4 || std::sscanf(words[2], "%dx%d", &width, &height) != 2) {
    std::fprintf(stderr, "look LAYOUT WIDTHxHEIGHT FILE.png\n");
    return 2;
  }
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  if (std::string reason = Director::open("look", width, height); !reason.empty()) {
    std::fprintf(stderr, "%s\n", reason.c_str());
    return 1;
  }
  Files::searchFirst(inSource("tests/look"));
  auto scene = std::make_shared<Node>();
  std::istringstream names(words[1]);
  for (std::string name; std::getline(names, name, '+');) {
    std::shared_ptr<Node> layout = Layout::load(name);
    Node& stage = scene->add<Node>();
    if (!layout->fillsScreen()) {  // popups and rows stand in the middle
      stage.fillScreen();
      layout->setPosition(stage.width() / 2, stage.height() / 2);
    }
    stage.addChild(layout);
  }
  Director::runScene(scene);
  Director::frame(0);
  bool saved = writePng(words[3], Director::shot());
  scene.reset();
  Director::close();
  return takeFaults().empty() && saved ? 0 : 1;
}
