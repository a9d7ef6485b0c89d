#include "component/widget/social/ui_share_panel.h"

#include "game/proxy/player/role_proxy.h"
#include "platform/scene/node.h"

UISharePanel::UISharePanel(Node& layout) : TipPopup(layout, ClosedBy::TapBeside) {
  onGuardedTap(find("worldBtn"), &UISharePanel::onChannel, ChatChannel::WORLD);
  onGuardedTap(find("legionBtn"), &UISharePanel::onChannel, ChatChannel::LEGION);
}

void UISharePanel::show(Node& anchor, const ChatShareData& data) {
  UISharePanel& panel = open<UISharePanel>("UISharePanel");
  panel.data_ = data;
  panel.place(anchor);
}

// Places the popup towards the middle of the screen, above or below the button, with the arrow on the button.
void UISharePanel::place(const Node& anchor) {
  constexpr float gap = 16, edge = 10;  // to the button and to the edges of the screen
  constexpr float arrowFromSide = 40, arrowOutside = 4, arrowScale = 0.7f;
  Node& root = getPanelRoot();
  Node& screen = *root.parent();
  screen.find("dim")->setOpacity(0);  // what is to be shared stays bright

  Rect button = anchor.worldBox();
  Vec2 low = screen.toLocal({button.x + button.width / 2, button.y});
  Vec2 high = screen.toLocal({button.x + button.width / 2, button.top()});

  Size size = root.size();
  bool isBelow = low.y > screen.height() / 2;
  bool isRight = high.x > screen.width() / 2;

  float wanted = isRight ? high.x + arrowFromSide - size.width : high.x - arrowFromSide;
  float x = std::clamp(wanted, edge, screen.width() - size.width - edge);
  root.setAnchor(0, 0);
  root.setPosition(x, isBelow ? low.y - gap - size.height : high.y + gap);

  Node& arrow = find("arrow");
  arrow.setScale(arrowScale, isBelow ? arrowScale : -arrowScale);
  arrow.setPosition(high.x - x, isBelow ? size.height + arrowOutside : -arrowOutside);
}

void UISharePanel::onChannel(ChatChannel channel) {
  if (channel == ChatChannel::LEGION && !proxy<RoleProxy>().hasLegionOrSay()) return;
  data_.shareType = channel;
  if (proxy<ShareProxy>().shareInfoReq(data_)) close();
}
