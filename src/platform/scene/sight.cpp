#include "platform/scene/sight.h"

#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/scene/button.h"
#include "platform/scene/edit_box.h"

namespace {
constexpr double kFromTheStart = -1e9;
constexpr Rect kEverywhere{-1e6f, -1e6f, 2e6f, 2e6f};

// A price that has fallen by itself, as with the time that is left, still counts as the one that the player has read.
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
  std::erase_if(meaning.title, [](char c) { return c >= '0' && c <= ':'; });  // a countdown is no new title each second
  for (const Node* outer = node.parent(); outer; outer = outer->parent()) {
    if (outer->touchArea())
      for (int64_t id : outer->touchArea()->subject.key) meaning.around = meaning.around * 31 + id;
  }
  return meaning;
}

bool PressMeaning::isSameOffer(const PressMeaning& before) const {
  const bool beginsToCost = subject.gold != 0 && before.subject.gold == 0;
  return !beginsToCost && call.meansSame(before.call) && widget == before.widget && title == before.title &&
         subject.key == before.subject.key && around == before.around;
}

const PressMeaning& Sight::Picture::at(Vec2 place) const {
  static const PressMeaning nothing;
  auto found = std::ranges::find_if(things, [place](const Thing& thing) { return thing.where.contains(place); });
  return found == things.end() ? nothing : found->meaning;
}

void Sight::look(const Node& scene) {
  const double now = Clock::secondsAwake();
  const bool isPlayersDoing = playerActions_ != Cause::playerActions();
  playerActions_ = Cause::playerActions();
  const double lastDeed = isPlayersDoing || pictures_.empty() ? now : pictures_.back().lastDeed;

  Picture picture{now, Clock::secondsAway(), isPlayersDoing, lastDeed, {}};
  if (!pictures_.empty()) picture.things.reserve(pictures_.back().things.size());
  add(scene, kEverywhere, picture.things);
  pictures_.push_back(std::move(picture));
  while (pictures_.size() > 1 && now - pictures_[1].when > kept) pictures_.pop_front();
}

bool Sight::isOutdated() const {
  return pictures_.empty() || playerActions_ != Cause::playerActions() ||
         std::ranges::any_of(pictures_.back().things, [](const Thing& thing) { return thing.meaning.isNothing(); });
}

// Adds what can be pressed, in the order in which a finger meets it.
void Sight::add(const Node& node, const Rect& outer, std::vector<Thing>& things) {
  const auto& children = node.children();
  if (children.empty() && !node.touchArea()) return;  // most nodes
  if (!node.isVisible() || node.isCulled() || !node.isRunning()) return;

  const Rect window = node.clipsChildren() ? outer.intersection(node.worldBox()) : outer;
  size_t i = children.size();
  for (; i > 0 && children[i - 1]->z() >= 0; --i) add(*children[i - 1], window, things);
  if (node.touchArea()) addOwn(node, window, things);
  for (; i > 0; --i) add(*children[i - 1], window, things);
}

// A node without a handler, such as an invisible mask, is left out: the player doesn't see it. But he sees a grey
// button, which is dead: it does nothing, and keeps presses from what lies behind.
void Sight::addOwn(const Node& node, const Rect& window, std::vector<Thing>& things) {
  const TouchArea& area = *node.touchArea();
  if (!area.enabled && !area.isDead) return;
  const auto [width, height] = area.margin;
  Rect own{-width / 2, -height / 2, node.width() + width, node.height() + height};
  PressMeaning meaning = PressMeaning::of(node);
  if (meaning.isNothing() && area.isDead) meaning.widget = &node;
  if (!meaning.isNothing()) things.push_back({window.intersection(node.worldTransform() * own), std::move(meaning)});
}

// Goes back from the latest picture for as long as the same thing lies there.
Sight::Found Sight::find(Vec2 place, bool mayHaveBeenAway) const {
  const PressMeaning* shown = &at(place);
  bool isPlayersDoing = false;
  for (size_t i = pictures_.size() - 1; i > 0; --i) {
    isPlayersDoing |= pictures_[i].isPlayersDoing;
    const PressMeaning& before = pictures_[i - 1].at(place);
    if (mayHaveBeenAway && before.isNothing()) continue;
    // The player expects another level or price after his own tap, but not one that has changed by itself.
    const bool isSame = isPlayersDoing ? shown->isSameOffer(before) : isStillAsRead(*shown, before);
    // What his tap has opened may have to slide in before it lies there.
    if (!isSame) return {pictures_[i].when, pictures_[i].away, pictures_[i].when - pictures_[i].lastDeed < glance};
    shown = &before;
    isPlayersDoing = false;
  }
  return {kFromTheStart, 0, false};
}
