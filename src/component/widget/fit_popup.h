// A popup that is no more than a list is as high as its rows, or as many of them as the screen has room for; the layout
// pins the list to all edges. One with several pages is always as high as the screen allows.
#pragma once
#include <algorithm>

#include "platform/scene/list_view.h"
#include "platform/scene/screen.h"

inline void fitPopup(ListView& list, bool paged = false) {
  constexpr int leastRows = 2;
  constexpr float beside = 110;  // above the popup, where its title stands out, and below
  Node& popup = *list.parent();
  float around = popup.height() - list.height(), row = list.model()->height() + list.margin();
  int most = int((Screen::room().height - beside - around + list.margin()) / row);
  int rows = paged ? most : std::max(leastRows, std::min(list.count(), most));
  popup.setSize({popup.width(), around + float(rows) * row - list.margin()});
}
