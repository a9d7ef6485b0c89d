#include "modules/guide/drama/drama_module.h"

#include <fmt/core.h>

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/modules/city.h"
#include "platform/scene/action.h"

namespace {

constexpr double charPause = 50, rest = 3000;  // ms
constexpr float fadeInTime = 0.15f;            // s

// Where each character stands, from the middle of the scroll: a title, and six columns to its left.
std::vector<Vec2> writtenAt() {
  constexpr float titleX = 175, titleY[] = {222, 183, 145, 106, 77, 39, -80, -120, -159, -198};
  constexpr struct {
    float x;
    int count;
  } columns[] = {{106, 11}, {30, 11}, {-39, 12}, {-108, 13}, {-176, 14}, {-245, 13}};
  std::vector<Vec2> all;
  for (float y : titleY) all.push_back({titleX, y});
  for (auto& column : columns)
    for (int i = 0; i < column.count; ++i) all.push_back({column.x, 245 - 40 * float(i)});
  return all;
}
const std::vector<Vec2> places = writtenAt();

}  // namespace

DramaPanel::DramaPanel(const PanelPlace& place) : BasicPanel(place) { onTap(skip, &DramaPanel::playFinishAnima); }

void DramaPanel::onShowHandler() {
  constexpr float written = 355;  // where the columns stand in the middle of the screen
  scroll.setPosition(story.width() - scroll.width() / 2, story.height() / 2);
  scroll.run(act::moveTo(float(places.size() * charPause / 1000), {written, scroll.y()}));
  TimerManager::add(charPause, handler(this, &DramaPanel::renderChar), int(places.size()) + 1);
}

void DramaPanel::renderChar() {
  if (charIndex == places.size()) return TimerManager::addOnce(rest, handler(this, &DramaPanel::playFinishAnima));
  Vec2 middle{scroll.width() / 2, scroll.height() / 2};
  Sprite& character =
      scroll.addChild(TextureManager::createImageView(fmt::format("images/drama/{:02}.png", charIndex + 1)), 10);
  character.setPosition(middle + places[charIndex++]);
  character.setOpacity(0);
  character.run(act::fadeIn(fadeInTime));
}

void DramaPanel::playFinishAnima() {
  TimerManager::remove(handler(this, &DramaPanel::renderChar));
  TimerManager::remove(handler(this, &DramaPanel::playFinishAnima));
  skip.setVisible(false);
  Node& root = getPanelRoot();
  Effects::play("rgb-zj-huo", root,
                {.once = true,
                 .onComplete = handler(this, &DramaPanel::onBurnt),
                 .onPause = handler(&story, &Node::setVisible, false)})
      .setPosition(root.width() / 2, root.height() / 2);
}

void DramaPanel::onBurnt() {
  if (!GameUi::current().isStartGuide()) GameUi::current().openModule(Modules::MainSceneModule);
  module().finalizeSelf();
}

DramaModule::DramaModule() {
  uiLayerName = ModuleLayer::UI_POP_LAYER;
  isFullScreen = false;
  panels<DramaPanel>();
}
void DramaModule::onOpenModule(const ExtraMsg&) {
  setLocalZOrder(UI_Z_ORDER_SEC_TOP + 10'000);
  AudioManager::playWorldMusic();
}
