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

namespace {

// Popups and rows stand in the middle of the screen.
void addTo(Node& scene, const std::shared_ptr<Node>& layout) {
  Node& stage = scene.add<Node>();
  if (!layout->fillsScreen()) {
    stage.fillScreen();
    layout->setPosition(stage.middle());
  }
  stage.addChild(layout);
}

}  // namespace

int main(int count, char** arguments) {
  int width = 640, height = 960;
  if (count < 4 || std::sscanf(arguments[2], "%dx%d", &width, &height) != 2) {
    std::fprintf(stderr, "look LAYOUT WIDTHxHEIGHT FILE.png\n");
    return 2;
  }

  const std::string whyNot = Director::open("look", width, height);
  if (!whyNot.empty()) {
    std::fprintf(stderr, "%s\n", whyNot.c_str());
    return 1;
  }

  Files::searchFirst(inSource("tests/look"));
  auto scene = std::make_shared<Node>();
  std::istringstream names(arguments[1]);
  for (std::string name; std::getline(names, name, '+');) addTo(*scene, Layout::load(name));

  Director::runScene(scene);
  Director::frame(0);
  const bool isSaved = writePng(arguments[3], Director::shot());
  scene.reset();
  Director::close();
  return isSaved && takeFaults().empty() ? 0 : 1;
}
