#include "component/screen/node_utils.h"

#include "component/screen/greyed.h"
#include "platform/scene/action.h"
#include "platform/scene/button.h"
#include "platform/scene/node.h"
#include "platform/scene/screen.h"

void NodeUtils::setEnable(Node& widget, bool enabled) {
  setGray(widget, !enabled);
  widget.setPressable(enabled);
}

// A grey button on paper turns pale: a dark one would catch the eye first in its row.
void NodeUtils::setGray(Node& widget, bool grey) {
  constexpr Color dark{155, 155, 155};
  constexpr Color pale{218, 210, 196};
  auto* button = dynamic_cast<Button*>(&widget);
  bool isOnPaper = button && button->title().isOnPaper();
  const Color greyed = isOnPaper ? pale : dark;
  widget.getOrAttach<Greyed>().tint = grey ? greyed : Color{};
  widget.setTint(widget.getOrAttach<Greyed>().tint);
  if (isOnPaper) button->title().setOpacity(grey ? 130 : 255);
}

void NodeUtils::alignNodeL2R(const std::vector<Node*>& nodes, float gap) {
  for (size_t i = 1; i < nodes.size(); ++i) {
    Rect before = nodes[i - 1]->box();
    Rect box = nodes[i]->box();
    nodes[i]->setX(nodes[i]->x() + before.right() + gap - box.x);
  }
}

void NodeUtils::centerNodes(const std::vector<Node*>& nodes, float width) {
  if (nodes.empty()) return;
  float left = nodes[0]->box().x;
  float right = left;
  for (Node* node : nodes) {
    left = std::min(left, node->box().x);
    right = std::max(right, node->box().right());
  }
  for (Node* node : nodes) node->setX(node->x() + (width - left - right) / 2);
}

std::vector<Node*> NodeUtils::showRow(Node& row, const std::string& name, size_t count) {
  Node& first = row.find(name + "1");
  Node& second = row.find(name + "2");
  const float apart = second.x() - first.x();
  std::vector<Node*> places;
  while (Node* place = row.child(name + std::to_string(places.size() + 1))) places.push_back(place);

  count = std::min(count, places.size());
  for (size_t i = 0; i < places.size(); ++i) {
    const Rect box = places[i]->box();
    const float placesFromMiddle = float(i) - (float(count) - 1) / 2;
    const float middle = row.width() / 2 + apart * placesFromMiddle;
    places[i]->setX(places[i]->x() + middle - box.x - box.width / 2);
    places[i]->setVisible(i < count);
  }
  places.resize(count);
  return places;
}

void NodeUtils::fitIntoParent(Node& widget) {
  const Size room = widget.parent()->size();
  widget.setPosition(widget.parent()->middle());
  if (room.width > 0 && room.height > 0)
    widget.setScale(std::min(room.width / widget.width(), room.height / widget.height()));
}

void NodeUtils::adaptiveListView(Node& view, const Node* below, const Node* above, float gap) {
  float bottom = below ? below->worldBox().top() : 0;
  float top = above ? above->worldBox().y : Screen::size().height;
  float scale = view.worldTransform().d;  // of its height
  if (scale <= 0) return;

  bottom += gap * scale;
  top -= gap * scale;
  view.setSize({view.width(), std::max(0.f, (top - bottom) / scale)});
  Vec2 at = view.worldPosition();
  view.setWorldPosition({at.x, bottom + view.anchor().y * (top - bottom)});
}

void NodeUtils::shark(Node& layer, const Handler<void()>& done, int rounds) {
  layer.stopActions();
  auto round = act::sequence(act::moveBy(0.06f, {3, 3}), act::scaleTo(0.03f, 1.03f), act::moveBy(0.03f, {-4, -4}),
                             act::moveBy(0.04f, {3, 3}));
  layer.run(
      act::sequence(act::repeat(rounds, std::move(round)), act::scaleTo(0.06f, 1), act::place({}), act::call(done)));
}

bool NodeUtils::isOverlap(const Node& a, const Node& b) { return a.worldBox().overlaps(b.worldBox()); }
