// Finds widgets, and tells what a player sees of them.
#pragma once
#include <string>
#include <string_view>

#include "platform/scene/geometry.h"

class Node;

// "listView[2]/useBtn" is the button of that name in the third row of the list. Throws Failed if there is none.
Node& findInside(Node& root, std::string_view path);

Vec2 middleOf(const Node& node);

// The widget itself, or what it is in, if that is hidden. Empty: the widget can be seen.
std::string hiddenPart(const Node& node);
void expectSeen(const Node& node);  // throws Failed if it is hidden

std::string textOf(const Node& node);      // the first text in it
std::string allTextsOf(const Node& node);  // all that can be read in it
