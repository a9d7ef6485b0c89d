// A button that does what its offer says: at once if nothing is to be asked, else after a question. It is wired each
// time that it is drawn:
//
//   offerOn(find("top/addBtn"), this, &ArenaMainPanel::moreFightsOffer);
//
// All buttons that cost gold or goods are wired like this: a player who has read another offer than the present one is
// asked first, or pays nothing. While it is seen, the button asks for its offer again each second, so an offer that
// changes with the time, such as a fight that is free after a pause, needs no more.
#pragma once
#include "component/screen/tap.h"
#include "component/widget/question.h"

class Node;

void wireOffer(Node& button, const Question::Offering& offering, const Handler<bool()>& isOpen,
               const TapOptions& options);

// `by` is the panel or module that makes the offer, or a widget of one.
template <class X>
void offerOn(Node& button, X* by, const Question::Offering& offering, const TapOptions& options = {}) {
  wireOffer(button, offering, Question::whileOpen(by), options);
}

template <class X, class Y, class... A, class... B>
void offerOn(Node& button, X* by, std::optional<Offer> (Y::*offer)(A...) const, const B&... about) {
  const Question::Offering offering = handler(static_cast<const Y*>(by), offer, about...);
  offerOn(button, by, offering);
}

template <class X, class Y, class... A, class... B>
void offerOn(Node& button, X* by, std::optional<Offer> (Y::*offer)(A...), const B&... about) {
  const Question::Offering offering = handler(static_cast<Y*>(by), offer, about...);
  offerOn(button, by, offering);
}
