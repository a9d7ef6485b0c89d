#include "modules/gear/consigliere/consigliere_reward_panel.h"

#include "component/screen/effects.h"
#include "component/widget/gear/adviser_card.h"
#include "component/widget/offer_button.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/effect_queue_manager.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/words.h"
#include "modules/gear/consigliere/consigliere_module.h"
#include "modules/gear/consigliere/recruit_price.h"
#include "platform/scene/action.h"

ConsigliereRewardPanel::ConsigliereRewardPanel(const PanelPlace& place) : BasicPanel(place) {
  for (int i = 1; i <= slots; ++i) slotHomes_.push_back(find("slot" + std::to_string(i))->position());
  onTap(find("buttons/backBtn"), &ConsigliereRewardPanel::onBack);
  listen(AppEvent::PROXY_UPDATE_BUY_VIEW, &ConsigliereRewardPanel::updatePrice);
  listen(AppEvent::PROXY_ACTIVITY_INFO, &ConsigliereRewardPanel::updatePrice);  // an activity may lower the prices
}

void ConsigliereRewardPanel::setSubject(const RecruitAnswer& answer) {
  constexpr float stagger = 0.1f, growth = 0.25f, rest = 0.3f;  // seconds
  constexpr float aloneScale = 1.4f;                            // of a card that has the screen to itself
  AudioManager::playEffect("yx_dianbing");

  kind_ = answer.type;
  reveal_.begin(advisersWon(answer.getids));
  effectTurn_ = EffectQueueManager::keepEffectsBack();
  num_ = int(answer.getids.size()) == 1 ? 1 : slots;
  updatePrice();
  TimerManager::remove(handler(this, &ConsigliereRewardPanel::showButtons));

  int count = std::min(slots, int(answer.getids.size()));
  const bool isOne = count == 1;
  for (int i = 0; i < slots; ++i) {
    Node& slot = find("slot" + std::to_string(i + 1));
    slot.stopActions();
    slot.setVisible(i < count);
    if (i >= count) continue;

    slot.setPosition(isOne ? find("middle")->position() : slotHomes_[size_t(i)]);
    slot.setScale(0);
    AdviserCard::on(slot.find("card")).show({.typeId = answer.getids[size_t(i)], .showGround = true});
    slot.run(act::sequence(act::delay(stagger * float(i + 1)), act::call(handler(this, [this, i] { playLight(i); })),
                           act::ease(act::Curve::BackOut, act::scaleTo(growth, isOne ? aloneScale : 1))));
  }

  buttons_.setVisible(count == 0);
  if (count > 0) {
    const float lastCardDone = stagger * float(count) + growth + rest;  // seconds
    TimerManager::addOnce(1000 * double(lastCardDone), handler(this, &ConsigliereRewardPanel::showButtons));
  }
}

void ConsigliereRewardPanel::playLight(int slot) {
  Node& place = find("slot" + std::to_string(slot + 1));
  Effects::play("rgb-jsf-zhaomuchuxian", find("lights"), {.once = true}).setPosition(place.position() + Vec2{0, -75});
}

void ConsigliereRewardPanel::showButtons() {
  reveal_.end();
  buttons_.setVisible(true);
}

void ConsigliereRewardPanel::updatePrice() {
  RecruitPrice price = proxy<ConsigliereProxy>().getPrice(kind_, num_);
  RecruitPriceTag::on(find("buttons/price")).show(kind_, num_);
  const std::string recruitText = num_ == 1 ? TextWords::get(1821) : "招募五次";  // 招募一次
  setText("buttons/againBtn", price.isFree() ? TextWords::get(Words::free) : recruitText);
  offerOn(find("buttons/againBtn"), this, &ConsigliereRewardPanel::recruitAgainOffer);
}

std::optional<Offer> ConsigliereRewardPanel::recruitAgainOffer() const {
  return module<ConsigliereModule>().recruitAdvisersOffer({kind_, num_});
}
