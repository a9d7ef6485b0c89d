// The layers of the screen, from back to front, and the mask that takes every touch while something must not be
// disturbed.
#pragma once
#include <memory>

#include "game/module_config.h"
#include "platform/core/handler.h"
#include "platform/scene/node.h"

class GameLayer : public Owner {
 public:
  explicit GameLayer(Node& scene);
  ~GameLayer();
  static GameLayer& current();

  Node& getLayer(ModuleLayer layer) { return *layers_[size_t(layer)]; }
  // The layer for messages and tips: that of the popups or, while a battle hides it, the one above.
  Node& getMessageLayer();
  // A node of the layer for what floats over the screens without a layout of its own. It counts in the same units as
  // layouts, so things are as large in it as they are there.
  Node& getScaledLayer(ModuleLayer layer);
  void setMask(bool on);
  static bool isMask();
  // What comes into sight comes whole, not picture by picture: the last frame stays until all pictures are there, or for
  // a moment at most. Taps, panels and popups see to this.
  static void awaitPictures();
  void hideAllLayerExcept(ModuleLayer a, ModuleLayer b);
  void resetLayers();  // shows all layers
  // Whether something must not be disturbed, or a popup stands over the screens.
  bool isBusy() const;
  void takeShape();  // fits the layers to the window, which has another shape now

 private:
  FollowsFinger onTouch(const TouchEvent& event);
  void showClick(Vec2 at);
  std::vector<Node*> layers_;
  Node* mask_;
  std::weak_ptr<Node> click_;  // the effect that plays where a finger went down
};
