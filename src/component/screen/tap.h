// The one way in which buttons and other widgets get their answer to a tap.
//
//   Taps::wire(button, handler(this, &X::onUse, itemId));       // panels: onTap(button, &X::onUse, itemId)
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
  std::optional<int> guide;  // what a guide's step hands over; a finger hands nothing
  int direction = 0;         // of a swipe: 1 to the right, -1 to the left, 0 for a tap
};

enum class TapAnswer { None, Shut };  // Shut: the player can't go on there yet, so a guide that led him there may end

struct TapOptions {
  std::optional<int> lockMs = {};  // instead of the usual lock
  bool tint = false;               // darkens for a moment; the answer comes after that
  bool mute = false;
  bool isSafe = false;  // it decides nothing (TouchArea::isSafe)
  Handler<void()> onBegan = {};
  Handler<void()> onCancelled = {};
};

class Taps {
 public:
  using Call = Handler<TapAnswer(const Tap&)>;
  static void wire(Node& widget, const Call& onTap, const TapOptions& options = {});

  // Presses a widget without a finger, as a guide does. Yields none, and does nothing, while the last tap locks the
  // widget.
  static std::optional<TapAnswer> press(Node& widget, std::optional<int> guide = {}, bool silent = false);
  static bool isWired(Node& widget);
  static bool isLocked(Node& widget);  // it has just been tapped
  static Node* tappedWidget();         // whose tap is being answered right now; none at other times
  static void noteTap();               // one that is answered without wire(), as on the ground of a map
  static double lastTime();            // s, when the player tapped; 0 if he hasn't yet
  static void start();                 // when a game state begins
  static void reset();                 // when a game state ends, and with it the timers that unlock widgets
};
