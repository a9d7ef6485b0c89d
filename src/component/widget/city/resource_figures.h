// What the player holds of the five resources, and how full his stores are: on a layout's widget with "resource res1" to
// res5.
//
//   ResourceFigures& resources = find("warehouseBtn").getOrAttach<ResourceFigures>();
//   resources.update();
#pragma once
#include "platform/scene/button.h"

class ResourceFigures {
 public:
  explicit ResourceFigures(Node& holder);  // made by getOrAttach()
  void update();

 private:
  struct Resource {
    Text& num;
    ProgressBar& bar;
  };
  std::vector<Resource> resources_;
};
