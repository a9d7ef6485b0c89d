#include "component/screen/tap.h"

#include <set>

#include "component/screen/game_base_state.h"
#include "component/screen/greyed.h"
#include "component/screen/press_is_for.h"
#include "framework/timer_manager.h"
#include "game/audio_manager.h"
#include "game/game_config.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/core/per_run.h"
#include "platform/scene/action.h"
#include "platform/scene/button.h"
#include "platform/scene/node.h"
#include "platform/scene/touch.h"

namespace {

constexpr int lockAfterMessage = 410, lockAfterTap = 100;  // ms
constexpr float swipe = 10;
constexpr float smallest = 64;  // width and height of what can be tapped
constexpr Color darkened{178, 178, 178};

struct Wired {
  Taps::Call onTap;
  TapOptions options;
};
struct Wiring {
  Node& widget;
  std::shared_ptr<const Wired> now = std::make_shared<Wired>();
  std::vector<int64_t> isFor = {};
  struct {  // when a finger came down on it
    std::string title;  // of a button
    std::vector<int64_t> isFor;
  } pressed = {};
};

// Locks go by function: all widgets that are wired with one function share its lock.
struct State {
  std::set<FunctionKey> taps, presses;
  std::weak_ptr<Node> answered;
};
PerRun<State> state;

void lock(std::set<FunctionKey> State::*locks, const FunctionKey& function, int ms) {
  ((*state).*locks).insert(function);
  TimerManager::addOnce(ms, handler([locks, function] { ((*state).*locks).erase(function); }));
}

TapAnswer respond(const Taps::Call& call, const Tap& tap) {
  PlayersHand hand;
  GameBaseState::noteTap();
  auto before = std::exchange(state->answered, tap.widget.weak_from_this());
  TapAnswer result = call(tap);
  state->answered = before;
  return result;
}

// The guide wants to know at once what came of its press; a finger sees the widget darken first.
std::optional<TapAnswer> answer(std::shared_ptr<const Wired> wired, const Tap& tap, bool silent, bool isFinger) {
  const auto& [call, options] = *wired;  // which the answer may replace
  if (!call.alive() || state->taps.contains(call.function())) return {};
  if (!options.mute && !silent) AudioManager::playEffect("Button");
  if (options.tint && isFinger) {
    int ms = options.lockMs.value_or(lockAfterTap);
    lock(&State::taps, call.function(), ms);
    Node& widget = tap.widget;
    widget.setTouchEnabled(false);
    widget.run(act::sequence(act::tintTo(0.1f, darkened), act::tintTo(0.1f, {})));
    TimerManager::addOnce(ms, handler(&widget, [call, tap, &widget] {
                            widget.setTint({});
                            widget.setTouchEnabled(!widget.as<Greyed>().isOff);
                            respond(call, tap);
                          }));
    return {};
  }
  state->taps.insert(call.function());  // also against a press from within the answer
  int sent = GameConfig::run().curSendNetNum;
  TapAnswer result = respond(call, tap);
  bool hasSent = GameConfig::run().curSendNetNum > sent;
  lock(&State::taps, call.function(), options.lockMs.value_or(hasSent ? lockAfterMessage : lockAfterTap));
  return result;
}

int directionOf(const TouchEvent& e) {
  const Vec2 way = e.at - e.start;
  return way.length() < swipe ? 0 : way.x > 0 ? 1 : -1;
}

std::string titleOf(const Node& widget) {
  auto* button = dynamic_cast<const Button*>(&widget);
  return button ? button->text() : "";
}
// Who presses 免费 and lifts his finger from a price has not agreed to pay it. A clock in the title may run on.
bool saysAnotherThing(Wiring& now, const Wired& pressed) {
  if (!now.now->onTap.meansSame(pressed.onTap)) return false;
  const std::string& title = now.pressed.title;
  return now.isFor != now.pressed.isFor || (titleOf(now.widget) != title && title.find(':') == std::string::npos);
}

void touched(const std::shared_ptr<const Wired>& wired, const TouchEvent& e) {
  const TapOptions& options = wired->options;
  switch (e.kind) {
    case TouchEvent::Press:
      e.node->as<Wiring>().pressed = {titleOf(*e.node), e.node->as<Wiring>().isFor};
      if (!options.onBegan.alive() || state->presses.contains(options.onBegan.function())) return;
      lock(&State::presses, options.onBegan.function(), options.lockMs.value_or(lockAfterTap));
      options.onBegan();
      break;
    case TouchEvent::Move:
      if (options.onMoved.alive()) options.onMoved(e.node->parent() ? e.node->parent()->toLocal(e.at) : e.at);
      break;
    case TouchEvent::Release:
      if (saysAnotherThing(e.node->as<Wiring>(), *wired)) return say(Words::changedMeanwhile);
      answer(wired, {*e.node, {}, directionOf(e)}, false, true);
      break;
    case TouchEvent::Cancel:
      options.onCancelled();
      break;
  }
}

}  // namespace

// Small widgets can be hit by a thumb, too.
static void enlarge(Node& widget) {
  Size margin = widget.touchArea() ? widget.touchArea()->margin : Size{};
  widget.setTouchMargin(std::max(margin.width, smallest - widget.width()),
                        std::max(margin.height, smallest - widget.height()));
}

static void watchSwipes(Node& widget, const std::shared_ptr<const Wired>& wired) {
  widget.watchTouches(handler(&widget, [&widget, wired](const TouchEvent& e) {
    const bool isInside = widget.hitTest(e.at);
    if (e.kind == TouchEvent::Release && !isInside) answer(wired, {widget, {}, directionOf(e)}, false, true);
    return isInside;
  }));
}

// A tap does what the widget meant when the finger came down, and none is taken that was meant for what it showed before.
void Taps::wire(Node& widget, const Call& onTap, const TapOptions& options) {
  Wiring& wiring = widget.as<Wiring>();
  if (wiring.now->onTap.alive() && !wiring.now->onTap.meansSame(onTap)) widget.changedByItself();
  auto wired = std::make_shared<const Wired>(Wired{onTap, options});
  wiring.now = wired;
  widget.onTouch(handler(&widget, [wired](const TouchEvent& e) { touched(wired, e); }));
  if (options.swipesLeave) watchSwipes(widget, wired);
  if (widget.as<Greyed>().isOff) widget.setTouchEnabled(false);
  enlarge(widget);
}

void pressIsFor(Node& widget, std::vector<int64_t> what) {
  auto& isFor = widget.as<Wiring>().isFor;
  if (!isFor.empty() && isFor != what) widget.changedByItself();
  isFor = std::move(what);
}

std::optional<TapAnswer> Taps::press(Node& widget, std::optional<int> guide, bool silent) {
  return answer(widget.as<Wiring>().now, {widget, guide}, silent, false);
}
bool Taps::isWired(Node& widget) { return widget.as<Wiring>().now->onTap.alive(); }
Node* Taps::answered() { return state->answered.lock().get(); }
void Taps::unlockAll() { *state = {}; }
bool Taps::isLocked(Node& widget) {
  return widget.isFresh() || state->taps.contains(widget.as<Wiring>().now->onTap.function());
}
