#include "platform/scene/sight.h"

#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/scene/button.h"
#include "platform/scene/edit_box.h"

namespace {
constexpr double kFromTheStart = -1e9;
constexpr Rect kEverywhere{-1e6f, -1e6f, 2e6f, 2e6f};

// A price that has fallen by itself, as one for the time that is left does, still counts as the one that the player has
// read.
bool isStillAsRead(const PressMeaning& now, const PressMeaning& before) {
  return now.isSameOffer(before) && now.subject.level == before.subject.level &&
         now.subject.gold <= before.subject.gold;
}
}  // namespace

PressMeaning PressMeaning::of(const Node& node) {
  const TouchArea& area = *node.touchArea();
  PressMeaning meaning{.call = area.call, .subject = area.subject};
  if (auto* button = dynamic_cast<const Button*>(&node)) {
    meaning.title = button->text().empty() ? node.name() : button->text();
  } else if (dynamic_cast<const CheckBox*>(&node) || dynamic_cast<const EditBox*>(&node)) {
    meaning.widget = &node;  // it answers by itself, without a handler
  }
  // Without digits and colons, a countdown isn't a new title each second.
  std::erase_if(meaning.title, [](char c) { return c >= '0' && c <= ':'; });
  for (const Node* outer = node.parent(); outer; outer = outer->parent()) {
    if (!outer->touchArea()) continue;
    for (int64_t id : outer->touchArea()->subject.key) meaning.outerKeys = meaning.outerKeys * 31 + id;
  }
  return meaning;
}

bool PressMeaning::isSameOffer(const PressMeaning& before) const {
  const bool beginsToCost = subject.gold != 0 && before.subject.gold == 0;
  return !beginsToCost && call.meansSame(before.call) && widget == before.widget && title == before.title &&
         subject.key == before.subject.key && outerKeys == before.outerKeys;
}

const PressMeaning& Sight::Snapshot::at(Vec2 place) const {
  static const PressMeaning nothing;
  auto found = std::ranges::find_if(things, [place](const Thing& thing) { return thing.area.contains(place); });
  return found == things.end() ? nothing : found->meaning;
}

void Sight::look(const Node& scene) {
  const double now = Clock::secondsAwake();
  const bool isCausedByPlayer = playerActions_ != Cause::playerActions();
  playerActions_ = Cause::playerActions();
  const double lastPlayerAction = isCausedByPlayer || snapshots_.empty() ? now : snapshots_.back().lastPlayerAction;

  Snapshot snapshot{now, Clock::secondsAway(), isCausedByPlayer, lastPlayerAction, {}};
  if (!snapshots_.empty()) snapshot.things.reserve(snapshots_.back().things.size());
  addBranch(scene, kEverywhere, snapshot.things);
  snapshots_.push_back(std::move(snapshot));
  while (snapshots_.size() > 1 && now - snapshots_[1].when > memory) snapshots_.pop_front();
}

bool Sight::isOutdated() const {
  if (snapshots_.empty() || playerActions_ != Cause::playerActions()) return true;
  auto hasLostHandler = [](const Thing& thing) { return thing.meaning.isNothing(); };
  return std::ranges::any_of(snapshots_.back().things, hasLostHandler);
}

// Adds what can be pressed, in the order in which a finger meets it.
void Sight::addBranch(const Node& node, const Rect& outerWindow, std::vector<Thing>& things) {
  const auto& children = node.children();
  if (children.empty() && !node.touchArea()) return;  // most nodes
  if (!node.isVisible() || node.isCulled() || !node.isRunning()) return;

  const Rect window = node.clipsChildren() ? outerWindow.intersection(node.worldBox()) : outerWindow;
  size_t i = children.size();
  for (; i > 0 && children[i - 1]->z() >= 0; --i) addBranch(*children[i - 1], window, things);
  if (node.touchArea()) addNode(node, window, things);
  for (; i > 0; --i) addBranch(*children[i - 1], window, things);
}

// A node without a handler, such as an invisible mask, is left out: the player doesn't see it. But he sees a grey
// button, which is dead: it does nothing, and keeps presses from what lies behind.
void Sight::addNode(const Node& node, const Rect& window, std::vector<Thing>& things) {
  const TouchArea& touch = *node.touchArea();
  if (!touch.takesPresses()) return;
  PressMeaning meaning = PressMeaning::of(node);
  if (meaning.isNothing() && touch.isDead) meaning.widget = &node;
  if (meaning.isNothing()) return;
  things.push_back({window.intersection(node.worldTransform() * touch.around(node.size())), std::move(meaning)});
}

// Goes back from the latest snapshot for as long as the same thing lies there.
Sight::Arrival Sight::arrivalAt(Vec2 place, bool ignoresGaps) const {
  const PressMeaning* shown = &at(place);
  bool isCausedByPlayer = false;
  for (size_t i = snapshots_.size() - 1; i > 0; --i) {
    const Snapshot& snapshot = snapshots_[i];
    isCausedByPlayer |= snapshot.isCausedByPlayer;
    const PressMeaning& before = snapshots_[i - 1].at(place);
    if (ignoresGaps && before.isNothing()) continue;
    // The player expects another level or price after his own tap, but not one that has changed by itself.
    const bool isSame = isCausedByPlayer ? shown->isSameOffer(before) : isStillAsRead(*shown, before);
    if (!isSame) {
      // What the player's tap has opened may have to slide in before it lies there.
      const bool cameWithTap = snapshot.when - snapshot.lastPlayerAction < glance;
      return {snapshot.when, snapshot.secondsAway, cameWithTap};
    }
    shown = &before;
    isCausedByPlayer = false;
  }
  return {kFromTheStart, 0, false};
}
