#include "component/widget/offer_button.h"

#include "component/screen/press_is_for.h"
#include "component/screen/tap.h"
#include "game/say.h"
#include "platform/core/per_run.h"

namespace {

struct Shown {
  Question::Offering offering = {};
  Handler<bool()> isSeen = {};
  std::optional<Offer> offer = {};
  bool operator==(const Shown& o) const {  // perhaps at another level or price: those are read beside the button
    return offering.meansSame(o.offering) && offer.has_value() == o.offer.has_value() &&
           (!offer || offer->of == o.offer->of);
  }
};
struct OfferButton {
  Node& button;
  Shown now = {};
};
// What he hasn't read beside the button, since its page wasn't drawn anew, he reads in the question, also if he has turned
// that off.
Question::Offering askedAlways(const Question::Offering& offering) {
  return handler([offering] {
    std::optional<Offer> now = offering();
    if (now) now->gold.isUnasked = false, now->gameSettingKey.clear();
    return now;
  });
}

struct Buttons : Owner {
  void onTap(const Shown& shown) {
    std::optional<Offer> now = shown.offering();
    if (now && now->whyNot) return say(now->whyNot);
    const bool isAsRead = now && shown.offer && now->isSame(*shown.offer) && now->gold <= shown.offer->gold;
    const bool isLate = !isAsRead && Taps::answered()->as<OfferButton>().now == shown;
    if (!now || (!isAsRead && !(isLate && now->isAsked()))) return say(Words::changedMeanwhile);
    Question::ask(isAsRead ? shown.offering : askedAlways(shown.offering), shown.isSeen);
  }
};
PerRun<Buttons> buttons;

}  // namespace

void offerOn(Node& button, const Question::Offering& offering, const Handler<bool()>& isSeen,
             const TapOptions& options) {
  std::optional<Offer> now = offering();
  const Shown& shown = button.as<OfferButton>().now = {offering, isSeen, now};
  Taps::wire(button, handler(&*buttons, &Buttons::onTap, shown), options);
  button.setLeadsOn(false);  // in a list it may have taken a reward before
  pressIsFor(button, now ? Reading{.level = now->level, .gold = now->gold} : Reading{});
}
