#include "platform/scene/touch.h"

#include <algorithm>

#include "platform/core/cause.h"
#include "platform/core/phone_bridge.h"
#include "platform/core/until_restart.h"
#include "platform/scene/director.h"
#include "platform/scene/keyboard.h"
#include "platform/scene/screen.h"
#include "platform/scene/scroll_view.h"
#include "platform/scene/sight.h"

namespace {

constexpr float kDragStart = 10;    // a finger that moves this far drags what can be dragged
constexpr float kThumb = 50;        // taps that are closer to each other count as taps at one place
constexpr float kEdge = 40;         // the phone's own swipes begin this near to the lower edge or, to go back, a side
constexpr double kSwipeTime = 0.5;  // s; by then such a swipe has gone farther than any tap slips
constexpr double kDoubleTap = 0.2;  // s; the second tap of a double tap follows sooner
constexpr double kReflex = 0.05;    // s; nobody reacts sooner: such a tap was made before the picture was there
constexpr double kStalled = 0.15;   // s; no more of a stall counts as looking, since its picture may have come late
constexpr double kRest = 0.48;      // s; a player who waits this long between two taps has looked again
constexpr double kLongestTap = 1;   // s; a thumb that has lain longer when another finger taps only holds the phone

struct Finger {
  int id;                // the system's
  int number;            // TouchEvent::finger
  Vec2 start, last, at;  // as in TouchEvent
  double began;          // Clock::secondsAwake()
  TouchEvent::Aim aim;
  double when;  // Clock::seconds() of what it did last
  struct Watcher {
    std::weak_ptr<Node> node;
    Handler<FollowsFinger(const TouchEvent&)> call;
  };
  std::vector<Watcher> watchers = {};  // those that follow it
  std::weak_ptr<Node> taker = {};      // hears what it does
  std::weak_ptr<Node> refused = {};    // was pressed, but the player can't have meant it
  Vec2 takenAt;                        // where the finger was when the taker got it
  bool isDragging = false;             // a container scrolls with it, so those around can't take it over any more
  // How it was when the finger came down.
  bool wasPlayerWriting = Keyboard::isInUse(), isAboveKeyboard = Keyboard::isShown();
};
using FingerPtr = std::shared_ptr<Finger>;  // a handler may lift the very finger whose event it handles

struct Tap {
  Vec2 at;
  PressMeaning meaning;
  double began, ended;  // Clock::secondsAwake()
};

struct State {
  std::vector<FingerPtr> fingers;  // on the screen
  Sight sight;
  bool hasChanged = true;  // what there is to touch has changed since the last look
  std::vector<Tap> taps;   // the last one of each place
  Handler<void(const Touch::RefusedPress&)> onRefused;
  FingerPtr find(int id) {
    auto found = std::ranges::find(fingers, id, &Finger::id);
    return found == fingers.end() ? nullptr : *found;
  }
};
UntilRestart<State> state;

constexpr bool kIsSeen = true;  // for frontmost(): nothing around the scene cuts it off

// The first node, from front to back, for which `wanted` is true. Only those that deal with touches are asked.
// `isSeen` tells whether the place is seen, or cut off by a node around (Node::setClipsChildren).
template <class Wanted>
Node* frontmost(Node& node, Vec2 at, bool isSeen, const Wanted& wanted) {
  if (!node.isVisible() || node.isCulled() || !node.isRunning()) return nullptr;
  if (node.clipsChildren()) isSeen = isSeen && node.hitTest(at);

  auto children = node.children();  // a copy: handlers may change them
  size_t i = children.size();
  for (; i > 0 && children[i - 1]->z() >= 0; --i)
    if (Node* found = frontmost(*children[i - 1], at, isSeen, wanted)) return found;
  if (node.touchArea() && wanted(node, isSeen)) return &node;
  for (; i > 0; --i)
    if (Node* found = frontmost(*children[i - 1], at, isSeen, wanted)) return found;
  return nullptr;
}

// A greyed button is dead: it takes a press, too, so that nothing behind it does, but doesn't react.
bool takesPress(const Node& node, Vec2 at, bool isSeen) {
  return node.touchArea()->takesPresses() && isSeen && node.hitTest(at);
}

// A watcher that was hidden or taken off the screen meanwhile hears only of the finger's end, as a cancel.
void callWatchers(const Finger& finger, TouchEvent::Kind kind) {
  for (auto& [watcher, call] : std::vector(finger.watchers)) {
    auto node = watcher.lock();
    if (!node || (kind == TouchEvent::Move && !node->isShown())) continue;
    const TouchEvent::Kind heardKind = node->isShown() ? kind : TouchEvent::Cancel;
    call({heardKind, finger.number, finger.start, finger.last, finger.at, node.get(), finger.aim, finger.when});
  }
}

// The nearest wanted list in which the node lies, or which it is itself.
template <class Wanted>
ScrollView* listAround(Node& node, const Wanted& wanted) {
  for (Node* outer = &node; outer; outer = outer->parent())
    if (auto* list = dynamic_cast<ScrollView*>(outer); list && wanted(*list)) return list;
  return nullptr;
}

TouchEvent eventFor(Node& taker, const Finger& finger, TouchEvent::Kind kind) {
  return {kind, finger.number, finger.takenAt, finger.last, finger.at, &taker, finger.aim, finger.when};
}

ScrollView* glidingListAround(Node& node) {
  return listAround(node, [](const ScrollView& list) { return list.isGliding(); });
}

// A swipe from the screen's edge belongs to the phone, which takes the finger after 16 dp, a 26th of a phone's width.
// To the game that looks like a finger that was lifted. But a finger that comes from a side may be dragging something in
// the game, so a harmless node still hears it.
bool isTakenByPhone(const Finger& finger, const Node& taker) {
  const Size seen = Screen::size();
  const bool isTablet = seen == Screen::canvas;  // on phones less of its width is seen
  const float shortestSwipe = isTablet ? TouchEvent::slip : std::max(TouchEvent::slip, seen.width / 26);

  const Vec2 movement = finger.at - finger.start;
  const bool isFromSide = std::min(finger.start.x, seen.width - finger.start.x) < kEdge;
  const bool goesBack = isFromSide && std::abs(movement.x) > shortestSwipe && !taker.touchArea()->isHarmless;
  const bool isFromBelow = finger.start.y < kEdge && !finger.isAboveKeyboard;  // or else the keyboard lies in between
  const bool leavesGame = isFromBelow && movement.length() > shortestSwipe;

  const bool isSwipe = goesBack || leavesGame;
  return runsOnPhone() && isSwipe && !finger.isDragging && Clock::secondsAwake() - finger.began < kSwipeTime;
}

void refuse(Node& node, Touch::Refusal reason) { state->onRefused({node, reason}); }

auto isNear(Vec2 at) {
  return [at](const Tap& tap) { return (tap.at - at).length() < kThumb; };
}

// The last tap there, unless the player has paused since.
const Tap* lastTap(Vec2 at) {
  const double now = Clock::secondsAwake();
  std::erase_if(state->taps, [now](const Tap& tap) { return now - tap.ended >= Sight::memory; });
  auto last = std::ranges::find_if(state->taps, isNear(at));
  if (last == state->taps.end()) return nullptr;
  const bool hasPaused = now - last->began >= kRest;
  return hasPaused ? nullptr : &*last;
}

// A press counts if its target has lain there for long enough to be seen.
TouchEvent::Aim aimAt(Vec2 at) {
  const Tap* last = lastTap(at);
  const bool ignoresGaps = last && state->sight.at(at).isSameOffer(last->meaning);  // the player has just tapped it
  const auto [since, secondsAway, isCausedByPlayer] = state->sight.arrivalAt(at, ignoresGaps);

  const double now = Clock::secondsAwake();
  // On slow phones a new screen's next frames are stalls, too, but the player sees the screen meanwhile. Only the last
  // stall may have kept his tap waiting.
  const double seenInStall = std::clamp(Clock::secondsAwayBeforeLastFrame() - secondsAway, 0., kStalled);
  const double seen = now - since + seenInStall;

  if (seen < Sight::glance) {
    // What the player's own tap has brought hears a harmless press at once, but not the second half of a double tap.
    const bool isDouble = !state->taps.empty() && now - state->taps.back().ended < kDoubleTap;
    return isCausedByPlayer && !isDouble && seen >= kReflex ? TouchEvent::HarmlessOnly : TouchEvent::Missed;
  }

  // A player who goes on tapping where the thing that he meant is gone decides nothing until he pauses, or the new thing
  // has lain there for as long as Sight remembers.
  const bool isGone = last && !state->sight.at(last->at).isSameOffer(last->meaning);
  return isGone && seen < Sight::memory ? TouchEvent::HarmlessOnly : TouchEvent::Sure;
}

bool isMeantBy(TouchEvent::Aim aim, const Node& taker) {
  const TouchArea& area = *taker.touchArea();
  const bool counts = aim == TouchEvent::Sure || (aim == TouchEvent::HarmlessOnly && area.isHarmless);
  return area.isEnabled() && counts;
}

// Remembers what the player means. If he taps on through something harmless, such as the reward of a draw, he still
// means the next draw. But if that costs gold, he must have seen it anew. `hearer` is the node that hears the tap, if
// any.
void noteTap(Vec2 at, TouchEvent::Aim aim, const Node* hearer) {
  const Tap* last = lastTap(at);
  const bool meansTheSame = last && (!hearer || (hearer->touchArea()->isHarmless && last->meaning.subject.gold <= 0));
  PressMeaning meaning;
  if (meansTheSame) {
    meaning = last->meaning;
  } else if (aim != TouchEvent::Missed) {
    meaning = state->sight.at(at);
  }
  std::erase_if(state->taps, isNear(at));
  state->taps.push_back({at, std::move(meaning), Clock::secondsAwake(), Clock::secondsAwake()});
}

// Whether a finger has ended its press on the node. A node that was hidden, covered or greyed meanwhile hears a cancel
// instead, so that it doesn't look pressed when it comes back.
bool isLiftedOn(Node& taker, const Finger& finger, bool isTap) {
  const Node* front = isTap ? Touch::taker(finger.start) : nullptr;
  const bool isCovered = front && front != &taker;
  const bool isGreyed = taker.touchArea()->isDead && !taker.isTouchEnabled();
  const bool isReachable = taker.isShown() && !isGreyed && !isCovered;
  const Vec2 place = eventFor(taker, finger, TouchEvent::Release).meantPlace();
  return isReachable && taker.hitTest(place) && !isTakenByPhone(finger, taker);
}

// Lets the press mean what the node stands for by now, such as the next level or price after the player's own tap.
// False if he can't have read that: the node stands for another thing, or has changed by itself.
bool refreshPress(Node& taker, const Finger& finger) {
  PressMeaning& read = taker.touchArea()->pressed;
  PressMeaning now = PressMeaning::of(taker);
  const bool hasOtherHandler = !now.call.meansSame(read.call);
  if (now == read || hasOtherHandler) return true;  // the node calls the handler that it had when the finger came down

  constexpr bool ignoresGaps = true;
  const bool hasChangedByItself = state->sight.arrivalAt(finger.start, ignoresGaps).since > finger.began;
  if (!now.isSameOffer(read) || hasChangedByItself) return false;
  read = now;  // the node calls the handler that it has now
  return true;
}

}  // namespace

void Touch::began(int fingerId, Vec2 at, double when) {
  if (state->find(fingerId)) cancelled(fingerId);
  // A touch on the dark bars beside the picture reaches nothing.
  const bool isOnPicture = Screen::contains(at);
  if (!Director::scene() || !isOnPicture) return;

  int number = 0;  // the lowest that no other finger has
  while (std::ranges::count(state->fingers, number, &Finger::number) > 0) ++number;
  lookNow();
  const TouchEvent::Aim aim = aimAt(at);
  auto finger = std::make_shared<Finger>(Finger{.id = fingerId,
                                                .number = number,
                                                .start = at,
                                                .last = at,
                                                .at = at,
                                                .began = Clock::secondsAwake(),
                                                .aim = aim,
                                                .when = when,
                                                .takenAt = at});
  state->fingers.push_back(finger);

  CausedByPlayer scope;
  // Watchers hear of the press, too, up to the node that takes it.
  Node* pressed = frontmost(*Director::scene(), at, kIsSeen, [&](Node& node, bool isSeen) {
    auto watcher = node.touchArea()->watcher;
    const bool followsFinger = watcher && watcher({TouchEvent::Press, number, at, at, at, &node, aim, when});
    if (followsFinger) finger->watchers.push_back({node.weak_from_this(), watcher});
    return takesPress(node, at, isSeen);
  });
  if (!pressed) return noteTap(at, aim, nullptr);

  Node* taker = glidingListAround(*pressed);  // a list that glides is stopped first
  if (!taker) {
    const bool isMeant = isMeantBy(aim, *pressed);
    noteTap(at, aim, isMeant ? pressed : nullptr);
    if (!isMeant && pressed->isTouchEnabled()) finger->refused = pressed->weak_from_this();
    taker = isMeant ? pressed : listAround(*pressed, [](const ScrollView&) { return true; });
  }

  if (!taker) return;
  finger->taker = taker->weak_from_this();
  taker->handleTouch(eventFor(*taker, *finger, TouchEvent::Press));
}

void Touch::moved(int fingerId, Vec2 at, double when) {
  auto finger = state->find(fingerId);
  if (!finger) return;
  const double whenBefore = finger->when;
  finger->when = when;
  if (finger->at == at) return;

  finger->last = finger->at;
  finger->at = at;
  // Stays empty while a resting finger only trembles: the player does nothing then.
  std::optional<CausedByPlayer> scope;
  if (finger->isDragging || (at - finger->start).length() >= kDragStart) scope.emplace();
  callWatchers(*finger, TouchEvent::Move);

  auto taker = finger->taker.lock();
  if (!taker || !taker->isRunning()) return;
  if (!finger->isDragging && (at - finger->takenAt).length() >= kDragStart) {
    Node* container = taker.get();
    while (container && !container->takesOver(eventFor(*container, *finger, TouchEvent::Move)))
      container = container->parent();
    finger->isDragging = container != nullptr;
    if (container && container != taker.get()) {
      auto newTaker = container->shared_from_this();
      finger->taker = newTaker;
      taker->handleTouch(eventFor(*taker, *finger, TouchEvent::Cancel));
      // The container hears of a press at the place before this move, and then of the move: a slow phone may report a
      // whole flick as one move.
      const Vec2 last = finger->last;
      finger->takenAt = last;
      newTaker->handleTouch(
          {TouchEvent::Press, finger->number, last, last, last, newTaker.get(), finger->aim, whenBefore});
      taker = newTaker;
    }
  }

  taker->handleTouch(eventFor(*taker, *finger, TouchEvent::Move));
}

void Touch::ended(int fingerId, Vec2 at, double when) {
  moved(fingerId, at, when);
  lift(fingerId, TouchEvent::Release);
}

void Touch::cancelled(int fingerId) {
  if (auto finger = state->find(fingerId)) finger->when = Clock::seconds();
  lift(fingerId, TouchEvent::Cancel);
}

void Touch::cancelAll() {
  while (!state->fingers.empty()) cancelled(state->fingers.back()->id);
}

void Touch::lift(int fingerId, TouchEvent::Kind kind) {
  auto finger = state->find(fingerId);
  if (!finger) return;
  std::erase(state->fingers, finger);
  for (const FingerPtr& other : state->fingers)
    if (finger->began - other->began > kLongestTap) other->aim = TouchEvent::Missed;

  // The keyboard hears of a tap only when the finger is lifted: as it closes, a phone's picture drops back, and with it
  // the button below the finger.
  if (kind == TouchEvent::Release && finger->wasPlayerWriting) Keyboard::tappedAt(finger->start);

  lookNow();
  CausedByPlayer scope;
  if (finger->isDragging) state->taps.clear();  // a player who drags is looking
  for (Tap& tap : state->taps)
    if (tap.at == finger->start) tap.ended = Clock::secondsAwake();
  callWatchers(*finger, kind);

  const bool isTap =
      kind == TouchEvent::Release && !finger->isDragging && (finger->at - finger->start).length() < TouchEvent::slip;
  if (auto refused = finger->refused.lock(); refused && isTap) refuse(*refused, Refusal::NotSeen);
  auto taker = finger->taker.lock();
  if (!taker) return;

  if (kind == TouchEvent::Release && !isLiftedOn(*taker, *finger, isTap)) kind = TouchEvent::Cancel;
  if (kind == TouchEvent::Release && !refreshPress(*taker, *finger)) {
    kind = TouchEvent::Cancel;
    refuse(*taker, Refusal::HasChanged);
  }
  taker->handleTouch(eventFor(*taker, *finger, kind));
}

void Touch::lookIfDue() {
  constexpr double interval = 0.02;  // s
  if (Clock::secondsAwake() - state->sight.lastLook() < interval) return;
  noteChanges();
  if (state->hasChanged || state->sight.isOutdated()) lookNow();
}

void Touch::lookNow() {
  if (!Director::scene()) return;
  state->sight.look(*Director::scene());
  state->hasChanged = false;
}

void Touch::noteChanges() {
  const Node* scene = Director::scene();
  constexpr bool hasOuterMoved = false;  // nothing lies around the scene
  state->hasChanged = state->hasChanged || Node::hasOrderChanged_ || (scene && hasMoved(*scene, hasOuterMoved));
}

// Whether anything that can be touched has moved, by itself or with a node around it.
bool Touch::hasMoved(const Node& node, bool hasOuterMoved) {
  if (node.flags_ & (Node::Hidden | Node::Culled)) return false;
  const bool hasNodeMoved = hasOuterMoved || node.flags_ & Node::Changed;
  if (hasNodeMoved && node.touch_ && node.touch_->takesPresses()) return true;
  if (!hasNodeMoved && !(node.flags_ & Node::ChangedBelow)) return false;
  return std::ranges::any_of(node.children_, [=](const auto& child) { return hasMoved(*child, hasNodeMoved); });
}

void Touch::onRefused(const Handler<void(const RefusedPress&)>& call) { state->onRefused = call; }

std::optional<Vec2> Touch::recentTap() {
  const auto& taps = state->taps;
  if (taps.empty() || Clock::secondsAwake() - taps.back().ended >= Sight::memory) return {};
  return taps.back().at;
}

bool Touch::isPressHeard(Node& taker, Vec2 at) {
  lookNow();
  return !glidingListAround(taker) && isMeantBy(aimAt(at), taker);
}

Node* Touch::taker(Vec2 at) {
  if (!Director::scene()) return nullptr;
  return frontmost(*Director::scene(), at, kIsSeen,
                   [at](Node& node, bool isSeen) { return takesPress(node, at, isSeen); });
}
