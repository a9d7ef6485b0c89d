// The one way in which buttons and other widgets get their answer to a tap.
//
//   Taps::wire(button, handler(this, &X::onUse, itemId));       // panels: onGuardedTap(button, &X::onUse, itemId)
//
// A tap plays the button sound, and further taps that would call the same function are ignored for a moment: longer
// when the tap sent a message to the server. The new-player guide presses widgets by the same way as a finger.
#pragma once
#include <optional>

#include "platform/core/handler.h"
#include "platform/scene/geometry.h"

class Node;

struct Tap {
  Node& widget;
  std::optional<int> guide;  // a number that the guide's step hands over; a finger hands over none
  int direction = 0;         // of a swipe: 1 to the right, -1 to the left, 0 for a tap
};

// Shut: the player can't go on there yet, so a guide that led him there may end.
enum class TapAnswer { None, Shut };

struct TapOptions {
  std::optional<int> lockMs = {};  // how long further taps are ignored, if not as usual
  bool tint = false;               // the widget darkens for a moment before the tap is answered
  bool mute = false;
  bool isHarmless = false;           // the tap decides nothing (TouchArea::isHarmless)
  Handler<void()> onBegan = {};      // called when the finger comes down
  Handler<void()> onCancelled = {};  // called when the press ends without a tap
};

class Taps {
 public:
  using Call = Handler<TapAnswer(const Tap&)>;
  static void wire(Node& widget, const Call& onTap, const TapOptions& options = {});

  // Presses a widget without a finger, as a guide does. While the last tap locks the widget, this does nothing and
  // yields no answer.
  static std::optional<TapAnswer> press(Node& widget, std::optional<int> guide = {}, bool silent = false);
  static bool isWired(Node& widget);
  static bool isLocked(Node& widget);  // whether it ignores taps, as it has just been tapped
  static Node* tappedWidget();         // the one whose tap is being answered right now; null at other times
  static void noteTap();               // notes a tap that is answered without wire(), as on the ground of a map
  static double lastTime();            // s, when the player last tapped; 0 if he hasn't yet
  static void start();                 // called when a game state begins
  static void reset();                 // called when a game state ends, and with it the timers that unlock widgets
};
