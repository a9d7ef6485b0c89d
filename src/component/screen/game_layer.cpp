#include "component/screen/game_layer.h"

#include "framework/app_event.h"
#include "platform/scene/director.h"
#include "platform/scene/effect.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch_area.h"

namespace {
GameLayer* currentLayers = nullptr;
constexpr int kMaskZ = 99999;
constexpr int kScaledZ = 1000;  // in front of popups, behind tips and messages
// In the order of ModuleLayer.
constexpr std::string_view kLayerNames[] = {"uiLayer",  "ui2Layer", "ui3Layer", "uiTopLayer",
                                            "popLayer", "topLayer", "warnLayer"};
}  // namespace

GameLayer::GameLayer(Node& scene) {
  Size seen = Screen::size();
  for (std::string_view name : kLayerNames) {
    Node& layer = scene.add<Node>();
    layer.setName(std::string(name));
    layer.setSize(seen);
    layer.setAnchor(0.5f, 0.5f);
    layer.placeByCorner();  // a shaken layer scales about its centre
    layers_.push_back(&layer);
  }

  mask_ = &scene.addChild(std::make_shared<Node>(), kMaskZ);
  mask_->setName("mask");
  mask_->setSize(seen);
  mask_->setTouchEnabled(true);
  mask_->setVisible(false);

  getLayer(ModuleLayer::TOP_LAYER).watchTouches(handler(this, &GameLayer::onTouch));
  currentLayers = this;
}

GameLayer::~GameLayer() {
  if (currentLayers == this) currentLayers = nullptr;
}

GameLayer& GameLayer::current() { return *currentLayers; }

Node& GameLayer::getMessageLayer() {
  Node& popups = getLayer(ModuleLayer::UI_POP_LAYER);
  return popups.isVisible() ? popups : getLayer(ModuleLayer::TOP_LAYER);
}

Node& GameLayer::getScaledLayer(ModuleLayer layer) {
  if (Node* existing = getLayer(layer).child("room")) return *existing;
  Node& scaled = getLayer(layer).addChild(std::make_shared<Node>(), kScaledZ);
  scaled.setName("room");
  scaled.fillScreen();
  return scaled;
}

void GameLayer::setMask(bool on) { mask_->setVisible(on); }
bool GameLayer::isMask() { return currentLayers && currentLayers->mask_->isVisible(); }

// While the mask is up, a screen slides in, which waits by itself, or clouds pass, which mustn't stand still.
void GameLayer::awaitPictures() {
  if (!isMask()) Director::awaitPictures();
}

void GameLayer::hideAllLayerExcept(ModuleLayer a, ModuleLayer b) {
  for (size_t i = 0; i < layers_.size(); ++i) layers_[i]->setVisible(i == size_t(a) || i == size_t(b));
}

void GameLayer::resetLayers() {
  for (Node* layer : layers_) layer->setVisible(true);
}

bool GameLayer::isBusy() const {
  auto isOpenPopup = [](const auto& stage) { return stage->isVisible() && stage->child("dim"); };
  auto isLayerBusy = [&](const Node* layer) {
    return !layer->isVisible() || layer->hasActions() || std::ranges::any_of(layer->children(), isOpenPopup);
  };
  return isMask() || std::ranges::any_of(layers_, isLayerBusy);
}

void GameLayer::takeShape() {
  for (Node* layer : layers_) {
    const Size oldSize = layer->size();
    const Size newSize = Screen::size();
    layer->setSize(newSize);

    for (const auto& stage : layer->children()) {
      if (stage->fillsScreen()) {
        const Vec2 up = Vec2{0, Screen::layoutSize().height - stage->height()} * 0.5f;  // the middle has moved there
        stage->fillScreen();
        for (const auto& child : stage->children()) child->setPosition(child->position() + up);
      } else if (stage->size() == oldSize) {  // a warning's red frame
        stage->setSize(newSize);
        stage->setPosition(stage->x() / oldSize.width * newSize.width, stage->y() / oldSize.height * newSize.height);
      }
    }
  }
  mask_->setSize(Screen::size());
}

// One such effect plays at a time.
void GameLayer::showClick(Vec2 at) {
  if (auto playing = click_.lock(); playing && playing->parent()) return;
  auto click = std::make_shared<Effect>("rgb-dianji");
  click->onMark("complete", handler(click.get(), &Node::removeFromParent));
  getLayer(ModuleLayer::TOP_LAYER).addChild(click, 100).setWorldPosition(at);
  click_ = click;
}

// Both events mean any touch. Hints that come up when the player does nothing wait for them.
FollowsFinger GameLayer::onTouch(const TouchEvent& event) {
  if (event.kind == TouchEvent::Press) {
    MsgCenter::sendNotification(AppEvent::UNLOCK_BEGIN_EVENT);
    showClick(event.at);
  }
  if (event.kind == TouchEvent::Release) MsgCenter::sendNotification(AppEvent::UNLOCK_EVENT);
  return true;
}
