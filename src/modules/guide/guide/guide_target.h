// What a step of a guide points at: a widget that some panel has published.
#pragma once
#include "framework/table.h"

class BasicModule;
class Node;

BasicModule* moduleOfGuide(const Row& step);  // none while it isn't open
// The widget that a column of the step names. Of several names it is the first whose widget is to be seen.
Node* guideWidget(const Row& step, std::string_view column);
void bringIntoView(Node& widget);
