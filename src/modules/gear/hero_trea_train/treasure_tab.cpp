#include "modules/gear/hero_trea_train/treasure_tab.h"

#include "component/screen/effects.h"
#include "component/widget/gear/treasure_view.h"
#include "game/effect_queue_manager.h"
#include "modules/gear/hero_trea_train/hero_trea_train_module.h"

const TreasureInfo* TreasureTab::getTreasure() const { return module<HeroTreaTrainModule>().getTreasure(); }
int TreasureTab::part() const { return getTreasure() ? HeroTreasureProxy::getPartByTypeid(getTreasure()->typeid_) : 0; }
void TreasureTab::showTreasure(const TreasureInfo& treasure) { TreasureHead::on(find("head")).show(treasure); }

void TreasureTab::queueEffect(const Handler<void(const EffectTurn&)>& play) {
  effectTurn_ = EffectQueueManager::addEffect(EffectQueueType::TREASURE_ADVANCE, play);
}

void TreasureTab::playLast(const char* effect) {
  Effects::play(effect, TreasureHead::on(find("head")).nodeOverPicture(),
                {.once = true, .onComplete = handler(this, &TreasureTab::endEffects)});
}

void TreasureTab::endEffects() {
  effectTurn_.end();
  TreasureHead::on(find("head")).nodeOverPicture().removeChildren();
  onEffectsEnded();
}
