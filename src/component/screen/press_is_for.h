// What a press on a widget is for, besides what it is wired with and its title. Told each time the widget is drawn:
//
//   pressIsFor(upBtn, {.of = {part.id}, .level = part.level});
//
// A finger that came down for something else than it is lifted from does nothing. So the handler may read the state when
// it is called: that is what the player has read. A value bound to the call doesn't do that for a handler which ignores
// it: a held press still makes the call that it began with. What costs gold is wired with its offer instead
// (offer_button.h).
#pragma once
#include "platform/scene/sight.h"

void pressIsFor(Node& widget, const Reading& reading);
