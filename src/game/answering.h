// Tells, while the answer to a request is handled, when the player asked for it. If he has tapped something else since
// then, a late answer doesn't disturb him (GameUi::hasPlayerMovedOn). Requests that the answer leads to count as asked
// at that time, too.
#pragma once
#include "platform/core/cause.h"

class Answering : ScopedCause {
 public:
  // As if the answer to a request from that time were handled. BasicProxy sets both times for real ones.
  explicit Answering(std::optional<double> since)
      : ScopedCause({.isPlayer = Cause::now().isPlayer, .lastAsked = since, .firstAsked = since}) {}

  // When the player last tapped for this answer: he may have done so again while he waited. None while no answer is
  // handled.
  static std::optional<double> lastAsked() { return Cause::now().lastAsked; }
  // When the request was sent. None while no answer is handled.
  static std::optional<double> firstAsked() { return Cause::now().firstAsked; }
};

// Calls `show`. What it opens is shown even if the player has moved on.
template <class F>
auto showAnyway(const F& show) {
  const Answering nothing(std::nullopt);
  return show();
}
