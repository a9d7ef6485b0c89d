// A row of widgets from right to left: what is hidden makes room for the others. The first one's place in the layout is
// where the row begins.
//
//   row.insertWidget(giftBtn);
//   row.insertWidget(mailBtn);
//   row.setWidgetVisible(giftBtn, false);                  // mailBtn takes its place
#pragma once
#include <vector>

#include "platform/scene/node.h"

class UILinearLayout {
 public:
  void insertWidget(Node& widget);
  void setWidgetVisible(Node& widget, bool visible);
  void reset();  // to be called after others have shown, hidden or resized a widget

 private:
  std::vector<Node*> widgets_;
  Vec2 firstPlace_;
};
