// A popup that is no more than a list is as high as its rows; the layout pins the list to all edges.
#pragma once
#include <algorithm>

#include "platform/scene/list_view.h"

inline void fitPopup(ListView& list) {
  constexpr int leastRows = 2;
  constexpr float mostHeight = 700;
  Node& popup = *list.parent();
  float rows = float(std::max(leastRows, list.count())) * (list.model()->height() + list.margin()) - list.margin();
  popup.setSize({popup.width(), popup.height() + std::min(rows, mostHeight) - list.height()});
}
