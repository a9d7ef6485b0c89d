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
constexpr int kTapsIgnored = 900, kIconLightAfter = 200, kFrameLightAfter = 500;  // ms from when a function is shown
}

UnlockNewPanel::UnlockNewPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(getPanelRoot(), &UnlockNewPanel::onNext, {}, {.mute = true});
}

void UnlockNewPanel::setSubject(const UnlockOpen& opened) {
  functions_ = functionsToTell(opened);
  guideId_ = 0;
  showNext();
}

void UnlockNewPanel::onNext() {
  if (ignoresTaps_ || functions_.empty()) return;
  rememberAnnounced(functions_.front());
  functions_.pop_front();
  showNext();
}

void UnlockNewPanel::showNext() {
  stopLights();
  if (functions_.empty()) return closeAndStartGuide();

  Row function = functions_.front();
  if (guideId_ == 0) guideId_ = function.num("guideOpen", 0);

  ignoresTaps_ = true;
  auto acceptTaps = handler(this, [this] {
    ignoresTaps_ = false;
    hint_.run(act::fadeIn(0.3f));
  });
  TimerManager::addOnce(kTapsIgnored, acceptTaps);
  hint_.stopActions();
  hint_.setOpacity(0);

  AudioManager::playEffect("yx_jiesuo");
  info_.setText(function.text("info"));
  TextureManager::updateImageView(icon_, fmt::format("images/unlock/icon_{}.png", function.num("icon", 1)));
  TextureManager::updateImageView(title_, fmt::format("images/unlock/{}.png", function.num("wordicon", 1)));
  playAction("Animation0");
  TimerManager::addOnce(kIconLightAfter, handler(this, &UnlockNewPanel::lightUpIcon));
  TimerManager::addOnce(kFrameLightAfter, handler(this, &UnlockNewPanel::lightUpFrame));
}

// The guide starts at once or, if the player is following another one, when that has ended.
void UnlockNewPanel::closeAndStartGuide() {
  module().hideSelf();
  if (guideId_ != 0) GuideManager::triggerNext(guideId_);
}

void UnlockNewPanel::lightUpIcon() {
  Effects::play("rgb-gnkq-gongneng", behindIcon_);
  Effects::play("rgb-res-light", lightTop_);
  Effects::play("rgb-res-light", lightBottom_).setRotation(180);
}

void UnlockNewPanel::lightUpFrame() { Effects::play("rgb-gnkq-gnz", aroundIcon_); }

void UnlockNewPanel::stopLights() {
  TimerManager::remove(handler(this, &UnlockNewPanel::lightUpIcon));
  TimerManager::remove(handler(this, &UnlockNewPanel::lightUpFrame));
  stopAction("Animation0");
  for (Node* light : {&behindIcon_, &aroundIcon_, &lightTop_, &lightBottom_}) light->removeChildren();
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
  effectTurn_ = opened.turn;
  show<UnlockNewPanel>(opened);
}
