#include "platform/scene/input.h"

#include <map>

#include <SDL2/SDL.h>

#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/core/phone_bridge.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/page_view.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch.h"

namespace {

// Scrolls the nearest list below the mouse that has more than it shows. Pages turn one by one.
void turnWheel(Vec2 at, float notches) {
  constexpr float step = 90;  // units
  CausedByPlayer scope;
  for (Node* node = Touch::taker(at); node; node = node->parent()) {
    auto* list = dynamic_cast<ScrollView*>(node);
    if (!list) continue;
    list->layOut();
    if (list->hiddenLength() <= 0) continue;

    auto* pages = dynamic_cast<PageView*>(list);
    if (!pages) return list->jumpTo(list->percent() - notches * step / list->hiddenLength() * 100);
    int page = pages->current();
    if (notches < 0) ++page;  // rolled towards the player
    if (notches > 0) --page;
    if (!pages->isGliding()) pages->turnTo(page);
    return;
  }
}

// Android first reports the line breaks of a pasted text as return keys, and then all of the text.
bool isPasting() { return runsOn(Phone::ANDROID) && SDL_HasEvent(SDL_TEXTINPUT); }

void pressKey(const SDL_Keysym& key) {
  constexpr int wholeText = 1 << 20;
  CausedByPlayer scope;
  Keyboard::pressed(SDL_GetKeyName(key.sym));

  // A Russian or Greek keyboard has no Latin letters, so there the key's place tells that it is V.
  const bool isForeignV = key.sym > 127 && key.scancode == SDL_SCANCODE_V;
  const bool isV = key.sym == SDLK_v || isForeignV;
  const bool pastes = (isV && key.mod & KMOD_CTRL) || (key.sym == SDLK_INSERT && key.mod & KMOD_SHIFT);
  if (pastes && Keyboard::isInUse()) {
    char* text = SDL_GetClipboardText();
    Keyboard::type(text);
    SDL_free(text);
    if (isForeignV) SDL_FlushEvent(SDL_TEXTINPUT);  // the letter that it writes even with Ctrl
  }

  static const std::map<SDL_Keycode, void (*)()> edits{
      {SDLK_BACKSPACE, &Keyboard::erase},
      {SDLK_DELETE, &Keyboard::eraseNext},
      {SDLK_LEFT, [] { Keyboard::moveCaret(-1); }},
      {SDLK_RIGHT, [] { Keyboard::moveCaret(1); }},
      {SDLK_UP, [] { Keyboard::moveCaretDown(-1); }},
      {SDLK_DOWN, [] { Keyboard::moveCaretDown(1); }},
      {SDLK_HOME, [] { Keyboard::moveCaret(-wholeText); }},
      {SDLK_END, [] { Keyboard::moveCaret(wholeText); }},
      {SDLK_RETURN,
       [] {
         if (!isPasting()) Keyboard::enter();
       }},
      {SDLK_KP_ENTER, &Keyboard::enter},
  };
  if (auto edit = edits.find(key.sym); edit != edits.end()) edit->second();
}

// Whether the phone has taken all fingers for itself. Many Androids do so when a third one comes down, for a picture of
// the screen, and an iPad with the four or five that leave the game. They report the fingers as if they had been lifted,
// but sooner after each other than a hand does it. An iPhone reports two thumbs at once, too, if they are lifted during
// the same frame.
bool areTakenByPhone(const SDL_TouchFingerEvent& lifted) {
  constexpr uint32_t atOnce = 2;  // ms
  // At least this many other fingers are reported with the first one.
  const int otherFingers = runsOn(Phone::ANDROID) ? 1 : 2;
  SDL_Event next[2]{};
  SDL_PeepEvents(next, otherFingers, SDL_PEEKEVENT, SDL_FIRSTEVENT, SDL_LASTEVENT);
  const SDL_Event& last = next[otherFingers - 1];
  return last.type == SDL_FINGERUP && last.common.timestamp - lifted.timestamp < atOnce;
}

}  // namespace

void handleInput(const SDL_Event& event) {
  // After a stall the window reports all at once what the player has done meanwhile.
  const double secondsAgo = Clock::steppedByHand() ? 0 : double(SDL_GetTicks() - event.common.timestamp) / 1000;
  const double when = Clock::seconds() - secondsAgo;
  auto mouse = [](int x, int y) { return Screen::fromWindow({float(x), float(y)}); };
  auto finger = [](const SDL_TouchFingerEvent& touch) {
    return Screen::fromPixel({touch.x * Screen::window().width, touch.y * Screen::window().height});
  };

  if (event.type == SDL_TEXTINPUT) Keyboard::type(event.text.text);
  if (event.type == SDL_KEYDOWN) pressKey(event.key.keysym);
  if (event.type == SDL_KEYUP) Keyboard::released(SDL_GetKeyName(event.key.keysym.sym));
  if (event.type == SDL_MOUSEWHEEL) turnWheel(mouse(event.wheel.mouseX, event.wheel.mouseY), event.wheel.preciseY);

  if (event.type == SDL_MOUSEBUTTONDOWN && event.button.button == SDL_BUTTON_LEFT)
    Touch::began(0, mouse(event.button.x, event.button.y), when);
  if (event.type == SDL_MOUSEBUTTONUP && event.button.button == SDL_BUTTON_LEFT)
    Touch::ended(0, mouse(event.button.x, event.button.y), when);
  if (event.type == SDL_MOUSEMOTION) {
    if (event.motion.state & SDL_BUTTON_LMASK) return Touch::moved(0, mouse(event.motion.x, event.motion.y), when);
    Touch::cancelled(0);  // the button came up, but the window wasn't told
  }

  if (event.type == SDL_FINGERDOWN) Touch::began(int(event.tfinger.fingerId), finger(event.tfinger), when);
  if (event.type == SDL_FINGERMOTION) Touch::moved(int(event.tfinger.fingerId), finger(event.tfinger), when);
  if (event.type == SDL_FINGERUP) {
    if (areTakenByPhone(event.tfinger)) return Touch::cancelAll();
    Touch::ended(int(event.tfinger.fingerId), finger(event.tfinger), when);
  }
}
