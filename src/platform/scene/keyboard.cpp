#include "platform/scene/keyboard.h"

#include <set>

#include <SDL2/SDL.h>

#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/core/phone_bridge.h"
#include "platform/core/until_restart.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/screen.h"

namespace {

struct State {
  std::weak_ptr<Node> box;  // the one in which the player writes
  Handler<void(const std::string&)> onPressed;
  std::vector<Handler<void(const std::string&)>> onReleased;
  std::set<std::string> typedKeys;  // went down while something was written: their release is no command either
  double lastTyped = -1e9;          // Clock::seconds()
  SDL_Rect line{};                  // where the player writes, in the window's points
  std::string firstHalf;            // of an emoji, until the other half comes
};
UntilRestart<State> state;

std::shared_ptr<EditBox> openBox() { return std::static_pointer_cast<EditBox>(state->box.lock()); }

// Android writes an emoji as two halves of three bytes each, which nobody else can read. A long text comes in pieces,
// perhaps with the halves apart: then the first half is left out here, and kept for the next piece.
std::string joinHalves(std::string text) {
  enum Half { FIRST = 0xa0, SECOND = 0xb0 };  // the upper bits of its second byte
  auto isHalf = [&text](size_t at, Half half) {
    return at + 3 <= text.size() && text[at] == '\xed' && (text[at + 1] & 0xf0) == half;
  };

  for (size_t i = 0; i < text.size(); ++i) {
    if (!isHalf(i, FIRST)) continue;
    if (i + 3 == text.size()) {
      state->firstHalf = text.substr(i);
      text.resize(i);
    } else if (isHalf(i + 3, SECOND)) {
      auto bits = [&text, i](size_t at, int mask) { return unsigned(text[i + at] & mask); };
      const unsigned codePoint = 0x10000 + (bits(1, 15) << 16 | bits(2, 63) << 10 | bits(4, 15) << 6 | bits(5, 63));
      const char whole[] = {char(0xf0 | codePoint >> 18), char(0x80 | (codePoint >> 12 & 63)),
                            char(0x80 | (codePoint >> 6 & 63)), text[i + 5]};
      text.replace(i, 6, whole, sizeof whole);
    }
  }
  return text;
}

// When an iPhone's keyboard closes, it still writes the word that was being composed. SDL drops text that comes so
// late, unless it is taken at once.
void stopWriting() {
  auto write = [](void*, SDL_Event* e) {
    if (e->type == SDL_TEXTINPUT) Keyboard::type(e->text.text);
    return 0;
  };
  const bool isIphone = runsOn(Phone::IOS);  // on Android another thread would call `write`
  if (isIphone) SDL_AddEventWatch(write, nullptr);
  SDL_StopTextInput();
  if (isIphone) SDL_DelEventWatch(write, nullptr);
}

void sendLineToSystem(const Rect& line) {
  const SDL_Rect newLine{int(line.x), int(line.y), int(line.width), int(line.height)};
  const SDL_Rect oldLine = state->line;
  state->line = newLine;
  SDL_SetTextInputRect(&newLine);
  // Android looks at the line only when its keyboard is asked for. If that isn't done again, the keyboard covers the
  // next lines of a long text.
  const bool hasMoved = SDL_IsTextInputActive() && !SDL_RectEquals(&newLine, &oldLine);
  if (hasMoved && runsOn(Phone::ANDROID)) SDL_StartTextInput();
}

}  // namespace

void Keyboard::type(std::string_view text) {
  const std::string firstHalf = std::exchange(state->firstHalf, "");
  const std::string wholeCharacters = joinHalves(firstHalf + std::string(text));
  if (auto box = openBox()) box->type(wholeCharacters);
}

void Keyboard::erase() {
  if (auto box = openBox()) box->erase();
}

void Keyboard::eraseNext() {
  if (auto box = openBox()) box->eraseNext();
}

void Keyboard::moveCaret(int characters) {
  if (auto box = openBox()) box->moveCaret(characters);
}

void Keyboard::moveCaretDown(int lines) {
  if (auto box = openBox()) box->moveCaretDown(lines);
}

void Keyboard::enter() {
  auto box = openBox();
  if (!box || !box->onReturnKey_.alive()) return confirm();
  box->onConfirmed_();
  box->onReturnKey_();
}

void Keyboard::close(bool isConfirmed) {
  stopWriting();
  auto box = openBox();
  state->box.reset();
  if (box) box->onClosed(isConfirmed);
}

void Keyboard::open(EditBox& box) {
  if (isInUse() && !box.isOpen()) close();  // an open box only wants the phone's keyboard back
  state->box = box.weak_from_this();
  noteCaret(box);
  SDL_StartTextInput();
}

Rect Keyboard::writtenLine(const EditBox& box) {
  const Rect boxArea = box.worldBox();
  const Rect line = box.worldTransform() * box.caretLine();
  return Screen::toWindow(line.intersection(boxArea));
}

void Keyboard::noteCaret(const EditBox& box) { sendLineToSystem(writtenLine(box)); }

bool Keyboard::isInUse() { return openBox() != nullptr; }
bool Keyboard::isOpenFor(const EditBox& box) { return openBox().get() == &box; }
bool Keyboard::isShown() { return isInUse() && SDL_IsTextInputActive(); }

void Keyboard::closeIn(const Node& branch) {
  if (const auto box = openBox(); box && box->isWithin(branch)) close();
}

void Keyboard::tappedAt(Vec2 at) {
  auto box = openBox();
  if (!box || box->hitTest(at)) return;
  CausedByPlayer scope;
  leave();
}

void Keyboard::leave() {
  auto box = openBox();
  if (!box) return;
  const bool isConfirmed = !box->isConfirmedByReturnAlone_;
  close(isConfirmed);
}

void Keyboard::pressed(const std::string& key) {
  constexpr double pause = 1;  // s; a key that follows sooner still belongs to the writing
  const bool isWriting = openBox() || state->onPressed.alive();
  const bool goesOnWriting = key.size() == 1 && Clock::seconds() - state->lastTyped < pause;
  if (isWriting || goesOnWriting) {
    state->typedKeys.insert(key);
    state->lastTyped = Clock::seconds();
  }
  if (!openBox()) state->onPressed(key);
}

void Keyboard::released(const std::string& key) {
  const bool wasTyped = state->typedKeys.erase(key) > 0;
  if (wasTyped || openBox()) return;
  std::erase_if(state->onReleased, [](auto& call) { return !call.alive(); });
  for (auto& call : std::vector(state->onReleased)) call(key);
}

void Keyboard::onReleased(const Handler<void(const std::string&)>& call) { state->onReleased.push_back(call); }
void Keyboard::onPressed(const Handler<void(const std::string&)>& call) { state->onPressed = call; }
