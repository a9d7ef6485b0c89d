#include "component/widget/offer_button.h"

#include "component/screen/tap.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/core/scheduler.h"
#include "platform/core/until_restart.h"
#include "platform/scene/node.h"
#include "platform/scene/touch_area.h"

namespace {

struct ShownOffer {
  Question::Offering offering = {};
  Handler<bool()> isOpen = {};
  std::optional<Offer> offer = {};
  bool isRead = true;  // false: the offer has changed by itself, and the page still shows the last one
  // By this, Touch finds out whether a press still means the same thing (Handler::meansSame). It learns the level and
  // the price by dropPressIfChanged() instead: they may rise with the player's own taps.
  bool operator==(const ShownOffer& other) const {
    const bool isSameThing = offer && other.offer ? offer->key == other.offer->key : !offer && !other.offer;
    return offering.meansSame(other.offering) && isSameThing;
  }
  bool isStillTrue(const std::optional<Offer>& now) const {
    if (!now || !offer) return !now && !offer;
    return now->isSame(*offer) && now->gold <= offer->gold;
  }
};

struct OfferButton {
  Node& button;
  ShownOffer shown = {};
  TapOptions options = {};
  AnyHandler wiredCall = {};
  // Whether the player sees the button, and it hasn't been wired with something else since.
  bool isSeen() const {
    return button.isShown() && button.touchArea()->call.meansSame(wiredCall) && (!shown.isOpen || shown.isOpen());
  }
};

// Always asks, even if the player has turned such questions off: he hasn't read this offer beside the button.
Question::Offering askedAlways(const Question::Offering& offering) {
  return handler([offering] {
    std::optional<Offer> now = offering();
    if (now) {
      now->isOnlyAboutGold = false;
      now->gameSettingKey.clear();
    }
    return now;
  });
}

struct Buttons : Owner {
  Buttons() { Scheduler::add(handler(this, &Buttons::askAgain), 1); }
  void wire(Node& button, const ShownOffer& shown, const TapOptions& options);
  void askAgain();
  void onTap(const ShownOffer& shown);

  std::vector<std::weak_ptr<Node>> all;
};
UntilRestart<Buttons> buttons;

void Buttons::wire(Node& button, const ShownOffer& shown, const TapOptions& options) {
  auto& offerButton = button.getOrAttach<OfferButton>();
  if (!offerButton.wiredCall) all.push_back(button.weak_from_this());
  offerButton.shown = shown;
  offerButton.options = options;

  Taps::wire(button, handler(this, &Buttons::onTap, shown), options);
  offerButton.wiredCall = button.touchArea()->call;

  const auto& offer = shown.offer;
  button.dropPressIfChanged(offer ? PressSubject{.level = offer->level, .gold = offer->gold} : PressSubject{});
}

// Some offers change as time passes, without an event: a fight costs gold during a pause, and nothing after it.
void Buttons::askAgain() {
  std::erase_if(all, [](const auto& wired) { return wired.expired(); });
  for (const auto& wired : std::vector(all)) {  // a copy: an offer may build a panel, whose buttons join the list
    const auto button = wired.lock();
    if (!button) continue;
    const OfferButton& offerButton = button->getOrAttach<OfferButton>();
    if (!offerButton.isSeen()) continue;
    auto now = offerButton.shown.offering();
    if (offerButton.shown.isStillTrue(now)) continue;

    const ShownOffer changed{
        .offering = offerButton.shown.offering, .isOpen = offerButton.shown.isOpen, .offer = now, .isRead = false};
    wire(*button, changed, TapOptions(offerButton.options));
  }
}

// `shown` is what the press was meant for: what the button offered when the finger came down, or the next level or
// price if the player's own last tap has led to it.
void Buttons::onTap(const ShownOffer& shown) {
  const std::optional<Offer> now = shown.offering();
  if (now && now->whyNot) return say(now->whyNot);
  const bool isUnknown = !now && !shown.offer && shown.isRead;  // the server hasn't sent the offer yet
  if (isUnknown) return say(Words::underWay);

  const bool hasReadIt = now && shown.isStillTrue(now) && (shown.isRead || now->isFree());
  if (hasReadIt) return Question::ask(shown.offering, shown.isOpen);

  // If the button still offers the same thing, the player is asked whether he wants it at its present level and price.
  // But the button may have been drawn for another thing under his finger.
  const bool isSameThing = Taps::tappedWidget()->getOrAttach<OfferButton>().shown == shown;
  if (!isSameThing || !now || !now->isAsked()) return say(Words::changedMeanwhile);
  Question::ask(askedAlways(shown.offering), shown.isOpen);
}

}  // namespace

void wireOffer(Node& button, const Question::Offering& offering, const Handler<bool()>& isOpen,
               const TapOptions& options) {
  buttons->wire(button, {offering, isOpen, offering()}, options);
}
