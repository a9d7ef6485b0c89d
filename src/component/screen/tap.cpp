#include "component/screen/tap.h"

#include <algorithm>
#include <vector>

#include "component/screen/game_layer.h"
#include "component/screen/greyed.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/game_config.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/core/until_restart.h"
#include "platform/scene/action.h"
#include "platform/scene/button.h"
#include "platform/scene/node.h"
#include "platform/scene/touch.h"

namespace {

constexpr int kLockAfterMessage = 410, kLockAfterTap = 100;  // ms
constexpr float kLeastSwipe = 10;
constexpr float kLeastSide = 64;  // of what can be tapped
constexpr Color kPressedTint{178, 178, 178};

struct TapWiring {
  Taps::Call onTap;
  TapOptions options;
};
struct WiredWidget {
  Node& widget;
  std::shared_ptr<const TapWiring> wiring = std::make_shared<TapWiring>();
};

// All widgets that do the same with the same thing share a lock.
struct State {
  std::vector<AnyHandler> locked;
  std::weak_ptr<Node> answered;  // the widget whose tap is being answered
  double lastTap = 0;            // s, when the player tapped
};
UntilRestart<State> state;

// `==` tells one lambda from another, `meansSame` what a function is bound to.
auto doesSameAs(const AnyHandler& call) {
  return [&call](const AnyHandler& other) { return other == call && other.meansSame(call); };
}

bool isLocked(const AnyHandler& call) { return std::ranges::any_of(state->locked, doesSameAs(call)); }

void lock(const AnyHandler& call, int ms) {
  state->locked.push_back(call);
  TimerManager::addOnce(ms, handler([call] { std::erase_if(state->locked, doesSameAs(call)); }));
}

TapAnswer callAsPlayer(const Taps::Call& call, const Tap& tap) {
  CausedByPlayer scope;
  const double lastTapBefore = state->lastTap;
  state->lastTap = Clock::seconds();
  const int heldBefore = GameConfig::run().requestsHeldBack;
  auto answeredBefore = std::exchange(state->answered, tap.widget.weak_from_this());

  TapAnswer result = call(tap);

  // A tap whose request was held back has led nowhere, so the player doesn't count as having moved on.
  if (GameConfig::run().requestsHeldBack > heldBefore) state->lastTap = lastTapBefore;
  state->answered = answeredBefore;
  GameLayer::awaitPictures();  // what the tap has opened comes into sight whole
  return result;
}

void brighten(Node& widget) { widget.setTint(widget.getOrAttach<Greyed>().tint); }

void darkenBriefly(Node& widget) {
  constexpr int end = 250;  // ms
  const Color usualTint = widget.getOrAttach<Greyed>().tint;
  widget.run(act::sequence(act::tintTo(0.1f, kPressedTint), act::tintTo(0.1f, usualTint)));
  // No action does this, since the next tap may stop all actions of the widget.
  TimerManager::addOnce(end, handler(&widget, [&widget] { brighten(widget); }));
}

// Darkens a widget whose tap isn't heard, to show that the tap has arrived.
void showUnheard(Node& widget) {
  const TapWiring& wiring = *widget.getOrAttach<WiredWidget>().wiring;
  const bool isBackground = wiring.options.mute && widget.touchArea()->isHarmless;
  const bool looksTappable = wiring.onTap.alive() && !isBackground;
  // A button may have no tap: one that feeds for as long as it is held answers to the finger itself.
  const bool isButton = dynamic_cast<Button*>(&widget) != nullptr;
  if (looksTappable || isButton) darkenBriefly(widget);
}

enum class PressedBy { FINGER, GUIDE, SILENT_GUIDE };

// A guide needs the answer at once; for a finger the widget may darken first.
std::optional<TapAnswer> answer(std::shared_ptr<const TapWiring> wiring, const Tap& tap, PressedBy by) {
  const auto& [call, options] = *wiring;  // stays in memory, though the answer may wire the widget anew
  if (!call.alive()) return {};
  if (isLocked(call)) {
    if (by == PressedBy::FINGER) showUnheard(tap.widget);
    return {};
  }

  if (!options.mute && by != PressedBy::SILENT_GUIDE) AudioManager::playEffect("Button");
  if (options.tint && by == PressedBy::FINGER) {
    int ms = options.lockMs.value_or(kLockAfterTap);
    lock(call, ms);
    Node& widget = tap.widget;
    darkenBriefly(widget);
    TimerManager::addOnce(ms, handler(&widget, [call, tap, &widget] {
                            brighten(widget);
                            // A question has come meanwhile, such as after a lost link: nothing may open behind it.
                            if (!GameUi::current().isAnyBoxOpen()) callAsPlayer(call, tap);
                          }));
    return {};
  }

  state->locked.push_back(call);  // also against a press from within the answer
  const auto sentBefore = GameConfig::run().curSendNetNum;
  const int heldBefore = GameConfig::run().requestsHeldBack;
  std::weak_ptr<Node> widget = tap.widget.weak_from_this();  // which the answer may destroy
  TapAnswer result = callAsPlayer(call, tap);

  const bool hasSent = GameConfig::run().curSendNetNum > sentBefore;
  const bool isHeldBack = GameConfig::run().requestsHeldBack > heldBefore && !hasSent;
  if (isHeldBack && widget.lock()) darkenBriefly(tap.widget);
  lock(call, options.lockMs.value_or(hasSent ? kLockAfterMessage : kLockAfterTap));
  return result;
}

int directionOf(const TouchEvent& event) {
  const Vec2 swipe = event.at - event.start;
  if (swipe.length() < kLeastSwipe) return 0;
  return swipe.x > 0 ? 1 : -1;
}

// What a widget's touches are bound to. Touch compares it to find out whether the widget still does what the player has
// read (PressMeaning).
struct Meaning {
  std::shared_ptr<const TapWiring> wiring;
  bool operator==(const Meaning& o) const { return wiring->onTap.meansSame(o.wiring->onTap); }
};
struct Answerer : Owner {
  void touched(const Meaning& meaning, const TouchEvent& event);
  void refused(const Touch::RefusedPress& press);
} answerer;

void Answerer::touched(const Meaning& meaning, const TouchEvent& event) {
  const TapOptions& options = meaning.wiring->options;
  if (event.kind == TouchEvent::Press && options.onBegan.alive() && !isLocked(options.onBegan)) {
    lock(options.onBegan, options.lockMs.value_or(kLockAfterTap));
    options.onBegan();
  }

  // A press that the player can't have meant doesn't count (TouchEvent::Aim). But a widget that works for as long as it
  // is held has begun by now, and has to hear that the press has ended.
  const bool counts = event.aim != TouchEvent::Missed || options.onCancelled.alive();
  if (event.kind == TouchEvent::Release && !counts) showUnheard(*event.node);
  if (event.kind == TouchEvent::Release && counts)
    answer(meaning.wiring, {*event.node, {}, directionOf(event)}, PressedBy::FINGER);
  if (event.kind == TouchEvent::Cancel) options.onCancelled();
}

// What changes just after the player's own tap has mostly changed through it: the second tap of a hasty finger ends as
// quietly as any other that comes too soon.
void Answerer::refused(const Touch::RefusedPress& press) {
  const bool isTooSoon = Taps::isLocked(press.widget);
  if (press.why == Touch::Refusal::HasChanged && !isTooSoon) return say(Words::changedMeanwhile);
  showUnheard(press.widget);
}

}  // namespace

void Taps::start() { Touch::onRefused(handler(&answerer, &Answerer::refused)); }

// Makes small widgets large enough for a thumb.
static void enlarge(Node& widget) {
  Size margin = widget.touchArea() ? widget.touchArea()->margin : Size{};
  widget.setTouchMargin(std::max(margin.width, kLeastSide - widget.width()),
                        std::max(margin.height, kLeastSide - widget.height()));
}

void Taps::wire(Node& widget, const Call& onTap, const TapOptions& options) {
  auto wiring = std::make_shared<const TapWiring>(TapWiring{onTap, options});
  widget.getOrAttach<WiredWidget>().wiring = wiring;
  widget.onTouch(handler(&answerer, &Answerer::touched, Meaning{wiring}));
  widget.setTapHarmless(options.isHarmless);
  enlarge(widget);
}

std::optional<TapAnswer> Taps::press(Node& widget, std::optional<int> guide, bool silent) {
  return answer(widget.getOrAttach<WiredWidget>().wiring, {widget, guide},
                silent ? PressedBy::SILENT_GUIDE : PressedBy::GUIDE);
}

bool Taps::isWired(Node& widget) { return widget.getOrAttach<WiredWidget>().wiring->onTap.alive(); }
Node* Taps::tappedWidget() { return state->answered.lock().get(); }
void Taps::noteTap() { state->lastTap = Clock::seconds(); }
double Taps::lastTime() { return state->lastTap; }
void Taps::reset() { *state = {}; }
bool Taps::isLocked(Node& widget) { return ::isLocked(widget.getOrAttach<WiredWidget>().wiring->onTap); }
