// What a random player's phone does by itself (circumstances.cpp): it calls him away, and its window tells of fingers and
// words in its own way.
#include <SDL2/SDL.h>
#include <fmt/format.h>

#include "component/screen/basic_panel.h"
#include "component/screen/tap.h"
#include "game/game_config.h"
#include "game/modules/social.h"
#include "game/phone_event.h"
#include "monkey/random_player.h"
#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/scene/director.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/image.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch.h"
#include "play/client.h"

namespace {

constexpr size_t kPhonesEdge = 38;  // units from an edge of the screen within which the phone's own swipes begin

// What a phone says to the client's window.
void tell(uint32_t type) {
  SDL_Event event{};
  event.type = type;
  SDL_PushEvent(&event);
}

void press(SDL_Keycode key) {
  SDL_Event event{};
  event.type = SDL_KEYDOWN;
  event.key.keysym.sym = key;
  SDL_PushEvent(&event);
}

void type(std::string_view text) {
  SDL_Event event{};
  event.type = SDL_TEXTINPUT;
  text.copy(event.text.text, sizeof event.text.text - 1);
  SDL_PushEvent(&event);
}

}  // namespace

void RandomPlayer::takePhone() {
  phone_.emplace(Phone::ANDROID);
  phone_->textAnswers["getPhoneInfo"] = R"({"localVersion": 1})";
  phone_->boolAnswers["isReLoginView"] = false;
}

void RandomPlayer::goAway() {
  static const std::vector<int> absences{5, 61, 600};  // s
  const int absence = fate_.oneOf(absences);
  const bool isEnded = fate_.chance(25);
  pass(fate_.below(second));
  say(isEnded ? "the phone ends the client" : fmt::format("away for {} s", absence));
  onPhoneCall("applicationDidEnterBackground");
  for (uint32_t type : {SDL_APP_WILLENTERBACKGROUND, SDL_APP_DIDENTERBACKGROUND}) tell(type);
  pass(1);
  if (isEnded) Client::stop();
  Clock::step(absence);
  if (isEnded) {
    enter(windowSize_);
  } else {
    onPhoneCall("applicationWillEnterForeground");
    for (uint32_t type : {SDL_APP_WILLENTERFOREGROUND, SDL_APP_DIDENTERFOREGROUND}) tell(type);
  }
  constexpr int longest = 60;                      // s: after that the client logs in again
  mayMissGains_ |= !isEnded && absence > longest;  // one that was ended shows them at its next start
  pass(second);
}

void RandomPlayer::useScreen() {
  takePhone();
  hasScreen_ = true;
}

void RandomPlayer::feel(const FingerDeed& deed) {
  constexpr float keyboard = 300;  // units by which it lifts the game
  const bool isPress = deed.tell == &Touch::began;
  if (isPress) isLifted_ = SDL_IsTextInputActive();
  // If the keyboard closes during a press, the game drops by its height, and the finger lies farther up in the game.
  const bool hasDropped = isLifted_ && !SDL_IsTextInputActive();
  const Rect at = Screen::toWindow({deed.at.x, deed.at.y + (hasDropped ? keyboard : 0), 0, 0});
  SDL_Event event{};
  event.tfinger.fingerId = 7'000'000'001 + deed.finger;  // an iPhone's are addresses
  event.tfinger.x = at.x / Screen::window().width;
  event.tfinger.y = at.y / Screen::window().height;
  event.type = SDL_FINGERMOTION;
  if (isPress) event.type = SDL_FINGERDOWN;
  if (deed.tell == &Touch::ended) event.type = SDL_FINGERUP;
  event.common.timestamp = uint32_t(int64_t(deed.when * 1000));
  SDL_PeepEvents(&event, 1, SDL_ADDEVENT, 0, 0);  // SDL_PushEvent would put the present time into it
}

void RandomPlayer::usePhone() {
  constexpr void (RandomPlayer::* deeds[])() = {
      &RandomPlayer::goAway,    &RandomPlayer::useKeyboard, &RandomPlayer::beInterrupted,
      &RandomPlayer::swipeAway, &RandomPlayer::swipeBack,   &RandomPlayer::takePicture,
      &RandomPlayer::holdPhone, &RandomPlayer::turnPhone,   &RandomPlayer::loseGraphics};
  (this->*deeds[fate_.below(std::size(deeds))])();
  pass(second);
}

// He says something in the chat.
void RandomPlayer::useKeyboard() {
  pass(second);  // until what he has tapped is open
  if (isSomethingInFront()) return;
  const std::string chat(Modules::ChatModule.name);
  {
    CausedByPlayer scope;
    GameUi::current().openModule({.moduleName = chat});
  }
  pass(2 * second);
  if (BasicPanel* panel = Client::panel("WorldChatPanel")) {
    EditBox& box = panel->getPanelRoot().find("bar/inputBox");
    Node& button = panel->getPanelRoot().find("bar/sendBtn");
    box.setText("");
    down(middleOf(box));
    pass(touch);
    up(middleOf(box));
    pass(touch);
    if (box.isOpen()) {
      write(box);
      const double before = Clock::seconds();
      const bool isCovered = Touch::taker(middleOf(button)) != &button;  // by what he has won meanwhile
      down(middleOf(button));
      pass(touch);
      up(middleOf(button));
      pass(touch);
      if (Taps::lastTime() < before && !isCovered)
        report("a tap on 发送 is lost while the keyboard is open", box.text());
    }
  }
  GameUi::current().closeModule({chat});
}

// Android's keyboards write the letters of a word, and take them back for its characters. They tell of the line breaks of
// a pasted text first, as return keys, and of an emoji in two halves.
void RandomPlayer::write(EditBox& box) {
  constexpr int longest = 40;      // characters of a line in the chat
  constexpr size_t perEvent = 30;  // bytes: ten characters
  std::string wanted;
  const size_t kind = fate_.below(3);
  if (kind == 0) {
    for (int i = 1 + int(fate_.below(2)); i < longest; ++i) wanted += "好";
    for (size_t i = 0; i < wanted.size(); i += perEvent) type(std::string_view(wanted).substr(i, perEvent));
    for (const char* letter : {"c", "h", "a", "n", "g"}) {
      type(letter);
      pass(1);
    }
    for (int i = 0; i < 5; ++i) press(SDLK_BACKSPACE);
    type("长");
    wanted += "长";
  } else if (kind == 1) {
    press(SDLK_RETURN);
    type("虎牢关\n见");
    wanted = "虎牢关见";
  } else {
    type("走\xed\xa0\xbd\xed\xb8\x80");
    wanted = "走😀";
  }
  pass(touch);
  say("write " + wanted);
  constexpr const char* kinds[] = {"composed", "pasted", "with emoji"};
  if (box.text() != wanted)
    report(fmt::format("a text typed on a phone changes: {}", kinds[kind]), box.text() + ", not " + wanted);
}

void RandomPlayer::beInterrupted() {
  pass(second);  // until his last tap is answered
  Node* target = something();
  if (!target) return;
  say("the phone rings while he presses " + nameOf(*target));
  const double before = Clock::seconds();
  const Vec2 at = middleOf(*target);
  down(at);
  pass(touch);
  up(at);  // so the phone tells that it has taken the finger
  SDL_HideWindow(SDL_GL_GetCurrentWindow());
  tell(SDL_APP_WILLENTERBACKGROUND);
  pass(second);
  SDL_ShowWindow(SDL_GL_GetCurrentWindow());
  tell(SDL_APP_DIDENTERFOREGROUND);
  if (Taps::lastTime() > before) report("a press counts that the phone has interrupted", nameOf(*target));
}

// ---- gestures that the phone takes for itself

// Nothing in the game may come of such a gesture: no tap, no request, no payment.
void RandomPlayer::gesture(const std::string& what, const std::string& target, const std::function<void()>& make) {
  const double before = Clock::seconds();
  const size_t sent = server().sent().size();
  const size_t asked = phone_->calls.size();
  const std::vector<std::string> open = GameUi::current().getShowModuleNameList();
  say(what + " on " + target);
  make();
  pass(touch);
  std::string came;
  const std::vector<std::string> requests = server().sent();
  const std::vector<std::string> now = GameUi::current().getShowModuleNameList();
  for (size_t i = sent; i < requests.size(); ++i)
    if (hasOrdered(std::atoi(requests[i].c_str()))) came += ", sends " + requests[i];
  for (size_t i = asked; i < phone_->calls.size(); ++i)
    if (phone_->calls[i].starts_with("showChargeView")) came += ", pays";
  const bool isTapped = Taps::lastTime() > before;
  for (const std::string& module : now)
    if (isTapped && std::ranges::find(open, module) == open.end()) came += ", opens " + module;
  if (isTapped || !came.empty()) report(what + " presses a button", target + came);
}

// The phone takes the finger once it has gone farther than a tap. The swipe begins on a button if one lies at the edge.
void RandomPlayer::swipe(const std::string& what, Vec2 direction, const std::function<Vec2()>& chooseStart) {
  constexpr int shortest = 17, spread = 30, looks = 10;
  pass(second);
  Vec2 from = chooseStart();
  for (int i = 0; i < looks; ++i, from = chooseStart())
    if (Node* found = Touch::taker(from); found && Taps::isWired(*found)) break;
  const Vec2 way = direction * float(shortest + int(fate_.below(spread)));
  const int moves = 1 + int(fate_.below(5));
  const Node* target = Touch::taker(from);
  // From a side he may as well drag something in the game, so something safe may come of it.
  const bool mayCount = direction.x != 0 && from.y > kPhonesEdge && target && target->touchArea()->isHarmless;
  if (target && !mayCount) gesture(what, nameOf(*target), [&] { dragFrom(from, way, moves); });
}

void RandomPlayer::swipeAway() {
  if (Keyboard::isShown()) return;  // it covers the phone's lower edge
  constexpr std::pair<const char*, Vec2> swipes[] = {{"the swipe that leaves the game", {0, 1}},
                                                     {"the swipe to the last app", {1, 0}},
                                                     {"the swipe to the next app", {-1, 0}},
                                                     {"the swipe that lowers the picture", {0, -1}}};
  const auto& [what, direction] = swipes[fate_.below(std::size(swipes))];
  swipe(what, direction,
        [this] { return Vec2{float(fate_.below(size_t(Screen::size().width))), float(fate_.below(kPhonesEdge))}; });
  if (direction.y > 0) goAway();
}

void RandomPlayer::swipeBack() {
  const bool isLeft = fate_.chance(50);
  swipe("the swipe back", {isLeft ? 1.f : -1.f, 0}, [this, isLeft] {
    const float inwards = float(fate_.below(kPhonesEdge));
    const float height = float(fate_.below(size_t(Screen::size().height)));
    return Vec2{isLeft ? inwards : Screen::size().width - inwards, height};
  });
}

// The phone takes a picture of the screen when a third finger comes down, of which the game doesn't hear.
void RandomPlayer::takePicture() {
  constexpr float apart = 70;
  pass(second);
  const Node* target = something();
  if (!target) return;
  const Vec2 one = middleOf(*target);
  const Vec2 other = one + Vec2{one.x > apart ? -apart : apart, 20};
  gesture("a picture of the screen", nameOf(*target), [&] {
    down(one, 0);
    pass(fate_.below(3));
    down(other, 1);
    pass(1 + fate_.below(touch));
    up(one, 0);
    up(other, 1);
  });
}

// One hand holds the phone, with its thumb on the screen, and the other one taps.
void RandomPlayer::holdPhone() {
  pass(second);
  Node* below = something();
  Node* wanted = something();
  // What works while it is held, as the button that records a voice, may do so.
  if (!below || !wanted || below == wanted || !Taps::isWired(*below) || below->name() == "voiceBtn") return;
  const Vec2 thumb = middleOf(*below);
  const Vec2 at = middleOf(*wanted);
  if (!Rect{0, 0, Screen::size().width, Screen::size().height}.contains(at)) return;  // as on another page
  const std::string held = nameOf(*below);
  const std::string tapped = nameOf(*wanted);
  say("tap " + tapped + " with a thumb on " + held);
  down(thumb, 1);
  pass(second);
  Node* taker = Touch::taker(at);
  const bool isHeard = taker && taker->isTouchEnabled() && Taps::isWired(*taker) && Touch::isPressHeard(*taker, at);
  const double before = Clock::seconds();
  const int heldBefore = GameConfig::run().requestsHeldBack;
  down(at);
  pass(touch);
  up(at);
  pass(second);
  if (!Client::isAt(GameStates::Scene)) return up(thumb, 1);  // the tap has led him to the login
  if (isHeard && Taps::lastTime() < before && GameConfig::run().requestsHeldBack == heldBefore)
    report("a tap is lost while a thumb rests on the screen", tapped + " beside " + held);
  gesture("a thumb that has held the phone", held, [&] { up(thumb, 1); });
}

// The window of a game that doesn't say how it is held turns with the phone.
void RandomPlayer::turnPhone() {
  if (SDL_GetHint(SDL_HINT_ORIENTATIONS)) return;
  say("the phone is turned");
  SDL_Window* window = SDL_GL_GetCurrentWindow();
  SDL_SetWindowSize(window, int(windowSize_.height), int(windowSize_.width));
  pass(second);
  if (Screen::window().width > Screen::window().height) report("the game lies down with the phone", "");
  SDL_SetWindowSize(window, int(windowSize_.width), int(windowSize_.height));
}

void RandomPlayer::loseGraphics() {
  say("the phone takes the graphics away");
  Director::frame(0);
  const Image before = Director::shot();
  tell(SDL_APP_WILLENTERBACKGROUND);
  SDL_PumpEvents();
  SDL_Window* window = SDL_GL_GetCurrentWindow();
  SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
  SDL_GL_MakeCurrent(window, SDL_GL_CreateContext(window));
  for (uint32_t type : {SDL_RENDER_DEVICE_RESET, SDL_APP_DIDENTERFOREGROUND}) tell(type);
  Director::frame(0);
  const Image after = Director::shot();
  // Letters that lie elsewhere on their page now may differ by a shade.
  auto isAlike = [](uint32_t one, uint32_t other) {
    constexpr int shades = 8;
    for (int i = 0; i < 4; ++i, one >>= 8, other >>= 8)
      if (std::abs(int(one & 255) - int(other & 255)) > shades) return false;
    return true;
  };
  if (!std::equal(before.row(0), before.row(before.height), after.row(0), isAlike))
    report("a picture is lost with the graphics", "");
}
