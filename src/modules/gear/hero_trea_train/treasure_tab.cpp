#include "modules/gear/hero_trea_train/treasure_tab.h"

#include "component/screen/effects.h"
#include "component/widget/gear/treasure_view.h"
#include "game/effect_queue_manager.h"
#include "modules/gear/hero_trea_train/hero_trea_train_module.h"

const TreasureInfo* TreasureTab::treasure() const { return module<HeroTreaTrainModule>().treasure(); }
int TreasureTab::part() const { return treasure() ? HeroTreasureProxy::getPartByTypeid(treasure()->typeid_) : 0; }
void TreasureTab::showTreasure(const TreasureInfo& treasure) { TreasureHead::on(find("head")).show(treasure); }

void TreasureTab::queueEffect(const Handler<void(const EffectTurn&)>& play) {
  turn_ = EffectQueueManager::addEffect(EffectQueueType::TREASURE_ADVANCE, play);
}

void TreasureTab::playLast(const char* effect) {
  Effects::play(effect, TreasureHead::on(find("head")).overPicture(),
                {.once = true, .onComplete = handler(this, &TreasureTab::endEffects)});
}

void TreasureTab::endEffects() {
  turn_.end();
  TreasureHead::on(find("head")).overPicture().removeChildren();
  onEffectsEnded();
}
