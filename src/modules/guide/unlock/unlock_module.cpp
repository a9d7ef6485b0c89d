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
constexpr int kLockTime = 900, kShineAfter = 200, kGlowAfter = 500;  // ms from when a function is shown
}

UnlockNewPanel::UnlockNewPanel(const PanelPlace& place) : BasicPanel(place) {
  onHarmlessTap(getPanelRoot(), &UnlockNewPanel::onNext, {}, {.mute = true});
}

void UnlockNewPanel::setSubject(const UnlockOpen& opened) {
  functions_ = functionsToTell(opened);
  guide_ = 0;
  showNext();
}

void UnlockNewPanel::onNext() {
  if (isLocked_ || functions_.empty()) return;
  rememberAnnounced(functions_.front());
  functions_.pop_front();
  showNext();
}

void UnlockNewPanel::showNext() {
  stopLights();
  if (functions_.empty()) return leave();

  Row function = functions_.front();
  if (guide_ == 0) guide_ = function.num("guideOpen", 0);

  isLocked_ = true;
  TimerManager::addOnce(kLockTime, handler(this, [this] {
                          isLocked_ = false;
                          hint_.run(act::fadeIn(0.3f));
                        }));
  hint_.stopActions();
  hint_.setOpacity(0);

  AudioManager::playEffect("yx_jiesuo");
  info_.setText(function.text("info"));
  TextureManager::updateImageView(icon_, fmt::format("images/unlock/icon_{}.png", function.num("icon", 1)));
  TextureManager::updateImageView(title_, fmt::format("images/unlock/{}.png", function.num("wordicon", 1)));
  playAction("Animation0");
  TimerManager::addOnce(kShineAfter, handler(this, &UnlockNewPanel::shine));
  TimerManager::addOnce(kGlowAfter, handler(this, &UnlockNewPanel::glow));
}

// The first function with a guide is shown to the player at once, or when the guide that he follows has ended.
void UnlockNewPanel::leave() {
  module().hideSelf();
  if (guide_ != 0) GuideManager::triggerNext(guide_);
}

void UnlockNewPanel::shine() {
  Effects::play("rgb-gnkq-gongneng", behind_);
  Effects::play("rgb-res-light", lightTop_);
  Effects::play("rgb-res-light", lightBottom_).setRotation(180);
}

void UnlockNewPanel::glow() { Effects::play("rgb-gnkq-gnz", around_); }

void UnlockNewPanel::stopLights() {
  TimerManager::remove(handler(this, &UnlockNewPanel::shine));
  TimerManager::remove(handler(this, &UnlockNewPanel::glow));
  stopAction("Animation0");
  for (Node* place : {&behind_, &around_, &lightTop_, &lightBottom_}) place->removeChildren();
}

UnlockModule::UnlockModule() {
  uiLayerName = ModuleLayer::UI_TOP_LAYER;
  isFullScreen = false;
  addPanels<UnlockNewPanel>();
  needsPayload(Modules::UnlockModule);
}

void UnlockModule::onOpenModule(const ExtraMsg& extraMsg) {
  setLocalZOrder(UI_Z_ORDER_SEC_TOP + 1);  // over the guide
  const UnlockOpen& opened = *extraMsg.get(Modules::UnlockModule);
  turn_ = opened.turn;
  show<UnlockNewPanel>(opened);
}
