// Tells, while the answer to a request is heard, when the player asked for it. He may have tapped something else since
// then, and is left in peace by what comes late (GameUi::hasPlayerGoneOn). What is asked meanwhile counts as asked at that
// time, too. `Answering always({});` stands where something opens whatever he has done since.
#pragma once
#include "platform/core/cause.h"

class Answering : Because {
 public:
  explicit Answering(std::optional<double> since) : Because({now().isPlayer, since}) {}
  static std::optional<double> since() { return now().asked; }  // none while no answer is heard
};
