#include "component/widget/social/ui_share_panel.h"

#include "game/proxy/player/role_proxy.h"
#include "platform/scene/node.h"

UISharePanel::UISharePanel(Node& layout) : TipPopup(layout, ClosedBy::TapBeside) {
  onTap(find("worldBtn"), &UISharePanel::onChannel, ChatChannel::WORLD);
  onTap(find("legionBtn"), &UISharePanel::onChannel, ChatChannel::LEGION);
}

void UISharePanel::show(Node& anchor, const ChatShareData& data) {
  UISharePanel& panel = open<UISharePanel>("UISharePanel");
  panel.data_ = data;
  panel.place(anchor);
}

// Places the popup towards the middle of the screen, above or below the button, with the arrow on the button.
void UISharePanel::place(const Node& anchor) {
  constexpr float gap = 16, edge = 10;
  Node& root = getPanelRoot();
  Node& screen = *root.parent();
  screen.find("dim")->setOpacity(0);
  Rect button = anchor.worldBox();
  Vec2 low = screen.toLocal({button.x + button.width / 2, button.y});
  Vec2 high = screen.toLocal({button.x + button.width / 2, button.top()});
  Size size = root.size();
  bool isBelow = low.y > screen.height() / 2;
  bool isRight = high.x > screen.width() / 2;
  float x = std::clamp(isRight ? high.x + 40 - size.width : high.x - 40, edge, screen.width() - size.width - edge);
  root.setAnchor(0, 0);
  root.setPosition(x, isBelow ? low.y - gap - size.height : high.y + gap);
  Node& arrow = find("arrow");
  arrow.setScale(0.7f, isBelow ? 0.7f : -0.7f);
  arrow.setPosition(high.x - x, isBelow ? size.height + 4 : -4);
}

void UISharePanel::onChannel(ChatChannel channel) {
  if (channel == ChatChannel::LEGION && !proxy<RoleProxy>().hasLegionOrSay()) return;
  data_.shareType = channel;
  if (proxy<ShareProxy>().shareInfoReq(data_)) close();
}
