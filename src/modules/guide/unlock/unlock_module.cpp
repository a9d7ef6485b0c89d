#include "modules/guide/unlock/unlock_module.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/guide_manager.h"
#include "game/modules/guide.h"
#include "platform/scene/action.h"

namespace {
constexpr int locked = 900, shineAfter = 200, glowAfter = 500;  // ms
}

UnlockNewPanel::UnlockNewPanel(const PanelPlace& place) : BasicPanel(place) {
  onSafeTap(getPanelRoot(), &UnlockNewPanel::onNext, {}, {.mute = true});
}

void UnlockNewPanel::onShow(const UnlockOpen& opened) {
  waiting = functionsToTell(opened);
  guide = 0;
  showNext();
}

void UnlockNewPanel::onNext() {
  if (isLocked || waiting.empty()) return;
  rememberAnnounced(waiting.front());
  waiting.pop_front();
  showNext();
}

void UnlockNewPanel::showNext() {
  stopLights();
  if (waiting.empty()) return leave();
  Row function = waiting.front();
  if (guide == 0) guide = function.num("guideOpen", 0);
  isLocked = true;
  TimerManager::addOnce(locked, handler(this, [this] {
                          isLocked = false;
                          hint.run(act::fadeIn(0.3f));
                        }));
  hint.stopActions();
  hint.setOpacity(0);

  AudioManager::playEffect("yx_jiesuo");
  info.setText(function.text("info"));
  TextureManager::updateImageView(icon, fmt::format("images/unlock/icon_{}.png", function.num("icon", 1)));
  TextureManager::updateImageView(title, fmt::format("images/unlock/{}.png", function.num("wordicon", 1)));
  playAction("Animation0");
  TimerManager::addOnce(shineAfter, handler(this, &UnlockNewPanel::shine));
  TimerManager::addOnce(glowAfter, handler(this, &UnlockNewPanel::glow));
}

// The first function with a guide is shown to the player at once, or when the guide that he follows has ended.
void UnlockNewPanel::leave() {
  module().hideSelf();
  if (guide != 0) GuideManager::triggerNext(guide);
}

void UnlockNewPanel::shine() {
  Effects::play("rgb-gnkq-gongneng", behind);
  Effects::play("rgb-res-light", lightTop);
  Effects::play("rgb-res-light", lightBottom).setRotation(180);
}
void UnlockNewPanel::glow() { Effects::play("rgb-gnkq-gnz", around); }

void UnlockNewPanel::stopLights() {
  TimerManager::remove(handler(this, &UnlockNewPanel::shine));
  TimerManager::remove(handler(this, &UnlockNewPanel::glow));
  stopAction("Animation0");
  for (Node* place : {&behind, &around, &lightTop, &lightBottom}) place->removeChildren();
}

UnlockModule::UnlockModule() {
  uiLayerName = ModuleLayer::UI_TOP_LAYER;
  isFullScreen = false;
  panels<UnlockNewPanel>();
  needs(Modules::UnlockModule);
}
void UnlockModule::onOpenModule(const ExtraMsg& extraMsg) {
  setLocalZOrder(UI_Z_ORDER_SEC_TOP + 1);
  const UnlockOpen& opened = *extraMsg.get(Modules::UnlockModule);
  turn_ = opened.turn;
  show<UnlockNewPanel>(opened);
}
