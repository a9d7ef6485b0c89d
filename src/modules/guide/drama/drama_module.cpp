#include "modules/guide/drama/drama_module.h"

#include <fmt/core.h>

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/guide_manager.h"
#include "game/modules/city.h"
#include "platform/scene/action.h"
#include "platform/scene/image_file.h"

namespace {

constexpr double kCharPause = 50;                            // ms between two characters
constexpr double kFinalRest = 3000;                          // ms in which the whole story can be read
constexpr float kFadeInTime = 0.15f, kSceneFadeTime = 0.7f;  // s

struct Character {
  Vec2 position;  // counted from the middle of the scroll
  int scene = 0;  // the picture that appears with the first of its characters; 0: none
};

// Where characters stand: a title, and to its left six columns about the empire's fall, the war and the player's task.
std::vector<Character> storyCharacters() {
  constexpr float titleX = 175, columnTop = 245, characterHeight = 40;
  constexpr float titleY[] = {222, 183, 145, 106, 77, 39, -80, -120, -159, -198};
  constexpr struct {
    float x;
    int count, scene;
  } columns[] = {{106, 11, 0}, {30, 11, 1}, {-39, 12, 1}, {-108, 13, 1}, {-176, 14, 2}, {-245, 13, 2}};

  std::vector<Character> characters;
  for (float y : titleY) characters.push_back({{titleX, y}});
  for (auto& column : columns) {
    for (int i = 0; i < column.count; ++i) {
      const Vec2 position{column.x, columnTop - characterHeight * float(i)};
      characters.push_back({position, column.scene});
    }
  }
  return characters;
}

const std::vector<Character> kCharacters = storyCharacters();

}  // namespace

DramaPanel::DramaPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(skipBtn_, &DramaPanel::playFinishAnima);
  // If the background has a picture of its own, the painted scenes would cover it.
  if (!findImage("bg/drama/dramaBg").empty())
    for (const char* painted : {"scene1", "scene2", "veil"}) scroll_.find(painted)->setVisible(false);
}

void DramaPanel::onShowHandler() {
  if (charIndex_ > 0) return;  // the panel is shown again after a new login: the story just goes on

  constexpr float columnsX = 355;  // with the scroll here, its columns are in the middle of the screen
  const float writingTime = float(kCharacters.size() * kCharPause / 1000);  // s
  scroll_.setPosition(page_.width() - scroll_.width() / 2, page_.height() / 2);
  scroll_.run(act::moveTo(writingTime, {columnsX, scroll_.y()}));

  const int times = int(kCharacters.size()) + 1;  // the last call ends the story
  TimerManager::add(kCharPause, handler(this, &DramaPanel::renderChar), times);
}

void DramaPanel::renderChar() {
  if (charIndex_ == kCharacters.size())
    return TimerManager::addOnce(kFinalRest, handler(this, &DramaPanel::playFinishAnima));

  const Character& next = kCharacters[charIndex_];
  if (next.scene > scene_) {
    scene_ = next.scene;
    scroll_.find(fmt::format("scene{}", scene_))->run(act::fadeIn(kSceneFadeTime));
  }

  constexpr int inFrontOfScenes = 10;
  auto picture = TextureManager::createImageView(fmt::format("images/drama/{:02}.png", charIndex_ + 1));
  Sprite& character = scroll_.addChild(std::move(picture), inFrontOfScenes);
  character.setPosition(scroll_.middle() + next.position);
  ++charIndex_;

  character.setOpacity(0);
  character.run(act::fadeIn(kFadeInTime));
}

void DramaPanel::playFinishAnima() {
  TimerManager::remove(handler(this, &DramaPanel::renderChar));
  TimerManager::remove(handler(this, &DramaPanel::playFinishAnima));
  skipBtn_.setVisible(false);
  Node& root = getPanelRoot();
  auto hidePage = handler(&page_, &Node::setVisible, false);  // when the flames cover it
  auto onComplete = handler(this, &DramaPanel::onScrollBurnt);
  Effects::playInMiddle("rgb-zj-huo", root, {.once = true, .onComplete = onComplete, .onCue = hidePage});
}

void DramaPanel::onScrollBurnt() {
  // The first guide goes on from the map, which lies below.
  if (!GameUi::current().isStartGuide()) GameUi::current().openModule(Modules::MainSceneModule);
  module().finalizeSelf();
}

DramaModule::DramaModule() {
  uiLayerName = ModuleLayer::UI_POP_LAYER;
  isFullScreen = false;
  addPanels<DramaPanel>();
}

void DramaModule::onOpenModule(const ExtraMsg&) {
  setLocalZOrder(UI_Z_ORDER_SEC_TOP + 10'000);  // in front of every other screen
  AudioManager::playWorldMusic();
}

// Also ends a story that something else has closed. If it went on, its end would lead the player away from the screen
// where he is by then.
void DramaModule::onHideModule() {
  TimerManager::addOnce(0, handler(this, &DramaModule::finalizeSelf));
  GuideManager::askNewPlayerGift();  // unless the first guide leads to it
}
