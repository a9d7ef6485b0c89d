#include "component/widget/top_popup.h"

#include "component/screen/game_layer.h"
#include "framework/timer_manager.h"
#include "game/proxy/player/role_proxy.h"

Node& TopPopup::open(std::string_view layout) {
  Node& layer = GameLayer::current().getLayer(ModuleLayer::UI_TOP_LAYER);
  if (Node* last = layer.child(layout)) last->removeFromParent();
  Node& stage = layer.addChild(makePopup(load(layout)), UI_Z_ORDER_12);
  return stage.find(layout);
}

TopPopup::TopPopup(Node& layout) : BasicComponent(layout) {
  // A damaged layout may lack its close button. Then a tap beside the popup closes it.
  if (!PanelFrame::isIn(layout)) onTapBeside(&TopPopup::close);
  TimerManager::add(1000, handler(this, &TopPopup::update));
  MsgCenter::addEventListener(AppEvent::PROXY_GET_ROLE_INFO, handler(this, &TopPopup::close));  // a new login
}
