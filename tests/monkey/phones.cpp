// What a random player's phone does by itself (circumstances.cpp): it calls him away, and its window tells of fingers
// and words in its own way.
#include <SDL2/SDL.h>
#include <fmt/format.h>

#include "component/screen/basic_panel.h"
#include "component/screen/tap.h"
#include "game/game_config.h"
#include "game/modules/social.h"
#include "game/phone_event.h"
#include "monkey/random_player.h"
#include "platform/core/clock.h"
#include "platform/scene/director.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/image.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/screen.h"
#include "platform/scene/touch.h"
#include "play/client.h"
#include "support/window_events.h"

namespace {

constexpr size_t kPhonesEdge = 38;  // units from an edge of the screen within which the phone's own swipes begin

// What a phone tells the client's window.
void sendKey(SDL_Keycode key) {
  SDL_Event event{};
  event.type = SDL_KEYDOWN;
  event.key.keysym.sym = key;
  SDL_PushEvent(&event);
}

}  // namespace

// ---- away

void RandomPlayer::takeAndroidPhone() {
  phone_.emplace(Phone::ANDROID);
  phone_->textAnswers["getPhoneInfo"] = R"({"localVersion": 1})";
}

void RandomPlayer::leaveForAWhile() {
  static const std::vector<int> absences{5, 61, 600};  // s
  const int absence = fate_.oneOf(absences);
  const bool isEnded = fate_.chance(25);
  passFrames(fate_.below(second));

  log(isEnded ? "the phone ends the client" : fmt::format("away for {} s", absence));
  onPhoneCall("applicationDidEnterBackground");
  sendEvent(SDL_APP_WILLENTERBACKGROUND);
  sendEvent(SDL_APP_DIDENTERBACKGROUND);
  passFrames(1);
  if (isEnded) Client::stop();
  Clock::step(absence);

  if (isEnded) {
    startAndReachCity(windowSize_);
  } else {
    onPhoneCall("applicationWillEnterForeground");
    sendEvent(SDL_APP_WILLENTERFOREGROUND);
    sendEvent(SDL_APP_DIDENTERFOREGROUND);
  }

  constexpr int longest = 60;                      // s: after that the client logs in again
  mayMissGains_ |= !isEnded && absence > longest;  // a client that was ended shows them at its next start
  passFrames(second);
}

// ---- phone

void RandomPlayer::takePhoneWithTouchscreen() {
  takeAndroidPhone();
  hasTouchscreen_ = true;
}

void RandomPlayer::sendToWindow(const FingerEvent& touch) {
  constexpr float keyboardHeight = 300;  // units by which the keyboard lifts the game
  const bool isPress = touch.tell == &Touch::began;
  const bool isRelease = touch.tell == &Touch::ended;
  if (isPress) wasLiftedByKeyboard_ = SDL_IsTextInputActive();

  // If the keyboard closes during a press, the game drops by its height, and the finger lies farther up in the game.
  const bool hasDropped = wasLiftedByKeyboard_ && !SDL_IsTextInputActive();
  const Rect at = Screen::toWindow({touch.at.x, touch.at.y + (hasDropped ? keyboardHeight : 0), 0, 0});

  SDL_Event event{};
  event.tfinger.fingerId = 7'000'000'001 + touch.finger;  // an iPhone's are addresses
  event.tfinger.x = at.x / Screen::window().width;
  event.tfinger.y = at.y / Screen::window().height;
  event.type = SDL_FINGERMOTION;
  if (isPress) event.type = SDL_FINGERDOWN;
  if (isRelease) event.type = SDL_FINGERUP;
  event.common.timestamp = uint32_t(int64_t(touch.when * 1000));
  SDL_PeepEvents(&event, 1, SDL_ADDEVENT, 0, 0);  // SDL_PushEvent would put the present time into it
}

void RandomPlayer::letPhoneInterfere() {
  constexpr void (RandomPlayer::* events[])() = {
      &RandomPlayer::leaveForAWhile,       &RandomPlayer::writeInChat,   &RandomPlayer::beInterruptedByCall,
      &RandomPlayer::swipeFromLowerEdge,   &RandomPlayer::swipeFromSide, &RandomPlayer::takePicture,
      &RandomPlayer::tapWithThumbOnScreen, &RandomPlayer::turnPhone,     &RandomPlayer::loseGraphics};
  const auto event = events[fate_.below(std::size(events))];
  (this->*event)();
  passFrames(second);
}

// ---- the keyboard

void RandomPlayer::writeInChat() {
  passFrames(second);  // until what the player has tapped is open
  if (isSomethingInFront()) return;

  const std::string chat(Modules::ChatModule.name);
  openScreen(chat);
  passFrames(2 * second);
  if (BasicPanel* panel = Client::panel("WorldChatPanel")) writeAndSend(panel->getPanelRoot());
  GameUi::current().closeModule({chat});
}

void RandomPlayer::writeAndSend(Node& chatPanel) {
  EditBox& box = chatPanel.find("bar/inputBox");
  Node& sendButton = chatPanel.find("bar/sendBtn");
  box.setText("");
  touch(middleOf(box));
  passFrames(tapLength);
  if (!box.isOpen()) return;

  typeAsPhonesDo(box);

  const double before = Clock::seconds();
  const bool isCovered = !isReachable(sendButton);  // by what the player has won meanwhile
  touch(middleOf(sendButton));
  passFrames(tapLength);
  const bool isHeard = Taps::lastTime() >= before;
  if (!isHeard && !isCovered) report("a tap on 发送 is lost while the keyboard is open", box.text());
}

// Android's keyboards write the letters of a word, and take them back for its characters. They tell of the line breaks
// of a pasted text first, as return keys, and of an emoji in two halves.
void RandomPlayer::typeAsPhonesDo(EditBox& box) {
  enum Kind : size_t { COMPOSED, PASTED, WITH_EMOJI, KINDS };
  constexpr const char* names[] = {"composed", "pasted", "with emoji"};
  std::string wanted;

  const size_t kind = fate_.below(KINDS);
  if (kind == COMPOSED) {
    constexpr int longest = 40;      // characters of a line in the chat
    constexpr size_t perEvent = 30;  // bytes: ten characters
    for (int i = 1 + int(fate_.below(2)); i < longest; ++i) wanted += "好";
    for (size_t i = 0; i < wanted.size(); i += perEvent) sendText(std::string_view(wanted).substr(i, perEvent));

    const std::string_view letters = "chang";
    for (size_t i = 0; i < letters.size(); ++i) {
      sendText(letters.substr(i, 1));
      passFrames(1);
    }
    for (size_t i = 0; i < letters.size(); ++i) sendKey(SDLK_BACKSPACE);
    sendText("长");
    wanted += "长";
  } else if (kind == PASTED) {
    sendKey(SDLK_RETURN);
    sendText("虎牢关\n见");
    wanted = "虎牢关见";
  } else {
    sendText("走\xed\xa0\xbd\xed\xb8\x80");
    wanted = "走😀";
  }

  passFrames(tapLength);
  log("write " + wanted);
  if (box.text() != wanted)
    report(fmt::format("a text typed on a phone changes: {}", names[kind]), box.text() + ", not " + wanted);
}

// ---- interruptions

void RandomPlayer::beInterruptedByCall() {
  passFrames(second);  // until the player's last tap is answered
  Node* target = randomTarget();
  if (!target) return;

  log("the phone rings while he presses " + pathOf(*target));
  const double before = Clock::seconds();
  touch(middleOf(*target));  // a phone that takes the finger tells that it was lifted
  SDL_HideWindow(SDL_GL_GetCurrentWindow());
  sendEvent(SDL_APP_WILLENTERBACKGROUND);
  passFrames(second);
  SDL_ShowWindow(SDL_GL_GetCurrentWindow());
  sendEvent(SDL_APP_DIDENTERFOREGROUND);

  if (Taps::lastTime() > before) report("a press counts that the phone has interrupted", pathOf(*target));
}

// The window of a game that doesn't say how it is held turns with the phone.
void RandomPlayer::turnPhone() {
  if (SDL_GetHint(SDL_HINT_ORIENTATIONS)) return;

  log("the phone is turned");
  SDL_Window* window = SDL_GL_GetCurrentWindow();
  SDL_SetWindowSize(window, int(windowSize_.height), int(windowSize_.width));
  passFrames(second);
  if (Screen::window().width > Screen::window().height) report("the game lies down with the phone", "");
  SDL_SetWindowSize(window, int(windowSize_.width), int(windowSize_.height));
}

void RandomPlayer::loseGraphics() {
  log("the phone takes the graphics away");
  Director::frame(0);
  const Image before = Director::shot();

  ::loseGraphics();
  Director::frame(0);
  const Image after = Director::shot();

  // Letters that lie elsewhere on their page now may differ by a shade.
  auto isAlike = [](uint32_t color, uint32_t other) {
    constexpr int shades = 8;
    for (int channel = 0; channel < 4; ++channel, color >>= 8, other >>= 8)
      if (std::abs(int(color & 255) - int(other & 255)) > shades) return false;
    return true;
  };
  if (!std::equal(before.row(0), before.row(before.height), after.row(0), isAlike))
    report("a picture is lost with the graphics", "");
}

// ---- gestures that the phone takes for itself

// Nothing in the game may come of such a gesture: no tap, no request, no payment.
void RandomPlayer::makeGesture(const std::string& name, const std::string& target, const std::function<void()>& make) {
  const double before = Clock::seconds();
  const size_t sentBefore = server().sent().size();
  const size_t callsBefore = phone_->calls.size();
  const std::vector<std::string> screensBefore = GameUi::current().getShowModuleNameList();

  log(name + " on " + target);
  make();
  passFrames(tapLength);

  const bool isTapped = Taps::lastTime() > before;
  std::string outcome;
  for (const std::string& order : sentOrders(sentBefore)) outcome += ", sends " + order;
  for (size_t i = callsBefore; i < phone_->calls.size(); ++i)
    if (phone_->calls[i].starts_with("showChargeView")) outcome += ", pays";
  for (const std::string& screen : GameUi::current().getShowModuleNameList()) {
    const bool isNew = std::ranges::find(screensBefore, screen) == screensBefore.end();
    if (isTapped && isNew) outcome += ", opens " + screen;
  }
  if (isTapped || !outcome.empty()) report(name + " presses a button", target + outcome);
}

// The phone takes the finger once it has gone farther than a tap. The swipe begins on a button if one lies at the edge.
void RandomPlayer::swipe(const std::string& name, Vec2 direction, const std::function<Vec2()>& chooseStart) {
  constexpr int shortest = 17, spread = 30;  // units
  constexpr int looks = 10;
  passFrames(second);

  Vec2 start = chooseStart();
  for (int i = 0; i < looks; ++i) {
    Node* found = Touch::taker(start);
    if (found && Taps::isWired(*found)) break;
    start = chooseStart();
  }
  const Vec2 way = direction * float(shortest + int(fate_.below(spread)));
  const int moves = 1 + int(fate_.below(5));

  const Node* target = Touch::taker(start);
  // From a side the player may as well drag something in the game, so something harmless may come of it.
  const bool isFromSide = direction.x != 0 && start.y > kPhonesEdge;
  const bool mayCount = isFromSide && target && target->touchArea()->isHarmless;
  if (target && !mayCount) makeGesture(name, pathOf(*target), [&] { dragFrom(start, way, moves); });
}

void RandomPlayer::swipeFromLowerEdge() {
  if (Keyboard::isShown()) return;  // it covers this edge

  constexpr std::pair<const char*, Vec2> swipes[] = {{"the swipe that leaves the game", {0, 1}},
                                                     {"the swipe to the last app", {1, 0}},
                                                     {"the swipe to the next app", {-1, 0}},
                                                     {"the swipe that lowers the picture", {0, -1}}};
  const auto& [name, direction] = swipes[fate_.below(std::size(swipes))];
  swipe(name, direction,
        [this] { return Vec2{float(fate_.below(size_t(Screen::size().width))), float(fate_.below(kPhonesEdge))}; });

  const bool leavesGame = direction.y > 0;
  if (leavesGame) leaveForAWhile();
}

void RandomPlayer::swipeFromSide() {
  const bool isFromLeft = fate_.chance(50);
  const Vec2 direction{isFromLeft ? 1.f : -1.f, 0};
  swipe("the swipe back", direction, [this, isFromLeft] {
    const float inwards = float(fate_.below(kPhonesEdge));
    const float height = float(fate_.below(size_t(Screen::size().height)));
    return Vec2{isFromLeft ? inwards : Screen::size().width - inwards, height};
  });
}

// The phone takes a picture of the screen when a third finger comes down, of which the game doesn't hear.
void RandomPlayer::takePicture() {
  constexpr float apart = 70;  // units
  passFrames(second);
  const Node* target = randomTarget();
  if (!target) return;

  const Vec2 at = middleOf(*target);
  const Vec2 beside = at + Vec2{at.x > apart ? -apart : apart, 20};
  makeGesture("a picture of the screen", pathOf(*target), [&] {
    fingerDown(at, 0);
    passFrames(fate_.below(3));
    fingerDown(beside, 1);
    passFrames(1 + fate_.below(tapLength));
    fingerUp(at, 0);
    fingerUp(beside, 1);
  });
}

// One hand holds the phone, with its thumb on the screen, and the other one taps.
void RandomPlayer::tapWithThumbOnScreen() {
  constexpr int thumb = 1;  // the number of this finger
  passFrames(second);
  Node* held = randomTarget();
  Node* wanted = randomTarget();
  if (!held || !wanted || held == wanted || !Taps::isWired(*held)) return;
  if (held->name() == "voiceBtn") return;  // it records a voice while it is held, so it may react

  const Vec2 thumbAt = middleOf(*held);
  const Vec2 at = middleOf(*wanted);
  if (!Screen::contains(at)) return;  // as on another page

  const std::string heldPath = pathOf(*held);
  const std::string wantedPath = pathOf(*wanted);
  log("tap " + wantedPath + " with a thumb on " + heldPath);
  fingerDown(thumbAt, thumb);
  passFrames(second);

  Node* taker = Touch::taker(at);
  const bool mustCount = taker && taker->isTouchEnabled() && Taps::isWired(*taker) && Touch::isPressHeard(*taker, at);
  const double before = Clock::seconds();
  const int heldBackBefore = GameConfig::run().requestsHeldBack;
  touch(at);
  passFrames(second);

  const bool hasLeftGame = !Client::isAt(GameStates::Scene);  // the tap has led to the login
  if (hasLeftGame) return fingerUp(thumbAt, thumb);
  const bool isHeard = Taps::lastTime() >= before || GameConfig::run().requestsHeldBack != heldBackBefore;
  if (mustCount && !isHeard)
    report("a tap is lost while a thumb rests on the screen", wantedPath + " beside " + heldPath);

  makeGesture("a thumb that has held the phone", heldPath, [&] { fingerUp(thumbAt, thumb); });
}
