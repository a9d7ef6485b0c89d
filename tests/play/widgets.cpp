#include "play/widgets.h"

#include <fmt/format.h>

#include <charconv>

#include "platform/core/characters.h"
#include "platform/scene/digit_label.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/list_view.h"
#include "play/words.h"
#include "support/text_check.h"

namespace {

Node& childOf(Node& parent, std::string_view name) {
  if (Node* found = parent.lookUp(name)) return *found;
  std::vector<std::string> names;
  for (auto& child : parent.content().children()) names.push_back(child->name());
  throw Failed{fmt::format("{} in {}", name, parent.name()), joined(names)};
}

// `piece` is the list's part of a path, such as "listView[2]".
Node& rowOf(Node& widget, std::string_view piece) {
  const size_t bracket = piece.find('[');
  auto* list = dynamic_cast<ListView*>(&widget);
  if (!list) throw Failed{fmt::format("{} to be a list", piece.substr(0, bracket)), "another kind of widget"};

  int index = -1;
  std::from_chars(piece.data() + bracket + 1, piece.data() + piece.size(), index);
  if (Node* row = list->item(index)) return *row;
  throw Failed{std::string(piece), fmt::format("{} rows, of which this one is not in view", list->count())};
}

// Some widgets put several pieces in the place of a layout's text: all of them together are the text.
std::string piecesOf(const Node& node) {
  std::string all;
  for (auto& child : node.children()) {
    if (!child->isVisible()) continue;
    auto* text = dynamic_cast<const Text*>(child.get());
    all += text ? text->text() : piecesOf(*child);
  }
  return all;
}

}  // namespace

Node& findInside(Node& root, std::string_view path) {
  Node* found = &root;
  while (!path.empty()) {
    const std::string_view piece = takeUntil(path, '/');
    const size_t bracket = piece.find('[');
    found = &childOf(*found, piece.substr(0, bracket));
    if (bracket != piece.npos) found = &rowOf(*found, piece);
  }
  return *found;
}

Vec2 middleOf(const Node& node) { return node.worldBox().middle(); }

std::string hiddenPart(const Node& node) {
  for (const Node* part = &node; part; part = part->parent())
    if (!part->isVisible()) return pathOf(*part);
  return {};
}

void expectSeen(const Node& node) {
  const std::string hidden = hiddenPart(node);
  if (!hidden.empty()) throw Failed{"a widget that is seen", hidden + " is hidden"};
}

std::string textOf(const Node& node) {
  if (auto* text = dynamic_cast<const Text*>(&node)) return text->text().empty() ? piecesOf(*text) : text->text();
  if (auto* digits = dynamic_cast<const DigitLabel*>(&node)) return digits->text();
  if (auto* box = dynamic_cast<const EditBox*>(&node)) return box->text();

  for (auto& child : node.children()) {
    if (!child->isVisible()) continue;
    const std::string text = textOf(*child);
    if (!text.empty()) return text;
  }
  return {};
}

std::string allTextsOf(const Node& node) {
  std::string all;
  for (auto& child : node.children()) {
    if (!child->isVisible()) continue;
    const std::string text = dynamic_cast<const Text*>(child.get()) ? textOf(*child) : allTextsOf(*child);
    if (!text.empty()) all += (all.empty() ? "" : " ") + text;
  }
  return all;
}
