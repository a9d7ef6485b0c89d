#include "component/widget/question.h"

#include "component/screen/tap.h"
#include "component/widget/trade/ui_recharge.h"
#include "framework/timer_manager.h"
#include "game/agreed_price.h"
#include "game/effect_queue_manager.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/modules/war.h"
#include "game/proxy/game_proxys.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/core/cause.h"
#include "platform/core/until_restart.h"

namespace {

struct Asker {
  Question::Offering offering;
  Handler<bool()> isOpen;
  // Empty once the panel that has asked is closed.
  std::optional<Offer> offer() const { return !isOpen || isOpen() ? offering() : std::nullopt; }
};

struct OpenQuestion : Owner {
  OpenQuestion(Asker asker, Offer shownOffer) : asker(std::move(asker)), shownOffer(std::move(shownOffer)) {}
  const Asker asker;
  Offer shownOffer;
  GameUi::BoxId box = 0;

  std::optional<Offer> stillOffered();
  void update();
  void onYes();
};
UntilRestart<std::shared_ptr<OpenQuestion>> openQuestion;

void agree(const Offer& offer) {
  if (!offer.canPayOrSay()) return;
  const AgreedPrice price{.gold = offer.gold, .goods = offer.costs, .areGoodsNamed = !offer.areCostsOnPage};
  AgreedByPlayer scope(std::make_shared<AgreedPrice>(price));
  offer.onYes();
}

void sayWhyNot(const std::optional<Offer>& offer) {
  say(offer && offer->whyNot ? offer->whyNot : Words::changedMeanwhile);
}

void show(const Asker& asker, const Offer& offer) {
  constexpr int interval = 200;  // ms
  if (offer.checksGoldFirst && !offer.canPayOrSay()) return;

  const bool isAboutGold = offer.gold > 0 && offer.isOnlyAboutGold;
  auto question = std::make_shared<OpenQuestion>(asker, offer);
  *openQuestion = question;
  question->box = GameUi::current().showMessageBox(
      {.content = offer.content,
       .onOk = handler([question] { question->onYes(); }),
       .onCancel = offer.onNo,
       .okText = offer.okText,
       .cancelText = offer.cancelText,
       .title = offer.title,
       .tip = offer.tip,
       .num = offer.num,
       .gameSettingKey = isAboutGold ? std::string(GameConfig::PAYTWOCONFIRM) : offer.gameSettingKey});

  const bool isAnswered = *openQuestion != question;  // by the player's settings
  if (!isAnswered) TimerManager::add(interval, handler(question.get(), &OpenQuestion::update));
}

// Empty when the open question is over: what it is about is gone or free by now, or is dearer and asked anew.
std::optional<Offer> OpenQuestion::stillOffered() {
  std::optional<Offer> now = asker.offer();
  const bool isOffered = now && now->isSame(shownOffer) && !now->whyNot;
  const bool isStillAsked = isOffered && now->isAsked() == shownOffer.isAsked();
  if (isStillAsked && now->gold <= shownOffer.gold) return now;

  GameUi::current().closeMessageBox(box);
  if (isStillAsked) {
    show(asker, *now);
  } else if (isOffered && shownOffer.sayWhenFree) {
    say(shownOffer.sayWhenFree);
  } else {
    sayWhyNot(now);
  }
  return {};
}

void OpenQuestion::update() {
  auto self = *openQuestion;  // keeps this question in memory: closing the box may drop it
  if (!GameUi::current().isMessageBoxOpen(box)) return openQuestion->reset();
  std::optional<Offer> now = stillOffered();
  if (!now) return;
  if (now->content != shownOffer.content) GameUi::current().updateMessageBox(box, now->content);
  shownOffer = *now;
}

void OpenQuestion::onYes() {
  if (openQuestion->get() == this) openQuestion->reset();
  if (std::optional<Offer> now = stillOffered()) agree(*now);
}

}  // namespace

bool Offer::canPayOrSay() const {
  if (gold <= 0 || UIRecharge::canPayOrSay(gold)) return true;
  onShort();
  return false;
}

// A question that the player hasn't tapped for waits until he has answered the one that is open, or seen the end of his
// battle. Only if he has tapped is he told that nothing can be asked now.
void Question::ask(const Offering& offering, const Handler<bool()>& isOpen) {
  if (GameUi::current().hasPlayerMovedOn()) return;
  const Asker asker{offering, isOpen};
  const bool isTapped = Taps::tappedWidget();
  if (isTapped) {
    const std::optional<Offer> now = asker.offer();
    if (now && !now->whyNot && !now->isAsked()) return agree(*now);
    if (!GameProxys::mayRequestOrSay()) return;
  }

  const GameUi& ui = GameUi::current();
  if (!isTapped && (ui.isAnyBoxOpen() || ui.isModuleShow(Modules::BattleModule))) {
    auto later = [asker](const EffectTurn&) {
      if (asker.offering.alive() && asker.offer()) ask(asker.offering, asker.isOpen);
    };
    EffectQueueManager::addEffect(EffectQueueType::MessageBox, handler(later));
    return;
  }

  std::optional<Offer> offer = asker.offer();
  if (!offer || offer->whyNot) return sayWhyNot(offer);
  show(asker, *offer);
}
