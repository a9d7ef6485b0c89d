#include "component/widget/ui_linear_layout.h"

void UILinearLayout::insertWidget(Node& widget) {
  if (widgets_.empty()) firstPlace_ = widget.position();
  widgets_.push_back(&widget);
}

void UILinearLayout::setWidgetVisible(Node& widget, bool visible) {
  widget.setVisible(visible);
  reset();
}

void UILinearLayout::reset() {
  constexpr float gap = 10;
  const Node* before = nullptr;
  for (Node* widget : widgets_) {
    if (!widget->isVisible()) continue;
    if (before) {
      widget->setX(before->x() - before->width() / 2 - widget->width() / 2 - gap);
    } else {
      widget->setPosition(firstPlace_);
    }
    before = widget;
  }
}
