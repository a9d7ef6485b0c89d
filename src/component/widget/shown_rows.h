// Calls a function for each row that a list has built by now. So countdowns go on without drawing the list anew.
//
//   void RecruitingPanel::update() { eachShown<Order>(list, [this](Order& row) { drawTime(row); }); }
#pragma once
#include "platform/scene/list_view.h"

template <class Line, class F>
void eachShown(ListView& list, F refresh) {
  for (int i = 0; i < list.count(); ++i)
    if (Node* row = list.item(i)) refresh(row->attached<Line>());
}
