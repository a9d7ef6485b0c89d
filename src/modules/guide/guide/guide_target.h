// What a step of a guide points at: a widget that its panel exposes to the guide (BasicPanel::exposeToGuide).
#pragma once
#include "framework/table.h"

class BasicModule;
class Node;

// The screen of the step, which may be closed. Null: it hasn't been built yet.
BasicModule* moduleOfGuide(const Row& step);
// The widget that a column of the step names. If the column has several names, it is the first of them that is visible;
// null: none is.
Node* guideWidget(const Row& step, std::string_view column);
// Scrolls the lists and maps in which the widget lies.
void bringIntoView(Node& widget);
