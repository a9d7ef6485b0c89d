// The steps that a player does with his fingers, or with a keyboard.
#include <SDL2/SDL.h>
#include <fmt/format.h>

#include "component/screen/basic_panel.h"
#include "component/screen/tap.h"
#include "platform/core/characters.h"
#include "platform/core/clock.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/screen.h"
#include "platform/scene/scroll_view.h"
#include "platform/scene/touch.h"
#include "play/client.h"
#include "play/play.h"
#include "play/widgets.h"
#include "play/words.h"
#include "support/text_check.h"
#include "support/window_events.h"

namespace {

constexpr double kTap = 0.1;     // s that a finger rests where it taps
constexpr double kPatience = 5;  // s: a tip may lie over a widget until it ends by itself

void pressKey(SDL_Keycode code) {
  for (auto kind : {SDL_KEYDOWN, SDL_KEYUP}) {
    SDL_Event event{};
    event.type = kind;
    event.key.keysym.sym = code;
    SDL_PushEvent(&event);
  }
}

void expectOnScreen(Vec2 at) {
  if (!Screen::contains(at)) throw Failed{"a widget on the screen", fmt::format("it is at {:.0f}, {:.0f}", at.x, at.y)};
}

}  // namespace

// ---- where to touch

Node& Play::findWidget(Words& words) {
  const std::string name = words.takeWord("a panel");
  const std::string path = words.takeWord("a widget");
  if (Node* popup = Client::popup(name)) return findInside(*popup, path);

  BasicPanel* panel = Client::panel(name);
  if (!panel) throw Failed{name + " shown", namesShown()};

  // The path may begin with a name that the panel's code has given to a widget.
  const size_t slash = path.find('/');
  Node* exposed = panel->exposed(path.substr(0, slash));
  if (!exposed) return findInside(panel->getPanelRoot(), path);
  return slash == path.npos ? *exposed : findInside(*exposed, path.substr(slash + 1));
}

Vec2 Play::awaitPlace(Words& words) {
  if (auto x = words.takeNumberIfNext()) return {float(*x), words.takeNumber("y")};
  if (words.takeIfNext("middle")) return {Screen::size().width / 2, Screen::size().height / 2};
  if (words.takeIfNext("again")) return lastTouched_;
  return awaitWidget(words);
}

// Waits as a player does until he sees the widget and can reach it. From then on the client itself may refuse a tap, but
// only for a moment.
Vec2 Play::awaitWidget(Words& words) {
  const Words start = words;
  Vec2 middle{-1e9f, 0};                 // far away, so that the widget counts as moving when it is first seen
  std::optional<double> reachableSince;  // since when only the client itself has refused a tap

  tryFor(kPatience, [&] {
    words = start;
    const Vec2 middleBefore = middle;
    const std::optional<double> reachableBefore = std::exchange(reachableSince, {});

    Node& widget = findWidget(words);
    middle = middleOf(widget);
    expectOnScreen(middle);
    if ((middle - middleBefore).length() > 0.5f) throw Failed{"a widget at rest", "it moves"};
    expectSeen(widget);
    Node* taker = Touch::taker(middle);
    if (taker && !taker->isWithin(widget) && !widget.isWithin(*taker))
      throw Failed{"nothing in front of it", "a tap there goes to " + pathOf(*taker)};

    reachableSince = reachableBefore.value_or(Clock::seconds());
    const bool isGrey = taker && !taker->isTouchEnabled();
    if (isGrey) return;  // the player taps in vain
    if (Taps::isLocked(widget)) throw Failed{"a widget that answers", "it is locked after the last tap"};
    if (taker && !Touch::isPressHeard(*taker, middle))
      throw Failed{"a widget that has been seen", "it has just come there"};
  });

  constexpr double longestRefusal = 0.7;  // s
  const double refused = Clock::seconds() - *reachableSince;
  if (refused > longestRefusal)
    throw Failed{fmt::format("a tap to be taken within {} s", longestRefusal), fmt::format("{:.2f} s", refused)};
  return middle;
}

// ---- fingers

// A finger comes down, moves or is lifted; then a frame passes.
void Play::sendFinger(unsigned event, Vec2 at, int finger) {
  if (event == SDL_FINGERDOWN) lastTouched_ = at;

  const Rect port = Screen::viewport();
  const Size pixels = Screen::window();
  SDL_Event sent{};
  sent.type = event;
  sent.tfinger.fingerId = finger;
  sent.tfinger.x = (port.x + at.x * Screen::pixelsPerUnit()) / pixels.width;
  sent.tfinger.y = 1 - (port.y + at.y * Screen::pixelsPerUnit()) / pixels.height;
  SDL_PushEvent(&sent);
  frame();
}

void Play::tap(Words& words) {
  const std::string target = Words(words).takeRest();
  const Vec2 at = awaitPlace(words);

  // Something must come of a tap on a widget that was named, unless it is grey.
  const bool isNamed = std::isalpha(target[0]) && target != "again" && target != "middle";
  const Node* taker = Touch::taker(at);
  if (isNamed && taker && taker->isTouchEnabled()) taps_.onTap(target);

  sendFinger(SDL_FINGERDOWN, at);
  passTime(kTap);
  sendFinger(SDL_FINGERUP, at);
}

void Play::hold(Words& words) {
  const Vec2 at = awaitPlace(words);
  sendFinger(SDL_FINGERDOWN, at);
  passTime(words.takeNumber("seconds"));
  sendFinger(SDL_FINGERUP, at);
}

void Play::drag(Words& words) {
  constexpr int moves = 10;
  const Vec2 at = awaitPlace(words);
  Vec2 by;
  if (words.takeIfNext("onto")) {
    by = awaitPlace(words) - at;
  } else {
    by = {words.takeNumber("a distance to the right"), words.takeNumber("a distance upwards")};
  }

  sendFinger(SDL_FINGERDOWN, at);
  for (int i = 1; i <= moves; ++i) sendFinger(SDL_FINGERMOTION, at + by * (float(i) / moves));
  if (words.takeIfNext("resting")) passTime(0.2);  // so that nothing flies on
  sendFinger(SDL_FINGERUP, at + by);
}

void Play::pinch(Words& words) {
  constexpr int moves = 20;
  const Vec2 middle = awaitPlace(words);
  const float from = words.takeNumber("a distance");
  const float to = words.takeNumber("a distance");
  auto sendBoth = [&](unsigned event, float apart) {
    sendFinger(event, middle - Vec2{apart / 2, 0}, 0);
    sendFinger(event, middle + Vec2{apart / 2, 0}, 1);
  };

  sendBoth(SDL_FINGERDOWN, from);
  for (int i = 1; i <= moves; ++i) sendBoth(SDL_FINGERMOTION, from + (to - from) * float(i) / moves);
  sendBoth(SDL_FINGERUP, to);
}

void Play::rest(Words& words) {
  constexpr int restingFinger = 1;
  const Vec2 resting = awaitPlace(words);
  const Vec2 tapped = awaitPlace(words);

  sendFinger(SDL_FINGERDOWN, resting, restingFinger);
  passTime(0.6);

  sendFinger(SDL_FINGERDOWN, tapped);
  passTime(kTap);
  sendFinger(SDL_FINGERUP, tapped);

  passTime(1.5);
  sendFinger(SDL_FINGERUP, resting, restingFinger);
}

// ---- without a finger

void Play::scroll(Words& words) {
  auto* list = dynamic_cast<ScrollView*>(&findWidget(words));
  if (!list) throw Failed{"a list", "something that doesn't scroll"};
  list->scrollTo(words.takeNumber("percent"), 0.5f);
  passTime(0.6);
}

void Play::press(Words& words) {
  const Words start = words;
  tryFor(kPatience, [&] {
    words = start;
    Node& widget = findWidget(words);
    std::optional<int> argument;
    if (!words.isAtEnd()) argument = int(words.takeNumber("a number"));
    if (!Taps::press(widget, argument)) throw Failed{"a widget that answers", "it is locked or answers no tap"};
  });
  frame();
}

void Play::type(Words& words) {
  const bool isDraft = words.takeIfNext("draft");
  Words sameWidget = words;
  tap(words);

  pressKey(SDLK_END);
  const EditBox& box = findWidget(sameWidget).as<EditBox>();
  for (size_t i = 0; i < box.text().size(); ++i) pressKey(SDLK_BACKSPACE);

  const std::string text = words.takeRest();
  for (std::string_view character : charactersOf(text)) sendText(character);
  if (!isDraft) pressKey(SDLK_RETURN);
  frame();
}

void Play::key(Words& words) {
  const std::string name = words.takeWord("a key");
  const SDL_Keycode code = SDL_GetKeyFromName(name.c_str());
  if (code == SDLK_UNKNOWN) throw Failed{"a key", name};
  pressKey(code);
  frame();
}
