// Why the client does what it does now: the player has tapped something, an answer comes to what he has asked for then,
// or neither. Timers and actions that are started for one call carry it on to that call.
#pragma once
#include <memory>
#include <optional>
#include <utility>

struct AgreedPrice;  // game/agreed_price.h

struct Cause {
  bool isPlayer = false;
  std::optional<double> asked = {};                // when, while the answer to a request is heard
  std::shared_ptr<const AgreedPrice> agreed = {};  // he has pressed what tells it (component/widget/offer_button.h)
};

// Holds while it stands.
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

// The client does what a finger tells it.
class PlayersHand : Because {
 public:
  PlayersHand() : Because({true, now().asked, now().agreed}) {}
};

// He has read what it costs, and wants it.
class Agreement : Because {
 public:
  explicit Agreement(std::shared_ptr<const AgreedPrice> price)
      : Because({now().isPlayer, now().asked, std::move(price)}) {}
};
