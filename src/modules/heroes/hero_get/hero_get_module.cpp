#include "modules/heroes/hero_get/hero_get_module.h"

#include "component/screen/effects.h"
#include "component/widget/heroes/ui_hero_card.h"
#include "framework/nth.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/modules/heroes.h"
#include "modules/heroes/hero_get/hero_preview_panel.h"
#include "platform/scene/action.h"

namespace {

constexpr double kLeastTime = 1500;  // ms that each hero is looked at

// The effects around a hero, by his quality.
struct Lights {
  const char* hero;
  const char* ground;
};
constexpr Lights kLights[] = {{"rgb-hdwj-bai", "rgb-hdwj-baidi"},
                              {"rgb-hdwj-lv", "rgb-hdwj-lv-di"},
                              {"rgb-hdwj-lan", "rgb-hdwj-landi"},
                              {"rgb-hdwj-zi", "rgb-hdwj-zidi"}};

}  // namespace

HeroGetPanel::HeroGetPanel(const PanelPlace& place) : BasicPanel(place) { onTap(btnSure_, &HeroGetPanel::onSure); }

void HeroGetPanel::showFirstHero() {
  if (!curHero_) updateHero();
}

void HeroGetPanel::removeHero() {
  curHero_.reset();
  for (Node* lights : {&lightsBelow_, &lightsAbove_}) lights->removeChildren();
}

void HeroGetPanel::updateHero() {
  removeHero();
  labTip1_.stopActions();
  for (Node* part : {&card_, &labTip1_, &btnSure_}) part->setVisible(false);

  const HeroInfo* next = proxy<HeroProxy>().getNewcomer();
  if (!next) return module().hideSelf();
  curHero_ = *next;
  isTooEarly_ = true;
  const auto letPlayerGoOn = [this] {
    isTooEarly_ = false;
    updateSureButton();
  };
  TimerManager::addOnce(kLeastTime, handler(this, letPlayerGoOn));

  AudioManager::playEffect("yx_jiesuo");
  int color = HeroProxy::getHeroConfigInfo(curHero_->heroId).num("color", 1);
  const Lights& lights = nth(kLights, color);
  Effects::play(lights.ground, lightsBelow_);
  Effects::play("rgb-hdwj-gxhd", lightsBelow_);
  Effects::play(lights.hero, lightsAbove_, {.onCue = handler(this, &HeroGetPanel::showCard)});
}

void HeroGetPanel::showCard() {
  constexpr float grow = 0.25f, fade = 2;  // seconds
  UIHeroCard::on(card_).updateData({.heroId = curHero_->heroId});
  card_.setScale(0.5f);
  card_.run(act::ease(act::Curve::BackOut, act::scaleTo(grow, 1)));

  labTip1_.setOpacity(0);
  labTip1_.run(act::fadeIn(fade));

  for (Node* part : {&card_, &labTip1_}) part->setVisible(true);
  updateSureButton();
}

void HeroGetPanel::updateSureButton() { btnSure_.setVisible(card_.isVisible() && !isTooEarly_); }

// `confirm` also sends the hero away if the player has another one of his kind: that makes room in the mansion.
void HeroGetPanel::onSure() {
  if (isTooEarly_) return;  // a guide can't press it earlier, either
  if (curHero_) proxy<HeroProxy>().confirm(curHero_->heroDbId);
  updateHero();
}

HeroGetModule::HeroGetModule() {
  uiLayerName = ModuleLayer::UI_TOP_LAYER;
  addPanels<HeroGetPanel, HeroPreviewPanel>();
  needsPayload(Modules::HeroGetModule);
  listen(AppEvent::PROXY_HERO_SHOW_RESOLVE, &HeroGetModule::onShowResolve);
}

// The player has asked for this in the mansion, before a newcomer came in front of it.
void HeroGetModule::onShowResolve(const HeroResolvePreview& preview) { show<HeroPreviewPanel>(preview); }

void HeroGetModule::onOpenModule(const ExtraMsg& extraMsg) {
  setLocalZOrder(UI_Z_ORDER_SEC_TOP + 1);  // over the guide
  effectTurn_ = extraMsg.get(Modules::HeroGetModule)->turn;
  show<HeroGetPanel>();
  getPanel<HeroGetPanel>().showFirstHero();
}

void HeroGetModule::onHideModule() {
  getPanel<HeroGetPanel>().removeHero();
  effectTurn_.end();
}
