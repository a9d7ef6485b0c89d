// Why the client does what it does now: the player has tapped something, the answer to a request has come, or neither.
// A timer or action that is started for a single call passes the cause on to that call.
#pragma once
#include <memory>
#include <optional>
#include <utility>

struct AgreedPrice;  // game/agreed_price.h

struct Cause {
  bool isPlayer = false;
  // While an answer is handled: when the player last asked for it, in Clock::seconds(). He may have tapped again while
  // he waited.
  std::optional<double> lastAsked = {};
  // While an answer is handled: when its request was sent. CausedByPlayer and AgreedByPlayer leave it out: what the
  // player does himself is no part of the answer. They keep lastAsked, which tells whether he has moved on since.
  std::optional<double> firstAsked = {};
  // The price on the button that the player has pressed (component/widget/offer_button.h); null if it had none.
  std::shared_ptr<const AgreedPrice> agreed = {};

  static const Cause& now();
  static unsigned playerActions();  // rises with each thing that the player causes
};

// Whatever happens while one exists has this cause.
class ScopedCause {
 public:
  explicit ScopedCause(const Cause& cause) : outer_(std::exchange(now_, cause)) { playerActions_ += cause.isPlayer; }
  ~ScopedCause() { now_ = outer_; }
  ScopedCause(const ScopedCause&) = delete;

 private:
  friend Cause;
  static inline Cause now_;
  static inline unsigned playerActions_ = 0;
  const Cause outer_;
};

inline const Cause& Cause::now() { return ScopedCause::now_; }
inline unsigned Cause::playerActions() { return ScopedCause::playerActions_; }

// The player has touched the screen or pressed a key.
struct CausedByPlayer : ScopedCause {
  CausedByPlayer()
      : ScopedCause({.isPlayer = true, .lastAsked = Cause::now().lastAsked, .agreed = Cause::now().agreed}) {}
};

// The player has read the price and agreed to it.
struct AgreedByPlayer : ScopedCause {
  explicit AgreedByPlayer(std::shared_ptr<const AgreedPrice> price)
      : ScopedCause(
            {.isPlayer = Cause::now().isPlayer, .lastAsked = Cause::now().lastAsked, .agreed = std::move(price)}) {}
};
