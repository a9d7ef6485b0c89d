// A tap's answer hears of a swipe, too (Tap::direction). What is leafed through hears of it also when the finger leaves
// the widget on its way:
//
//   onTap(card, &X::onCard);
//   letSwipesLeave(card);
#pragma once

class Node;

void letSwipesLeave(Node& widget);
