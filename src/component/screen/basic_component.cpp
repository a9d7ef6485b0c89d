#include "component/screen/basic_component.h"

#include "component/screen/game_layer.h"
#include "component/screen/texture_manager.h"
#include "platform/scene/button.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/layout.h"
#include "platform/scene/touch.h"

namespace {
constexpr int kDimOpacity = 158;   // of 255
constexpr float kTitleAbove = 24;  // the height by which a popup's title stands out above the popup
constexpr float kHalfThumb = 60;   // half of the height that a thumb covers
}  // namespace

std::shared_ptr<Node> BasicComponent::load(std::string_view layout) {
  for (const std::string& key : Layout::textures(layout)) TextureManager::addTextureKey2TopModule(key);
  return Layout::load(layout);
}

namespace {

bool hasInput(const Node& node) {
  return dynamic_cast<const EditBox*>(&node) ||
         std::ranges::any_of(node.children(), [](const auto& child) { return hasInput(*child); });
}

// A touch beside a popup presses its close button, unless the player writes in it: a slip would lose his words.
void pressClose(Node& popup) {
  Node* closeBtn = popup.lookUp("top/closeBtn");
  if (closeBtn && closeBtn->isVisible() && closeBtn->isTouchEnabled() && !hasInput(popup)) Taps::press(*closeBtn);
}

}  // namespace

std::shared_ptr<Node> BasicComponent::makePopup(std::shared_ptr<Node> layout) {
  auto stage = std::make_shared<Node>();
  stage->setName(layout->name());
  stage->fillScreen();
  Panel& dim = stage->add<Panel>(stage->size(), color(0x0c0705), kDimOpacity);
  dim.setName("dim");
  Taps::wire(dim, handler(layout.get(), [popup = layout.get()] { pressClose(*popup); }), {.mute = true});

  layout->setPosition(stage->middle());
  stage->addChild(std::move(layout));
  GameLayer::awaitPictures();
  return stage;
}

void BasicComponent::setText(std::string_view path, std::string_view text) const {
  if (auto* button = dynamic_cast<Button*>(layout_.lookUp(path))) return button->setText(text);
  Text& label = find(path);
  label.setText(text);
}

void BasicComponent::moveFromUnderThumb(Node& answer) {
  const Node& stage = *layout_.parent();
  layout_.setScale(1);  // the popup shrank when it was closed the last time
  layout_.setY(stage.height() / 2);

  const auto thumb = Touch::recentTap();
  if (!thumb) return;
  const float distance = stage.toLocal(answer.worldPosition()).y - stage.toLocal(*thumb).y;
  const float leastDistance = answer.height() / 2 + kHalfThumb;
  if (std::abs(distance) >= leastDistance) return;

  const float up = leastDistance - distance;
  const float down = -leastDistance - distance;
  const bool hasRoomAbove = (stage.height() - layout_.height()) / 2 > up + kTitleAbove;
  layout_.setY(layout_.y() + (hasRoomAbove ? up : down));
}

bool BasicComponent::playAction(std::string_view name, const Handler<void()>& done) {
  return Layout::play(layout_, name, done);
}

void BasicComponent::stopAction(std::string_view name) { Layout::stop(layout_, name); }
