#include "component/screen/blurred_screen.h"

#include "component/screen/game_layer.h"
#include "platform/scene/render_target.h"

Frame blurredScreen() {
  std::vector<Node*> layers;
  for (auto layer : {ModuleLayer::UI_1_LAYER, ModuleLayer::UI_2_LAYER, ModuleLayer::UI_3_LAYER})
    layers.push_back(&GameLayer::current().getLayer(layer));
  return blurredPicture(layers);
}
