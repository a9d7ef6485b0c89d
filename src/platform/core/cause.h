// Why the client does what it does now: the player has tapped something, the answer to a request has come, or neither.
// A timer or action that is started for a single call passes the cause on to that call.
#pragma once
#include <memory>
#include <optional>
#include <utility>

struct AgreedPrice;  // game/agreed_price.h

struct Cause {
  bool isPlayer = false;
  std::optional<double> lastAsked = {};            // while an answer is handled: when the player last asked for it
  std::shared_ptr<const AgreedPrice> agreed = {};  // the price on what he has pressed (component/widget/offer_button.h)
  std::optional<double> firstAsked = {};           // while an answer is handled: when its request was sent
};

// Sets the cause for as long as it exists.
class Because {
 public:
  explicit Because(const Cause& cause) : outer_(std::exchange(now_, cause)) { deeds_ += cause.isPlayer; }
  ~Because() { now_ = outer_; }
  Because(const Because&) = delete;
  static const Cause& now() { return now_; }
  static unsigned deeds() { return deeds_; }  // counts up with whatever the player causes

 private:
  static inline Cause now_;
  static inline unsigned deeds_ = 0;
  const Cause outer_;
};

// The cause is a touch or a key of the player's.
class PlayersHand : Because {
 public:
  PlayersHand() : Because({true, now().lastAsked, now().agreed}) {}
};

// The player has read the price and agreed to it.
class Agreement : Because {
 public:
  explicit Agreement(std::shared_ptr<const AgreedPrice> price)
      : Because({now().isPlayer, now().lastAsked, std::move(price)}) {}
};
