// Tells, while the answer to a request is handled, when the player asked for it. If he has tapped something else since
// then, a late answer doesn't disturb him (GameUi::hasPlayerGoneOn). Requests that the answer leads to count as asked
// at that time, too. `Answering always({});` is for what opens whatever he has done since.
#pragma once
#include "platform/core/cause.h"

class Answering : Because {
 public:
  explicit Answering(std::optional<double> since) : Because({now().isPlayer, since, {}, since}) {}
  static std::optional<double> lastAsked() { return now().lastAsked; }  // none while no answer is handled
  static std::optional<double> firstAsked() { return now().firstAsked; }
};
