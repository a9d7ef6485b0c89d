#include "modules/gear/consigliere/consigliere_recruits_panel.h"

#include "component/screen/effects.h"
#include "component/screen/press_is_for.h"
#include "game/proxy/events/activity_proxy.h"
#include "game/text_words.h"
#include "modules/gear/consigliere/consigliere_module.h"
#include "modules/gear/consigliere/consigliere_reward_panel.h"
#include "modules/gear/consigliere/recruit_price.h"
#include "platform/scene/action.h"

namespace {

struct Kind {
  Recruit kind;
  const char *place, *reminder, *call;  // names of effects
};
constexpr Kind kinds[] = {{Recruit::GOLD, "gold", "rgb-jsf-tixinglan", "rgb-jsf-zhaomuhuang"},
                          {Recruit::SILVER, "silver", "rgb-jsf-tixinglv", "rgb-jsf-zhaomulan"}};
constexpr int one = 1, five = 5;

}  // namespace

ConsigliereRecruitsPanel::ConsigliereRecruitsPanel(const PanelPlace& place) : BasicPanel(place) {
  setText("infoTxt", TextWords::get(270081));
  for (const Kind& kind : kinds) {
    Node& part = find(kind.place);
    Effects::play(kind.reminder, part.find("card/reminder"));
    wire(part.find("onceBtn"), {kind.kind, one});
    wire(part.find("fiveBtn"), {kind.kind, five});
    Taps::wire(part.find("card"), handler(this, &ConsigliereRecruitsPanel::onDraw, Draw{kind.kind, one}),
               {.onBegan = handler(this, &ConsigliereRecruitsPanel::onCardDown, kind.kind),
                .onCancelled = handler(this, &ConsigliereRecruitsPanel::onCardUp, kind.kind)});
  }
  listen(AppEvent::PROXY_UPDATE_BUY_VIEW, &ConsigliereRecruitsPanel::updateView);
  listen(AppEvent::PROXY_ACTIVITY_INFO, &ConsigliereRecruitsPanel::updateView);  // an activity lowers the prices
  listen(AppEvent::PROXY_CONSIGRECRUIT, &ConsigliereRecruitsPanel::updateView);
}
void ConsigliereRecruitsPanel::wire(Node& widget, const Draw& draw) {
  onTap(widget, &ConsigliereRecruitsPanel::onDraw, draw);
}

void ConsigliereRecruitsPanel::onShowHandler() {
  for (const Kind& kind : kinds) card(kind.kind).setScale(1);
  updateView();
}
void ConsigliereRecruitsPanel::updateView() {
  for (const Kind& kind : kinds) {
    Node& part = find(kind.place);
    RecruitPriceTag::on(part.find("oncePrice")).show(kind.kind, one);
    RecruitPriceTag::on(part.find("fivePrice")).show(kind.kind, five);
    const auto& advisers = proxy<ConsigliereProxy>();
    for (const char* single : {"onceBtn", "card"})
      pressIsFor(part.find(single), {.gold = advisers.getPrice(kind.kind, one).charged});
    pressIsFor(part.find("fiveBtn"), {.gold = advisers.getPrice(kind.kind, five).charged});
  }
}

void ConsigliereRecruitsPanel::onCardDown(Recruit kind) {
  constexpr float pressed = 0.93f;
  card(kind).run(act::scaleTo(0.08f, pressed));
}
void ConsigliereRecruitsPanel::onCardUp(Recruit kind) { card(kind).run(act::scaleTo(0.08f, 1)); }

void ConsigliereRecruitsPanel::onDraw(const Draw& draw) {
  onCardUp(draw.kind);
  if (!coming_.isOpen()) module<ConsigliereModule>().recruit(draw.kind, draw.num);
}

void ConsigliereRecruitsPanel::onRecruitingResp(const RecruitAnswer& answer) {
  called_ = answer;
  coming_.begin(advisersWon(answer.getids));
  const Kind& kind = kinds[answer.type == Recruit::GOLD ? 0 : 1];
  Effects::play(kind.call, card(kind.kind).find("light"),
                {.once = true, .onComplete = handler(this, &ConsigliereRecruitsPanel::onCalled)});
}
void ConsigliereRecruitsPanel::onCalled() {
  if (!coming_.isOpen()) return;
  coming_.end();
  module().show<ConsigliereRewardPanel>(called_);
}
void ConsigliereRecruitsPanel::leave() {
  if (!coming_.isOpen()) return;
  for (const Kind& kind : kinds) card(kind.kind).find("light")->removeChildren();
  coming_.fly();
}
