// What a step of a guide points at: a widget that some panel has published.
#pragma once
#include "framework/table.h"

class BasicModule;
class Node;

// The screen of the step. It may be closed; null: it isn't even built.
BasicModule* moduleOfGuide(const Row& step);
// The widget that a column of the step names. Of several names it is the first whose widget is to be seen; null: none is.
Node* guideWidget(const Row& step, std::string_view column);
// Scrolls the lists and maps in which the widget lies.
void bringIntoView(Node& widget);
