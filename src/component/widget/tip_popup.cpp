#include "component/widget/tip_popup.h"

#include "component/screen/game_layer.h"
#include "platform/scene/node.h"

namespace {
constexpr int frontmost = 2000;
Node* stageOf(std::string_view layout) {
  return GameLayer::current().getLayer(ModuleLayer::UI_POP_LAYER).child(layout);
}
}  // namespace

Node& TipPopup::open(std::string_view layout) {
  Node* stage = stageOf(layout);
  if (!stage)
    stage = &GameLayer::current().getLayer(ModuleLayer::UI_POP_LAYER).addChild(popUp(load(layout)), frontmost);
  return *stage->child(layout);
}
bool TipPopup::isOpen(std::string_view layout) { return stageOf(layout); }
void TipPopup::close(std::string_view layout) {
  if (Node* stage = stageOf(layout)) stage->removeFromParent();
}

TipPopup::TipPopup(Node& layout, ClosedBy closedBy) : BasicComponent(layout) {
  auto closing = static_cast<void (TipPopup::*)()>(&TipPopup::close);
  onTap(*layout.parent()->child("dim"), closing);
  if (closedBy == ClosedBy::AnyTap) onTap(layout, closing);
  if (Node* closeBtn = layout.lookUp("top/closeBtn")) onTap(*closeBtn, closing);
}
void TipPopup::close() {
  onClose();
  getPanelRoot().parent()->removeFromParent();
}
