#include "component/widget/top_popup.h"

#include "component/screen/game_layer.h"

Node& TopPopup::open(std::string_view layout) {
  Node& layer = GameLayer::current().getLayer(ModuleLayer::UI_TOP_LAYER);
  if (Node* last = layer.child(layout)) last->removeFromParent();
  Node& stage = layer.addChild(popUp(load(layout)), UI_Z_ORDER_12);
  Node& popup = stage.find(layout);
  // A damaged layout may lack the way out: then a tap beside it is one.
  if (!PanelFrame::isIn(popup))
    Taps::wire(*stage.child("dim"), handler(&stage, [&stage] { stage.removeFromParent(); }));
  return popup;
}
