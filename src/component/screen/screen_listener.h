// What panels and modules have in common: they listen for events, and hear nothing while they are closed.
#pragma once
#include "game/winnings.h"

class ScreenListener {
 public:
  template <class P>
  void listen(const Event<P>& event, const typename Event<P>::Listener& call) {
    listenTo(event, call);
  }

 protected:
  ~ScreenListener() = default;
  // Calls one of the listener's own functions, with or without what the event carries. By returning WinningsShown, a
  // function tells whether it shows the player what he has won (game/winnings.h).
  template <class P, class X, class R, class... A>
  void listen(const Event<P>& event, R (X::*f)(A...)) {
    if constexpr (std::is_same_v<R, WinningsShown>) {
      Handler<WinningsShown(const P&)> call = handler(static_cast<X*>(this), f);
      listenForWinnings(event, call);
    } else {
      listen(event, handler(static_cast<X*>(this), f));
    }
  }

 private:
  virtual void listenTo(const AnyEvent& event, const AnyHandler& call) = 0;
  virtual void listenForWinnings(const AnyEvent& event, const AnyHandler& call) = 0;
};
