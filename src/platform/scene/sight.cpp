#include "platform/scene/sight.h"

#include "platform/core/cause.h"
#include "platform/core/clock.h"
#include "platform/scene/button.h"
#include "platform/scene/edit_box.h"

namespace {
// A price that has fallen by itself, as with the time that is left, still counts as the one that the player has read.
bool isAsRead(const Purpose& now, const Purpose& before) {
  return now.isSameOffer(before) && now.context.level == before.context.level &&
         now.context.gold <= before.context.gold;
}
}  // namespace

Purpose Purpose::of(const Node& node) {
  const TouchArea& area = *node.touchArea();
  Purpose purpose{area.call, {}, nullptr, area.context};
  if (auto* button = dynamic_cast<const Button*>(&node)) {
    purpose.title = button->text().empty() ? node.name() : button->text();
  } else if (dynamic_cast<const CheckBox*>(&node) || dynamic_cast<const EditBox*>(&node)) {
    purpose.widget = &node;
  }
  std::erase_if(purpose.title, [](char c) { return c >= '0' && c <= ':'; });  // a countdown is no new title each second
  for (const Node* outer = node.parent(); outer; outer = outer->parent()) {
    if (outer->touchArea())
      for (int64_t one : outer->touchArea()->context.of) purpose.around = purpose.around * 31 + one;
  }
  return purpose;
}

bool Purpose::isSameOffer(const Purpose& before) const {
  return call.meansSame(before.call) && widget == before.widget && title == before.title &&
         context.of == before.context.of && around == before.around && (context.gold == 0 || before.context.gold != 0);
}

const Purpose& Sight::Picture::at(Vec2 place) const {
  static const Purpose nothing;
  auto thing = std::ranges::find_if(things, [place](const Thing& one) { return one.where.contains(place); });
  return thing == things.end() ? nothing : thing->purpose;
}

void Sight::look(const Node& scene) {
  const double now = Clock::awake();
  const bool isPlayersDoing = deeds_ != Because::deeds();
  deeds_ = Because::deeds();
  Picture picture{now, isPlayersDoing, isPlayersDoing || pictures_.empty() ? now : pictures_.back().hisLast, {}};
  if (!pictures_.empty()) picture.things.reserve(pictures_.back().things.size());
  add(scene, {-1e6f, -1e6f, 2e6f, 2e6f}, picture.things);
  pictures_.push_back(std::move(picture));
  while (pictures_.size() > 1 && now - pictures_[1].when > kept) pictures_.pop_front();
}

bool Sight::isOutdated() const {
  return pictures_.empty() || deeds_ != Because::deeds() ||
         std::ranges::any_of(pictures_.back().things, [](const Thing& one) { return one.purpose.isNothing(); });
}

// In the order in which a finger meets them.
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

// A node without a handler, such as an invisible mask, is nothing to see.
void Sight::addOwn(const Node& node, const Rect& window, std::vector<Thing>& things) {
  const TouchArea& area = *node.touchArea();
  if (!area.enabled && !area.isBlocked) return;
  const auto [width, height] = area.margin;
  Rect own{-width / 2, -height / 2, node.width() + width, node.height() + height};
  Purpose purpose = Purpose::of(node);
  if (purpose.isNothing() && area.isBlocked) purpose.widget = &node;
  if (!purpose.isNothing()) things.push_back({window.intersection(node.worldTransform() * own), std::move(purpose)});
}

Sight::Found Sight::find(Vec2 place, bool hasTapped) const {
  const Purpose* shown = &at(place);
  bool isPlayersDoing = false;
  for (size_t i = pictures_.size() - 1; i > 0; --i) {
    isPlayersDoing |= pictures_[i].isPlayersDoing;
    const Purpose& before = pictures_[i - 1].at(place);
    if (hasTapped && before.isNothing()) continue;
    if (isPlayersDoing ? !shown->isSameOffer(before) : !isAsRead(*shown, before))
      return {pictures_[i].when, pictures_[i].when - pictures_[i].hisLast < glance};
    shown = &before;
    isPlayersDoing = false;
  }
  return {-1e9, false};
}
