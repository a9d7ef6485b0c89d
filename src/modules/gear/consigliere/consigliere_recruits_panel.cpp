#include "modules/gear/consigliere/consigliere_recruits_panel.h"

#include "component/screen/effects.h"
#include "component/widget/offer_button.h"
#include "game/effect_queue_manager.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/gear/consigliere/consigliere_reward_panel.h"
#include "modules/gear/consigliere/recruit_price.h"
#include "platform/scene/action.h"

namespace {

struct Kind {
  Recruit recruit;
  const char* place;     // the part of the layout with its price and buttons
  const char* reminder;  // the effect that invites to recruit
  const char* call;      // the effect of a recruitment
};
constexpr Kind kGold{Recruit::GOLD, "gold", "rgb-jsf-tixinglan", "rgb-jsf-zhaomuhuang"};
constexpr Kind kSilver{Recruit::SILVER, "silver", "rgb-jsf-tixinglv", "rgb-jsf-zhaomulan"};
constexpr Kind kKinds[] = {kGold, kSilver};
using Draw = ConsigliereModule::Draw;

}  // namespace

ConsigliereRecruitsPanel::ConsigliereRecruitsPanel(const PanelPlace& place) : BasicPanel(place) {
  setText("infoTxt", TextWords::get(270081));  // 招贤令广发天下，元宝招募更易得高品质军师
  for (const Kind& kind : kKinds) {
    Node& part = find(kind.place);
    Effects::play(kind.reminder, part.find("card/reminder"));
  }
  listen(AppEvent::PROXY_UPDATE_BUY_VIEW, &ConsigliereRecruitsPanel::updateView);
  listen(AppEvent::PROXY_ACTIVITY_INFO, &ConsigliereRecruitsPanel::updateView);  // an activity may lower the prices
  listen(AppEvent::PROXY_CONSIGRECRUIT, &ConsigliereRecruitsPanel::updateView);
}

void ConsigliereRecruitsPanel::onShowHandler() {
  for (const Kind& kind : kKinds) card(kind.recruit).setScale(1);
  updateView();
}

void ConsigliereRecruitsPanel::updateView() {
  for (const Kind& kind : kKinds) {
    Node& part = find(kind.place);
    RecruitPriceTag::on(part.find("oncePrice")).show(kind.recruit, 1);
    RecruitPriceTag::on(part.find("fivePrice")).show(kind.recruit, 5);
    offerOn(part.find("onceBtn"), this, &ConsigliereRecruitsPanel::recruitAdvisersOffer, Draw{kind.recruit, 1});
    offerOn(part.find("fiveBtn"), this, &ConsigliereRecruitsPanel::recruitAdvisersOffer, Draw{kind.recruit, 5});
    offerOn(part.find("card"), this,
            handler(this, &ConsigliereRecruitsPanel::recruitAdvisersOffer, Draw{kind.recruit, 1}),
            {.onBegan = handler(this, &ConsigliereRecruitsPanel::onCardDown, kind.recruit)});
  }
}

void ConsigliereRecruitsPanel::onCardDown(Recruit kind) {
  constexpr float pressedScale = 0.93f, time = 0.08f;
  card(kind).run(act::sequence(act::scaleTo(time, pressedScale), act::scaleTo(time, 1)));
}

std::optional<Offer> ConsigliereRecruitsPanel::recruitAdvisersOffer(const Draw& draw) const {
  auto offer = module<ConsigliereModule>().recruitAdvisersOffer(draw);
  if (reveal_.isRunning()) offer->whyNot = Words::underWay;
  return offer;
}

void ConsigliereRecruitsPanel::onRecruitingResp(const RecruitAnswer& answer) {
  recruitAnswer_ = answer;
  reveal_.begin(advisersWon(answer.getids));
  effectTurn_ = EffectQueueManager::keepEffectsBack();
  const Kind& kind = answer.type == Recruit::GOLD ? kGold : kSilver;
  Effects::play(kind.call, card(kind.recruit).find("light"),
                {.once = true, .onComplete = handler(this, &ConsigliereRecruitsPanel::onCallEffectEnded)});
}

void ConsigliereRecruitsPanel::onCallEffectEnded() {
  if (!reveal_.isRunning()) return;
  reveal_.end();
  module().show<ConsigliereRewardPanel>(recruitAnswer_);
  effectTurn_.end();
}

void ConsigliereRecruitsPanel::breakOffReveal() {
  if (!reveal_.isRunning()) return;
  for (const Kind& kind : kKinds) card(kind.recruit).find("light")->removeChildren();
  reveal_.breakOff();
  effectTurn_.end();
}
