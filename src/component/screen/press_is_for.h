// What a press on a widget is for, besides what it is wired with and its title: the level that it raises, the price that
// stands beside it. Told each time the widget is drawn:
//
//   pressIsFor(upBtn, {level, price});
//
// A finger that came down for something else than it is lifted from does nothing, and what an answer has changed rests
// for a moment. So the handler may read the state when it is called: that is what the player has read.
#pragma once
#include <cstdint>
#include <vector>

class Node;

void pressIsFor(Node& widget, std::vector<int64_t> what);
