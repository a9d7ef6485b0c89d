#include "component/widget/events/ui_other_icon.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "platform/scene/layout.h"
#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

namespace {
constexpr float kLeastBadge = 23, kTextMargin = 6;  // widths; both margins together
}

UIOtherIcon::UIOtherIcon(Node& holder) : root_(holder.addChild(Layout::make("otherIcon"))) {
  root_.setPosition(holder.middle());
}

void UIOtherIcon::updateData(const OtherIconInfo& info) {
  Sprite& frame = root_.find("frame");
  Sprite& picture = root_.find("iconImg");
  Sprite& badge = root_.find("numBg");

  TextureManager::updateImageView(frame, fmt::format("images/newGui1/IconPinZhi{}.png", info.color));
  TextureManager::updateImageView(picture, fmt::format("images/pullBarActivity/0{}.png", info.typeid_));

  badge.setVisible(info.num > 0);
  if (info.num <= 0) return;

  TextureManager::updateImageView(badge, fmt::format("images/newGui2/Frame_prop_box_{}.png", info.color));
  Text& num = badge.find("txt");
  num.setText(std::to_string(info.num));
  badge.setSize(std::max(kLeastBadge, num.width() + kTextMargin), badge.height());
  num.setPosition(badge.middle());
}
